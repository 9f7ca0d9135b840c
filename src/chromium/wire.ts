/** What the host and the page have to agree on: the page's address and private paths, and the messages between them. */

export const HOST = 'qirvane.localhost';
export const ORIGIN = `http://${HOST}`;

/** Paths that no file of the page's folder has. */
export const SOCKET_PATH = '/~/socket';
export const MEDIA_PATH = '/~/media/';
export const SLOT_WORKER_PATH = '/~/slots.js';

/** `number` counts the page's messages from 0, and an answer names it. */
export type PageMessage = { number: number; channel: string; args: unknown[]; asks: boolean };

export type HostMessage =
  { channel: string; args: unknown[] } | { answers: number; value: unknown } | { answers: number; error: string };

/** A key of the menu, pressed with Ctrl; the code is that of browsers. */
export type MenuKey = { code: number; shift: boolean };

/** The channels that the shell keeps for itself. */
export const SHELL_CHANNELS = {
  /** To the host: the page has loaded; with the size of the screen. */
  loaded: 'shell:loaded',
  /** To the host: whether the page has the focus now. */
  focus: 'shell:focus',
  /** To the page: whether it takes presses and keys. To the host: it was given one all the same. */
  enabled: 'shell:enabled',
  refused: 'shell:refused',
  /** To the page: the menu's keys. */
  menuKeys: 'shell:menu-keys',
  /** To the host: one of them was pressed; with its place in the list. */
  menuKey: 'shell:menu-key',
  /** To the host: the page wants a new window, or to leave for another address. */
  open: 'shell:open',
  navigate: 'shell:navigate',
  /** Asks for the paths of so many files, which the page holds in `shellFiles`. */
  paths: 'shell:paths',
  /** Asks the host to find the files for large byte arrays by the marks at their heads. */
  slots: 'shell:slots',
  /** Stands for a message whose bytes couldn't be read. */
  lost: 'shell:lost',
  /** Only under test: the answer to the next dialog. */
  dialog: 'shell:dialog',
} as const;

/** What the host tells the start script. */
export type Start = { page: number; isTest: boolean };

/** The text of a message whose bytes lie in a slot. */
export function slotText(slot: number, length: number, text: string): string {
  return `${slot}:${length}:${text}`;
}

/** Null for a text that stands for itself. */
export function readSlotText(data: string): { slot: number; length: number; text: string } | null {
  const [head, slot, length] = /^(\d+):(\d+):/.exec(data) ?? [];
  return head === undefined ? null : { slot: Number(slot), length: Number(length), text: data.slice(head.length) };
}
