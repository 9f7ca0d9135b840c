/** Reads the menu's keys as Electron writes them, "CmdOrCtrl+Shift+Z". */

import type { MenuKey } from '../wire.ts';

type Modifier = Exclude<keyof MenuKey, 'code'>;

const MODIFIERS: Record<string, Modifier> = {
  cmdorctrl: 'ctrl',
  commandorcontrol: 'ctrl',
  ctrl: 'ctrl',
  control: 'ctrl',
  shift: 'shift',
  alt: 'alt',
  option: 'alt',
  super: 'meta',
  meta: 'meta',
  cmd: 'meta',
  command: 'meta',
};

const CODES: Record<string, number> = {
  backspace: 8,
  tab: 9,
  enter: 13,
  return: 13,
  esc: 27,
  escape: 27,
  space: 32,
  pageup: 33,
  pagedown: 34,
  end: 35,
  home: 36,
  left: 37,
  up: 38,
  right: 39,
  down: 40,
  insert: 45,
  delete: 46,
  ';': 186,
  plus: 187,
  '=': 187,
  ',': 188,
  '-': 189,
  '.': 190,
  '/': 191,
  '`': 192,
  '[': 219,
  '\\': 220,
  ']': 221,
  "'": 222,
};

export function readAccelerator(text: string): MenuKey {
  const key: MenuKey = { code: 0, ctrl: false, shift: false, alt: false, meta: false };
  for (const part of text.toLowerCase().split('+')) {
    const modifier = MODIFIERS[part];
    if (modifier) key[modifier] = true;
    else key.code = codeOf(part);
  }
  if (key.code === 0) throw new Error(`No key can be read from "${text}"`);
  return key;
}

function codeOf(part: string): number {
  if (/^[a-z0-9]$/.test(part)) return part.toUpperCase().charCodeAt(0);
  const functionKey = /^f(\d\d?)$/.exec(part);
  return functionKey ? 111 + Number(functionKey[1]) : (CODES[part] ?? 0);
}
