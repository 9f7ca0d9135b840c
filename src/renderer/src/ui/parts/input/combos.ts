/**
 * Keys with what is held beside them, written as "mod+shift+KeyB". They are physical, so that they work under an Arabic
 * layout too. "mod" is Command on macOS and Control elsewhere; "ctrl" is Control everywhere.
 */

import { api } from '#window/state/api.ts';

const isMac = () => api.platform === 'darwin';

const ORDER = ['mod', 'alt', 'shift', 'ctrl'];

/** What a key event says of the keys. */
export type KeyPress = Pick<KeyboardEvent, 'metaKey' | 'ctrlKey' | 'altKey' | 'shiftKey' | 'code'>;

const KEYPAD: Record<string, string> = { NumpadAdd: 'Equal', NumpadSubtract: 'Minus' };

/** Whether the command key is down, which also picks several things: Command on macOS, Control elsewhere. */
export function isModHeld(event: Pick<KeyPress, 'metaKey' | 'ctrlKey'>): boolean {
  return event.metaKey || (!isMac() && event.ctrlKey);
}

export function comboOf(event: KeyPress): string {
  const held = {
    mod: isModHeld(event),
    alt: event.altKey,
    shift: event.shiftKey,
    ctrl: isMac() && event.ctrlKey,
  };
  const modifiers = Object.entries(held).flatMap(([name, down]) => (down ? name : []));
  return [...modifiers, KEYPAD[event.code] ?? event.code].join('+');
}

/** The combo as `comboOf` returns it. */
export function normalise(combo: string): string {
  const parts = combo.split('+').map((part) => (part === 'ctrl' && !isMac() ? 'mod' : part));
  return [...ORDER.filter((name) => parts.slice(0, -1).includes(name)), parts.at(-1)].join('+');
}

const SIGNS: Record<string, string> = {
  ArrowLeft: '←',
  ArrowRight: '→',
  ArrowUp: '↑',
  ArrowDown: '↓',
  Equal: '+',
  Minus: '−',
  Period: '.',
  Comma: ',',
  BracketLeft: '[',
  BracketRight: ']',
  Backquote: '`',
};

const MAC_SIGNS: Record<string, string> = {
  mod: '⌘',
  alt: '⌥',
  shift: '⇧',
  ctrl: '⌃',
  Backspace: '⌫',
  Delete: '⌦',
  Escape: 'esc',
  Tab: '⇥',
};

const OTHER_SIGNS: Record<string, string> = { mod: 'Ctrl', alt: 'Alt', shift: 'Shift', Escape: 'Esc' };

/** A combo as the keys are marked on this system's keyboards. */
export function comboLabel(combo: string): string {
  const signs = { ...SIGNS, ...(isMac() ? MAC_SIGNS : OTHER_SIGNS) };
  return normalise(combo)
    .split('+')
    .map((part) => signs[part] ?? part.replace(/^Key/, ''))
    .join(' ');
}
