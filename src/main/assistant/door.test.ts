import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DoorCall } from '#shared/ai.ts';
import { AI_TOOLS } from '#shared/assistant/tools.ts';
import type { Push } from '#shared/bridge.ts';
import { setFolders } from '../folders.ts';
import { closeDoor, doorReply, doorState, dropCalls, openDoor } from './door.ts';

let data = '';
const doorFile = () => join(data, 'ai-door.json');
const door = () => JSON.parse(readFileSync(doorFile(), 'utf8'));

/** The calls that the editor's page got. It only answers when a test does. */
let calls: DoorCall[] = [];
const page: Push = (_, payload) => calls.push(payload as DoorCall);

beforeEach(() => {
  data = mkdtempSync(join(tmpdir(), 'qirvane-'));
  setFolders({ data, resources: data });
  calls = [];
  doorState(page);
});
afterEach(async () => {
  vi.useRealTimers();
  await closeDoor();
  rmSync(data, { recursive: true, force: true });
});

type Sent = { key?: string; method?: string; path?: string; body?: string };

async function send({ key = door().key, method = 'POST', path = '/call', body = '{}' }: Sent = {}) {
  const url = `http://127.0.0.1:${door().port}${path}`;
  // Each call has a connection of its own, as those of the connector: the door leaves one with half a call on it.
  const headers = { 'x-qirvane-key': key, connection: 'close' };
  const answer = await fetch(url, { method, headers, ...(method === 'POST' && { body }) });
  return { status: answer.status, ...(await answer.json()) };
}

const call = (tool: unknown, args?: unknown) => send({ body: JSON.stringify({ tool, args }) });

async function callsHeard(count: number): Promise<void> {
  await expect.poll(() => calls).toHaveLength(count);
}

/** A call of exactly so many characters. */
function callOf(length: number): string {
  const empty = JSON.stringify({ tool: 'nothing', args: '' });
  return empty.replace('""', `"${'ع'.repeat(length - empty.length)}"`);
}

test('the door opens once, tells only its user where it is, and leaves nothing but its tools', async () => {
  const [first, second] = await Promise.all([openDoor(), openDoor()]);
  expect(first).toEqual({ open: true, port: door().port });
  expect(second).toEqual(first);
  expect(door()).toEqual({ port: first.port, key: expect.stringMatching(/^[\da-f]{48}$/), pid: process.pid });
  expect(statSync(doorFile()).mode & 0o777).toBe(0o600);

  const { key } = door();
  const opening = openDoor();
  expect(await closeDoor()).toEqual({ open: false, port: 0 });
  await opening;
  expect(existsSync(doorFile())).toBe(false);
  expect(JSON.parse(readFileSync(join(data, 'ai-door-tools.json'), 'utf8'))).toEqual({ tools: AI_TOOLS });
  await expect(fetch(`http://127.0.0.1:${first.port}/call`)).rejects.toThrow();
  await openDoor();
  expect(door().key).not.toBe(key);
});

test('an opening that fails leaves the door shut', async () => {
  mkdirSync(join(doorFile(), 'in the way'), { recursive: true });
  await expect(openDoor()).rejects.toThrow('ai-door.json');
  expect(doorState(page)).toEqual({ open: false, port: 0 });
  rmSync(doorFile(), { recursive: true });
});

test('what a killed program left is cleared, but not the file of one that runs', async () => {
  writeFileSync(doorFile(), JSON.stringify({ port: 1, key: '', pid: process.ppid }));
  await closeDoor();
  expect(existsSync(doorFile())).toBe(true);
  writeFileSync(doorFile(), JSON.stringify({ port: 1, key: '', pid: 2 ** 22 + 1 }));
  await closeDoor();
  expect(existsSync(doorFile())).toBe(false);
});

test('every call that can’t be passed on is answered with the reason', async () => {
  await openDoor();
  const cases: [Sent, number, string][] = [
    [{ key: '' }, 403, 'wrong key'],
    [{ key: 'f'.repeat(48), method: 'GET', path: '/' }, 403, 'wrong key'],
    [{ method: 'GET' }, 404, 'not found'],
    [{ path: '/call?x=1' }, 404, 'not found'],
    [{ body: callOf(1_000_001) }, 413, 'too big'],
    [{ body: callOf(3_000_000) }, 413, 'too big'],
    [{ body: callOf(1_000_000) }, 400, 'unknown tool nothing'],
    [{ body: '{' }, 400, 'not JSON'],
    [{ body: '{}' }, 400, 'unknown tool undefined'],
    [{ body: '[1]' }, 400, 'unknown tool undefined'],
    [{ body: 'null' }, 400, 'unknown tool undefined'],
    [{ body: '{"tool":{"toString":1}}' }, 400, 'unknown tool {"toString":1}'],
    [{ body: '{"tool":"constructor"}' }, 400, 'unknown tool constructor'],
  ];
  for (const [sent, status, error] of cases) expect(await send(sent)).toEqual({ status, ok: false, error });
  expect(calls).toEqual([]);
});

test('no link leads into this computer or its network, however it is written', async () => {
  await openDoor();
  const inside = ['http://127.0.0.1:80/a.mp4', '\u00a0http://192.168.1.1/', ['http://[::1]/'], 'http://0x7f.1/'];
  for (const url of inside)
    expect(await call('get_project', { url })).toMatchObject({
      status: 400,
      error: expect.stringContaining('network'),
    });
  expect(await call('get_project', { url: { toString: 1 } })).toMatchObject({ status: 400, ok: false });
  expect(calls).toEqual([]);
});

test('the page gets calls as they come, and each gets its own answer', async () => {
  await openDoor();
  const first = call('get_project', 'no record');
  await callsHeard(1);
  const second = call('seek', { time: 2 });
  await callsHeard(2);
  expect(calls).toMatchObject([
    { tool: 'get_project', args: {} },
    { tool: 'seek', args: { time: 2 } },
  ]);
  const [one, two] = calls.map(({ id }) => id);
  doorReply({ id: two!, ok: false, error: 'no' });
  doorReply({ id: 'nobody’s', ok: true });
  doorReply({ id: one!, ok: true, result: [1] });
  expect(await first).toEqual({ status: 200, id: one, ok: true, result: [1] });
  expect(await second).toEqual({ status: 200, id: two, ok: false, error: 'no' });
});

test('calls under way end with the door, and with the page that had them', async () => {
  await openDoor();
  const lost = call('get_project');
  await callsHeard(1);
  dropCalls();
  expect(await lost).toMatchObject({ status: 200, ok: false, error: expect.stringContaining('anew') });
  expect(await call('get_project')).toEqual({ status: 503, ok: false, error: 'Qirvane has no window open.' });

  doorState(page);
  const cut = [call('get_project'), call('undo'), call('seek')];
  await callsHeard(4);
  await closeDoor();
  const closed = { status: 200, id: '', ok: false, error: 'The door was closed in Qirvane.' };
  expect(await Promise.all(cut)).toEqual([closed, closed, closed]);
});

test('a page that doesn’t answer is waited for a minute, or an hour where the tool takes long', async () => {
  await openDoor();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const ended: string[] = [];
  const late = (tool: string) => call(tool).then(({ error }) => ended.push(`${tool}: ${error}`));
  const both = [late('get_project'), late('export_video')];
  while (calls.length < 2) await new Promise(setImmediate);
  vi.advanceTimersByTime(60_000);
  await both[0];
  expect(ended).toEqual(['get_project: Qirvane did not answer in time.']);
  vi.advanceTimersByTime(3_540_000);
  await both[1];
  expect(ended).toHaveLength(2);
});
