/**
 * Requests to shared links. Strangers answer them, and may redirect the program to another address, but not from the
 * internet into the private network of this computer.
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
// Tests run their server on this computer.
if (!IS_TEST) {
  PRIVATE_ADDRESSES.addSubnet('127.0.0.0', 8, 'ipv4');
  PRIVATE_ADDRESSES.addAddress('::1', 'ipv6');
}

export function isWebAddress({ protocol }: URL): boolean {
  return /^https?:$/.test(protocol);
}

/** Whether an address lies on this computer or in its private network. */
export async function isPrivateAddress({ hostname }: URL): Promise<boolean> {
  const found = await lookup(hostname.replace(/^\[|\]$/g, ''), { all: true }).catch(() => []);
  return found.some(({ address, family }) => PRIVATE_ADDRESSES.check(address, family === 6 ? 'ipv6' : 'ipv4'));
}

/** How long a small answer may take, in milliseconds. */
const LONGEST_ANSWER = 30_000;

type Wanted = {
  /** The bytes that are wanted, as "0-99" or "100-"; all of them if it is left out. */
  range?: string;
  signal?: AbortSignal;
};

/** Requests an address and follows its redirects. The answer's `url` is the last address. */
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

/** As `fetchLink`, for a small answer: it fails when that takes too long. */
export function fetchSmall(url: string, range?: string): Promise<Response> {
  return fetchLink(url, { range, signal: AbortSignal.timeout(LONGEST_ANSWER) });
}

/**
 * Where the answer's part begins in the file, and the whole file's size (0 when unknown); null when it isn't a part.
 */
export function partOfFile(answer: Response): { start: number; size: number } | null {
  const [, start, size] = /^bytes (\d+)-\d+\/(\d+|\*)$/.exec(answer.headers.get('Content-Range') ?? '') ?? [];
  return answer.status === 206 && start ? { start: Number(start), size: Number(size) || 0 } : null;
}

/** The whole file's size in bytes; 0 when the answer doesn't say. */
export function wholeSize(answer: Response): number {
  return partOfFile(answer)?.size ?? (Number(answer.headers.get('Content-Length')) || 0);
}

/** Services answer with a web page when they refuse a file. */
export function isWebPage(answer: Response): boolean {
  return /^text\/html/i.test(answer.headers.get('Content-Type') ?? '');
}

/** Whether the file can't be had from this link any more, so that another try is no use. */
export function isLinkEnded(answer: Response): boolean {
  return [401, 403, 404, 410].includes(answer.status) || (isWebPage(answer) && /(sign|log)-?in/i.test(answer.url));
}
