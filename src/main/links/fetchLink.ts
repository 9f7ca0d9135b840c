/**
 * Requests to shared links. The user gives the link, and strangers its answers: these may send the program on, but not
 * from outside to what only this computer or its network can reach.
 */

import { lookup } from 'node:dns/promises';
import { BlockList } from 'node:net';
import { IS_TEST } from '../testMode.ts';

const AGENT = 'Mozilla/5.0 (Macintosh) Qirvane';
const MOST_STEPS = 10;

const PRIVATE_ADDRESSES = new BlockList();
for (const [net, prefix] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.168.0.0', 16],
] as const)
  PRIVATE_ADDRESSES.addSubnet(net, prefix, 'ipv4');
for (const [net, prefix] of [
  ['::', 128],
  ['fc00::', 7],
  ['fe80::', 10],
] as const)
  PRIVATE_ADDRESSES.addSubnet(net, prefix, 'ipv6');
// The program's tests share their files from this computer.
if (!IS_TEST) {
  PRIVATE_ADDRESSES.addSubnet('127.0.0.0', 8, 'ipv4');
  PRIVATE_ADDRESSES.addAddress('::1', 'ipv6');
}

export function isWebAddress({ protocol }: URL): boolean {
  return /^https?:$/.test(protocol);
}

/** Whether an address lies on this computer or in its own network. */
export async function isPrivateAddress({ hostname }: URL): Promise<boolean> {
  const found = await lookup(hostname.replace(/^\[|\]$/g, ''), { all: true }).catch(() => []);
  return found.some(({ address, family }) => PRIVATE_ADDRESSES.check(address, family === 6 ? 'ipv6' : 'ipv4'));
}

/** For short answers, in milliseconds. */
const LONGEST_ANSWER = 30_000;

type Wanted = {
  /** The bytes that are asked for, as "0-99" or "100-"; all of them without it. */
  range?: string;
  signal?: AbortSignal;
};

/** Asks an address and those that it leads to. The answer's `url` is the last of them. */
export async function fetchLink(url: string, { range, signal }: Wanted = {}): Promise<Response> {
  const headers = { 'User-Agent': AGENT, 'Accept-Encoding': 'identity', ...(range && { Range: `bytes=${range}` }) };
  let address = new URL(url);
  for (let step = 0; step < MOST_STEPS; step++) {
    if (!isWebAddress(address)) throw new Error('The link leads to something that is no web address');
    const answer = await fetch(address, { headers, redirect: 'manual', signal });
    const next = answer.status >= 300 && answer.status < 400 ? answer.headers.get('Location') : null;
    if (next === null) return answer;
    await answer.body?.cancel();
    const target = new URL(next, address);
    if ((await isPrivateAddress(target)) && !(await isPrivateAddress(address)))
      throw new Error('The link leads from outside into this computer’s own network');
    address = target;
  }
  throw new Error('The link leads from one address to the next without end');
}

/** Asks for something short. It comes soon, or the request fails. */
export function fetchSmall(url: string, range?: string): Promise<Response> {
  return fetchLink(url, { range, signal: AbortSignal.timeout(LONGEST_ANSWER) });
}

/** The part of a file that an answer holds: null for one that gives no part, size 0 for a file of unknown size. */
export function partOfFile(answer: Response): { start: number; size: number } | null {
  const [, start, size] = /^bytes (\d+)-\d+\/(\d+|\*)$/.exec(answer.headers.get('Content-Range') ?? '') ?? [];
  return answer.status === 206 && start ? { start: Number(start), size: Number(size) || 0 } : null;
}

/** In bytes, 0 when the answer doesn't tell. */
export function wholeSize(answer: Response): number {
  return partOfFile(answer)?.size ?? (Number(answer.headers.get('Content-Length')) || 0);
}

/** Services answer so in place of a file that they don't give. */
export function isWebPage(answer: Response): boolean {
  return /^text\/html/i.test(answer.headers.get('Content-Type') ?? '');
}

/** Whether an address has no file for us any more, however often it is asked. */
export function isLinkEnded(answer: Response): boolean {
  return [401, 403, 404, 410].includes(answer.status) || (isWebPage(answer) && /(sign|log)-?in/i.test(answer.url));
}
