import { execFileSync } from 'node:child_process';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { DoorReply } from '#shared/ai.ts';
import { host } from '#window/state/testing.ts';
import { answer, commandLine, setDoor, startDoor, useDoor } from './door.ts';
import { runTool } from './runTool.ts';

vi.mock('./runTool.ts');

const stored = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, text: string) => stored.set(key, text),
});

const SHUT = { open: false, port: 0 };
const OPEN = { open: true, port: 7 };
let replies: DoorReply[] = [];

beforeEach(() => {
  replies = [];
  Object.assign(host, {
    isTest: false,
    doorState: async () => SHUT,
    doorOpen: async () => OPEN,
    doorClose: async () => SHUT,
    doorReply: (reply: DoorReply) => replies.push(reply),
  });
});
afterEach(() => {
  stored.clear();
  useDoor.setState(useDoor.getInitialState());
});

test('the door opens by itself for whoever left it open, and for nobody else', async () => {
  const opened = vi.spyOn(host as Required<typeof host>, 'doorOpen');
  const start = async () => {
    startDoor()();
    await new Promise(setImmediate);
    return useDoor.getState();
  };
  expect(await start()).toMatchObject(SHUT);
  await setDoor(true);
  await setDoor(false);
  expect(await start()).toMatchObject(SHUT);
  expect(opened).toHaveBeenCalledTimes(1);

  await setDoor(true);
  useDoor.setState(SHUT);
  host.isTest = true;
  expect(await start()).toMatchObject(SHUT);
  host.isTest = false;
  expect(await start()).toMatchObject(OPEN);
  expect(opened).toHaveBeenCalledTimes(3);

  host.doorState = async () => ({ open: true, port: 8 });
  expect(await start()).toMatchObject({ port: 8 });
  expect(opened).toHaveBeenCalledTimes(3);
});

test('a door that stays shut changes nothing', async () => {
  host.doorOpen = () => Promise.reject(new Error('no port'));
  await expect(setDoor(true)).rejects.toThrow('no port');
  expect(useDoor.getState()).toMatchObject(SHUT);
  expect(stored.size).toBe(0);
});

test('each call is answered and noted, as it ended', async () => {
  const picture = { type: 'image/jpeg', data: 'abc', width: 2, height: 1 } as const;
  vi.mocked(runTool).mockResolvedValueOnce({ result: 1, line: 'looked', images: [picture] });
  vi.mocked(runTool).mockResolvedValueOnce({ result: 2, line: 'read', images: [] });
  vi.mocked(runTool).mockRejectedValueOnce(new Error('no clip with id 7'));
  const calls = ['look_at', 'get_project', 'set_clip'].map((tool, i) => answer({ id: `${i}`, tool, args: {} }));
  expect(useDoor.getState().busy).toBe('set_clip');
  await Promise.all(calls);
  expect(replies).toEqual([
    { id: '0', ok: true, result: 1, images: [{ type: 'image/jpeg', data: 'abc' }] },
    { id: '1', ok: true, result: 2 },
    { id: '2', ok: false, error: 'no clip with id 7' },
  ]);
  const { busy, log } = useDoor.getState();
  expect(busy).toBeNull();
  expect(log.map(({ tool, ok, line }) => [tool, ok, line])).toEqual([
    ['set_clip', false, 'no clip with id 7'],
    ['get_project', true, 'read'],
    ['look_at', true, 'looked'],
  ]);

  vi.mocked(runTool).mockResolvedValue({ result: null, line: '' });
  for (let i = 3; i < 61; i++) await answer({ id: `${i}`, tool: 'seek', args: {} });
  expect(useDoor.getState().log.map(({ id }) => id)).toEqual(Array.from({ length: 60 }, (_, i) => `${60 - i}`));
});

test('a shell that gets the command line takes paths as they are, and runs nothing in them', () => {
  const words = ['/a "b"/$(echo no)', '`echo no`', 'C:\\\\$HOME\\', '--data'];
  const line = commandLine({ command: words[0]!, args: words.slice(1), env: { AS_NODE: '1' } });
  const heard = execFileSync('sh', ['-c', `claude() { printf '%s\\n' "$@"; }; ${line}`], { encoding: 'utf8' });
  expect(heard.trim().split('\n')).toEqual(['mcp', 'add', 'qirvane', '-e', 'AS_NODE=1', '--', ...words]);
});
