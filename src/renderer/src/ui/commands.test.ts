import '#window/state/testing.ts';
import { beforeEach, expect, it } from 'vitest';
import { get, set } from '#window/state/store.ts';
import { host } from '#window/state/testing.ts';
import { COMMANDS, comboLabel, comboOf, runShortcut, shortcutFor } from './commands.ts';

const up = { metaKey: false, ctrlKey: false, altKey: false, shiftKey: false, repeat: false };

beforeEach(() => {
  host.pickMedia = async () => [];
  set({ tool: 'select', playhead: 1 });
});

it('binds each key once', () => {
  const combos = COMMANDS.flatMap((row) => ('combo' in row ? row.combo : []));
  expect(new Set(combos).size).toBe(combos.length);
});

it('takes Control as the command key outside macOS, and the keypad as the main keys', () => {
  expect(comboOf({ ...up, ctrlKey: true, code: 'KeyB' })).toBe('mod+KeyB');
  expect(comboOf({ ...up, ctrlKey: true, code: 'NumpadAdd' })).toBe('mod+Equal');
});

it('repeats only what may repeat, and says when a key is bound', () => {
  expect(runShortcut({ ...up, code: 'KeyB', repeat: true })).toBe(true);
  expect(get().tool).toBe('select');
  expect(runShortcut({ ...up, code: 'ArrowRight', repeat: true })).toBe(true);
  expect(get().playhead).toBeCloseTo(1 + 1 / 30);
  expect(runShortcut({ ...up, code: 'KeyY' })).toBe(false);
});

it('shows keys by their signs', () => {
  expect(comboLabel('shift+mod+KeyB')).toBe('⌘ ⇧ B');
  expect(shortcutFor('prevFrame')).toBe('←');
  expect(shortcutFor('hScroll')).toBe('');
});
