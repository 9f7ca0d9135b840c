/**
 * The door: other AI applications on this computer edit the open project with the assistant's tools. A server on the
 * loopback takes their calls, and the editor's page runs them. Callers need a key, which is new each time that the door
 * is opened, and stands only in the door's file.
 */

import { randomBytes, randomUUID, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import { rm } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { DoorReply, DoorState } from '#shared/ai.ts';
import { AI_TOOLS, aiTool } from '#shared/assistant/tools.ts';
import type { Push } from '#shared/bridge.ts';
import { parseLink } from '#shared/links.ts';
import { isRecord, parseJson } from '#shared/shape.ts';
import { dataPath } from '../folders.ts';
import { isPrivateAddress } from '../links/fetchLink.ts';
import { inOrder, isRunning, readJson, writeWhole } from '../wholeFile.ts';

/** The open door's port and key. The connector reads the file at each call. */
const doorFile = () => dataPath('ai-door.json');
/** The list of tools. The connector reads it here, also while the editor isn't running. */
const toolsFile = () => dataPath('ai-door-tools.json');

/** In characters. */
const LONGEST_CALL = 1_000_000;

/** How long a call may take, in milliseconds. */
const LIMIT = 60_000;
const SLOW_LIMIT = 3_600_000;

let open: { server: Server; port: number } | null = null;
/** Sends calls to the page that runs them. */
let page: Push | null = null;
/** Calls that the page hasn't answered yet, by their ids. */
const waiting = new Map<string, (reply: DoorReply) => void>();

function state(): DoorState {
  return { open: open !== null, port: open?.port ?? 0 };
}

/** The page calls this when it is ready for calls, and gets them from now on. */
export function doorState(tell: Push): DoorState {
  page = tell;
  return state();
}

export function openDoor(): Promise<DoorState> {
  return inOrder('door', async () => {
    open ??= await listen();
    return state();
  });
}

export function closeDoor(): Promise<DoorState> {
  return inOrder('door', async () => {
    open?.server.close();
    open = null;
    endCalls('The door was closed in Qirvane.');
    if (!(await isOthersFile())) await rm(doorFile(), { force: true });
    return state();
  });
}

/** Ends all calls when their page has closed or was loaded again, and so doesn't know them any more. */
export function dropCalls(): void {
  page = null;
  endCalls('The editor’s window closed or was loaded anew during this call. See with get_project what has been done.');
}

export function doorReply(reply: DoorReply): void {
  waiting.get(reply.id)?.(reply);
}

function endCalls(error: string): void {
  for (const settle of waiting.values()) settle({ id: '', ok: false, error });
}

/** Whether the file belongs to another running instance on the same data folder. */
async function isOthersFile(): Promise<boolean> {
  const file = await readJson(doorFile());
  return isRecord(file) && typeof file.pid === 'number' && file.pid !== process.pid && isRunning(file.pid);
}

async function listen(): Promise<NonNullable<typeof open>> {
  const key = randomBytes(24).toString('hex');
  await writeWhole(toolsFile(), JSON.stringify({ tools: AI_TOOLS }, null, 1));
  const server = createServer(async (request, response) => {
    const { status, body } = await answer(request, key, server).catch((error) => refuse(400, String(error)));
    response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  try {
    await writeWhole(doorFile(), JSON.stringify({ port, key, pid: process.pid }), 0o600);
  } catch (error) {
    server.close();
    throw error;
  }
  return { server, port };
}

type Answer = { status: number; body: DoorReply | { ok: false; error: string } };

function refuse(status: number, error: string): Answer {
  return { status, body: { ok: false, error } };
}

async function answer(request: IncomingMessage, key: string, server: Server): Promise<Answer> {
  if (!isSame(String(request.headers['x-qirvane-key'] ?? ''), key)) return refuse(403, 'wrong key');
  if (request.method !== 'POST' || request.url !== '/call') return refuse(404, 'not found');
  const text = await textOf(request);
  if (text === null) return refuse(413, 'too big');
  const call = parseJson(text);
  if (call === undefined) return refuse(400, 'not JSON');
  const { tool, args }: Record<string, unknown> = isRecord(call) ? call : {};
  if (typeof tool !== 'string') return refuse(400, `unknown tool ${JSON.stringify(tool)}`);
  if (!aiTool(tool)) return refuse(400, `unknown tool ${tool}`);
  const given = isRecord(args) ? args : {};
  if (await leadsInside(given.url)) return refuse(400, 'that link leads into this computer’s own network');
  if (!server.listening) return { status: 200, body: { id: '', ok: false, error: 'The door was closed in Qirvane.' } };
  if (!page) return refuse(503, 'Qirvane has no window open.');
  return { status: 200, body: await run(page, tool, given) };
}

/** Always takes the same time, so that nobody can guess the key by measuring it. */
function isSame(given: string, key: string): boolean {
  const [a, b] = [Buffer.from(given), Buffer.from(key)];
  return a.length === b.length && timingSafeEqual(a, b);
}

/** The request's text; null when it is longer than any call. */
async function textOf(request: IncomingMessage): Promise<string | null> {
  let text = '';
  request.setEncoding('utf8');
  for await (const piece of request.iterator({ destroyOnReturn: false })) {
    text += piece;
    if (text.length > LONGEST_CALL) return null;
  }
  return text;
}

/**
 * Whether a link leads into the private network. A model may follow text in the footage, which mustn't reach the
 * router.
 */
async function leadsInside(url: unknown): Promise<boolean> {
  const link = parseLink(String(url ?? ''));
  return 'url' in link && isPrivateAddress(new URL(link.url));
}

function run(tell: Push, tool: string, args: Record<string, unknown>): Promise<DoorReply> {
  const id = randomUUID();
  return new Promise((resolve) => {
    const settle = (reply: DoorReply) => {
      clearTimeout(limit);
      waiting.delete(id);
      resolve(reply);
    };
    const late = () => settle({ id, ok: false, error: 'Qirvane did not answer in time.' });
    const limit = setTimeout(late, aiTool(tool)?.isSlow ? SLOW_LIMIT : LIMIT);
    waiting.set(id, settle);
    tell('onDoorCall', { id, tool, args });
  });
}
