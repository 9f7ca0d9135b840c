/*
 * Tests the table of commands and the ways into it: by id with `runCommand`, by key with
 * `runShortcut`, and as a label with `shortcutFor`. Most tests use the `commands.ts` imported here
 * and read the result from the shared store, which is set back to a known tool and playhead before
 * each one. Those about a certain system load a fresh copy of the module through `on`, as the
 * platform counts at the time of loading.
 */
import '#window/state/testing.ts';
import { beforeEach, expect, it, vi } from 'vitest';
import { get, set } from '#window/state/store.ts';
import { COMMANDS, GROUPS, runCommand, runShortcut, shortcutFor } from './commands.ts';
import type { Command } from './parts/input/command.ts';

/**
 * A key press with nothing held; tests spread it and add what they need.
 */
const up = { metaKey: false, ctrlKey: false, altKey: false, shiftKey: false, repeat: false };

beforeEach(() => set({ tool: 'select', playhead: 1 }));

/** The commands as a window on that system has them. */
async function on(platform: string): Promise<typeof import('./commands.ts')> {
  // Without this the import below would return the module already loaded, made for another
  // platform.
  vi.resetModules();
  // Only `platform` is replaced; the proxy passes every other name on to the bridge that was
  // there.
  const bridge = globalThis.zaverel;
  vi.stubGlobal(
    'zaverel',
    new Proxy(bridge, { get: (_, name) => (name === 'platform' ? platform : Reflect.get(bridge, name)) }),
  );
  // The stub is taken away once the module has loaded, also if loading fails, so later tests see
  // the usual bridge.
  return import('./commands.ts').finally(vi.unstubAllGlobals);
}

it('has room for every subject’s commands', () => {
  // Duplicates stay in this list, so an id used in two groups makes it longer than the keys of
  // `COMMANDS` and fails the test.
  const ids = Object.values(GROUPS).flatMap((commands) => Object.keys(commands));
  expect(ids.toSorted()).toEqual(Object.keys(COMMANDS).toSorted());
});

it.each(['darwin', 'linux', 'win32'])('each key that is shown reaches its command on %s', async (platform) => {
  const { COMMANDS, runShortcut } = await on(platform);
  const reached: string[] = [];
  const expected: string[] = [];
  for (const [id, command] of Object.entries<Command>(COMMANDS)) {
    // Each command only notes its id, and none is held back by its `possible`, so the test is
    // about keys alone.
    Object.assign(command, { run: () => reached.push(id), possible: undefined });
    for (const combo of command.keys ?? []) {
      const held = combo.split('+');
      const mac = platform === 'darwin';
      runShortcut({
        metaKey: mac && held.includes('mod'),
        ctrlKey: held.includes('ctrl') || (!mac && held.includes('mod')),
        altKey: held.includes('alt'),
        shiftKey: held.includes('shift'),
        code: held.at(-1)!,
        repeat: false,
      });
      // One entry for each combination, in the order pressed. If two commands shared a
      // combination, the wrong id would stand in `reached`.
      expected.push(id);
    }
  }
  expect(reached).toEqual(expected);
});

it('names keys as the system’s keyboards do', async () => {
  const mac = await on('darwin');
  expect((['splitAll', 'extractAudio', 'delete'] as const).map(mac.shortcutFor)).toEqual(['⌘ ⇧ B', '⇧ ⌃ S', '⌫']);
  // This `shortcutFor` is the one imported at the top, which names keys as on a PC. A command
  // without a key gives an empty text.
  expect((['splitAll', 'prevFrame', 'rippleTrim'] as const).map(shortcutFor)).toEqual(['Ctrl Shift B', '←', '']);
});

it('repeats only what may repeat, and says when a key is bound', () => {
  // True says that the key is bound, not that its command ran: the tool is still 'select'
  // afterwards.
  expect(runShortcut({ ...up, code: 'KeyB', repeat: true })).toBe(true);
  expect(get().tool).toBe('select');
  expect(runShortcut({ ...up, code: 'ArrowRight', repeat: true })).toBe(true);
  // One frame further at 30 frames per second.
  expect(get().playhead).toBeCloseTo(1 + 1 / 30);
  expect(runShortcut({ ...up, code: 'KeyY' })).toBe(false);
});

it('goes through the first tabs of the bin, and back from any other', () => {
  const next = (binTab: string) => {
    set({ binTab });
    runCommand('switchPanel');
    return get().binTab;
  };
  // The cycle is media, text, color and back to media; 'sfx' lies outside it and leads to media.
  expect(['media', 'text', 'color', 'sfx'].map(next)).toEqual(['text', 'color', 'media', 'media']);
});

it('takes the keypad’s signs as the main keys', () => {
  const zoom = vi.spyOn(COMMANDS.zoomIn, 'run');
  runShortcut({ ...up, ctrlKey: true, code: 'NumpadAdd' });
  expect(zoom).toHaveBeenCalledOnce();
});

it('does nothing that isn’t possible now', () => {
  const paste = vi.spyOn(COMMANDS.pasteAttrs, 'run');
  runCommand('pasteAttrs');
  // Still true, as the key belongs to a command even while that command can't run.
  expect(runShortcut({ ...up, ctrlKey: true, shiftKey: true, code: 'KeyV' })).toBe(true);
  expect(paste).not.toHaveBeenCalled();
});
