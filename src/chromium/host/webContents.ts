/** Electron's `WebContents`: the window's page, as the host's code uses it. */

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

/** Sends the browser a command for this page. */
type Command = (method: string, params: object) => Promise<{ path?: string; result?: { objectId?: string } }>;

export class WebContents extends EventEmitter {
  #profile: string;
  #command: Command;
  #openHandler: OpenHandler | null = null;
  /** One link for each time that the page was loaded. */
  #links: PageLink[] = [];
  #destroyed = false;
  /** Handlers for our own channels. All other messages go to the host's code. */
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

  /** Presses the keys for it. */
  paste(): void {
    const key = { key: 'v', code: 'KeyV', windowsVirtualKeyCode: 86, modifiers: 2 };
    this.#command('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...key, commands: ['paste'] });
    this.#command('Input.dispatchKeyEvent', { type: 'keyUp', ...key });
  }

  /** With `asUser`, it counts as done by the user. */
  executeJavaScript(expression: string, asUser = false): void {
    this.#command('Runtime.evaluate', { expression, userGesture: asUser });
  }

  setWindowOpenHandler(handler: OpenHandler): void {
    this.#openHandler = handler;
  }

  /** Asks the handler, but never opens a window, since the program has only one. */
  refuseWindow(url: string): void {
    this.#openHandler?.({ url });
  }

  /** Call this when a page is sent to the browser. Returns the number with which it will connect. */
  startPage(): number {
    const link: PageLink = new PageLink((message) => this.#handleMessage(message, link));
    this.#links.push(link);
    link.send({ channel: SHELL_CHANNELS.menuKeys, args: [menuKeys()] });
    this.emit('did-navigate', {}, this.getURL());
    return this.#links.length - 1;
  }

  connectPage(number: number, socket: WebSocket): void {
    this.#links[number]?.connect(socket);
    // Not earlier: a binding from before the page has its process is lost.
    this.#command('Runtime.addBinding', { name: 'shellLastWords' });
  }

  /** Receives a message of a closing page through the debugging pipe: the page's number, and a frame. */
  receiveLastMessage(words: string): void {
    const [number, letters = ''] = words.split(':');
    const { text, bytes } = decodeFrame(Buffer.from(letters, 'base64'));
    this.#links[Number(number)]?.receive(text, bytes);
  }

  /** Call this when the page has closed. Resolves when its last message was received. */
  async destroy(): Promise<void> {
    await this.#links.at(-1)?.finish();
    this.#destroyed = true;
  }

  async #handleMessage(message: PageMessage, link: PageLink): Promise<void> {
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
