/** The window's page, as the host's code has it. */

import { EventEmitter } from 'node:events';
import type { WebSocket } from 'ws';
import { decodeFrame } from '../message.ts';
import { ORIGIN, type PageMessage, SHELL_CHANNELS } from '../wire.ts';
import { app } from './app.ts';
import { setScreenSize } from './desktop.ts';
import { answerNextDialog, raiseDialog } from './dialog.ts';
import { emitPreventable } from './events.ts';
import { deliver } from './ipc.ts';
import { chooseFromMenu, menuKeys } from './menu.ts';
import { PageLink } from './pageLink.ts';

type OpenHandler = (details: { url: string }) => { action: string };

/** Gives the browser a command for this page. */
type Command = (method: string, params: object) => Promise<{ path?: string; result?: { objectId?: string } }>;

export class WebContents extends EventEmitter {
  #profile: string;
  #command: Command;
  #openHandler: OpenHandler | null = null;
  /** One for each time that the page was loaded. */
  #links: PageLink[] = [];
  #destroyed = false;
  /** The shell's own part of the conversation; the rest is for the host's code. */
  #own = new Map<string, (link: PageLink, ...args: unknown[]) => unknown>([
    [SHELL_CHANNELS.loaded, (_, width, height) => this.#hasLoaded(width, height)],
    [SHELL_CHANNELS.focus, (_, hasFocus) => this.emit(hasFocus ? 'focus' : 'blur')],
    [SHELL_CHANNELS.refused, () => raiseDialog(app.name)],
    [SHELL_CHANNELS.menuKey, (_, index) => chooseFromMenu(index)],
    [SHELL_CHANNELS.open, (_, url) => this.refuseWindow(String(url))],
    [
      SHELL_CHANNELS.navigate,
      (_, url) => emitPreventable(this, 'will-navigate', { url }) && this.#command('Page.navigate', { url }),
    ],
    [SHELL_CHANNELS.paths, (_, count) => this.#findPaths(Number(count))],
    [SHELL_CHANNELS.slots, (link, marks) => Array.isArray(marks) && link.openSlots(this.#profile, marks)],
    [SHELL_CHANNELS.dialog, (_, answer) => answerNextDialog(answer)],
  ]);

  constructor(profile: string, command: Command) {
    super();
    this.#profile = profile;
    this.#command = command;
  }

  send(channel: string, ...args: unknown[]): void {
    this.#links.at(-1)?.send({ channel, args });
  }

  isDestroyed(): boolean {
    return this.#destroyed;
  }

  getURL(): string {
    return `${ORIGIN}/`;
  }

  reload(): void {
    this.#command('Page.reload', {});
  }

  /** As if its keys had been pressed. */
  paste(): void {
    const key = { key: 'v', code: 'KeyV', windowsVirtualKeyCode: 86, modifiers: 2 };
    this.#command('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key, commands: ['paste'] });
    this.#command('Input.dispatchKeyEvent', { type: 'keyUp', ...key });
  }

  /** With `asUser` the page takes it for a press of its user's. */
  executeJavaScript(expression: string, asUser = false): void {
    this.#command('Runtime.evaluate', { expression, userGesture: asUser });
  }

  setWindowOpenHandler(handler: OpenHandler): void {
    this.#openHandler = handler;
  }

  /** The program has one window, so whatever the handler says, the page gets no other. */
  refuseWindow(url: string): void {
    this.#openHandler?.({ url });
  }

  /** A page is on its way to the browser. The number given back is the one that it will connect with. */
  startPage(): number {
    const link: PageLink = new PageLink((message) => this.#hear(message, link));
    this.#links.push(link);
    link.send({ channel: SHELL_CHANNELS.menuKeys, args: [menuKeys()] });
    this.emit('did-navigate', {}, this.getURL());
    return this.#links.length - 1;
  }

  connectPage(number: number, socket: WebSocket): void {
    this.#links[number]?.connect(socket);
    // Only now: what is bound before a page has its process is forgotten.
    this.#command('Runtime.addBinding', { name: 'shellLastWords' });
  }

  /** Takes what a closing page said through the debugging pipe: its number and a message's frame. */
  hearLastWords(words: string): void {
    const [number, letters = ''] = words.split(':');
    const { text, bytes } = decodeFrame(Buffer.from(letters, 'base64'));
    this.#links[Number(number)]?.hear(text, bytes);
  }

  /** The page is gone. Settles when all that it said has been heard. */
  async destroy(): Promise<void> {
    await this.#links.at(-1)?.finish();
    this.#destroyed = true;
  }

  async #hear(message: PageMessage, link: PageLink): Promise<void> {
    const { number, channel, args, asks } = message;
    const own = this.#own.get(channel);
    const event = { sender: this, senderFrame: { url: this.getURL(), parent: null } };
    try {
      const value = await (own ? own(link, ...args) : deliver(event, message));
      if (asks) link.send({ answers: number, value });
    } catch (error) {
      if (asks) link.send({ answers: number, error: error instanceof Error ? error.message : String(error) });
      else console.error(`"${channel}" failed:`, error);
    }
  }

  #hasLoaded(width: unknown, height: unknown): void {
    setScreenSize(width, height);
    this.emit('did-finish-load');
  }

  /** The paths of the files that the page holds in `shellFiles`. */
  #findPaths(count: number): Promise<string[]> {
    const command = this.#command;
    const files = Array.from({ length: count }, async (_, i) => {
      const { result } = await command('Runtime.evaluate', { expression: `shellFiles[${i}]`, objectGroup: 'files' });
      const { path = '' } = await command('DOM.getFileInfo', { objectId: result?.objectId });
      return path;
    });
    return Promise.all(files).finally(() => command('Runtime.releaseObjectGroup', { objectGroup: 'files' }));
  }
}
