/** Finds the Chromium installed on this computer, starts it, controls it through its debugging pipe, and ends it. */

import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { createInterface } from 'node:readline';
import { Readable, Writable } from 'node:stream';

const PROGRAMS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];

/** How long the browser may take to end by itself, in milliseconds. */
const END_LIMIT = 3000;

function findChromium(): string {
  if (process.env.CHROMIUM) return process.env.CHROMIUM;
  const folders = (process.env.PATH ?? '').split(delimiter);
  const found = PROGRAMS.flatMap((name) => folders.map((folder) => join(folder, name))).find((path) =>
    existsSync(path),
  );
  if (!found) throw new Error('No Chromium found: install it, or name its program in the variable CHROMIUM');
  return found;
}

/** The browser's error code for a command to a page that has just closed. */
const PAGE_IS_GONE = -32001;

/** The fields that are used of the commands' answers. */
type Answer = { windowId?: number; sessionId?: string; path?: string; result?: { objectId?: string } };

export type BrowserEvent =
  | { method: 'Target.attachedToTarget'; params: { sessionId: string; targetInfo: BrowserTarget } }
  | { method: 'Target.detachedFromTarget'; params: { sessionId: string } }
  | { method: 'Inspector.targetCrashed'; sessionId: string }
  | { method: 'Page.javascriptDialogOpening'; params: { type: string } }
  | { method: 'Runtime.bindingCalled'; params: { payload: string } };

export type BrowserTarget = { targetId: string; type: string; url: string };

type Options = {
  flags: string[];
  /** Whether the window is dark until its page appears. */
  isDark: boolean;
  onEvent(event: BrowserEvent): void;
  /** Called with each line that the browser prints. */
  onLine(line: string): void;
};

export class Browser {
  /** Resolves when the process has ended. */
  readonly ended: Promise<void>;
  #process: ChildProcess;
  #commands: Writable;
  #waiting = new Map<number, (answer: Answer) => void>();
  #count = 0;

  constructor({ flags, isDark, onEvent, onLine }: Options) {
    this.#process = spawn(findChromium(), ['--remote-debugging-pipe', ...flags], {
      env: isDark ? { GTK_THEME: 'Adwaita:dark', ...process.env } : process.env,
      stdio: ['ignore', 'ignore', 'pipe', 'pipe', 'pipe'],
      // A process group of its own: Ctrl+C in a terminal then only ends the host, which closes the page properly.
      detached: true,
    });
    const [, , errors, commands, events] = this.#process.stdio;
    if (!errors || !(commands instanceof Writable) || !(events instanceof Readable)) {
      throw new Error('Chromium has no debugging pipe');
    }
    this.#commands = commands;
    commands.on('error', () => {});
    createInterface({ input: errors }).on('line', onLine);
    readMessages(events, (text) => this.#receive(text, onEvent));
    this.ended = new Promise((resolve) => {
      this.#process.on('error', (error) => {
        onLine(error.message);
        resolve();
      });
      this.#process.on('exit', () => resolve());
    });
  }

  /**
   * Sends a command of the debugging protocol, to the browser or to the page of a session. If the browser refuses it,
   * the error is logged, and the answer is empty.
   */
  send(method: string, params: object = {}, sessionId?: string): Promise<Answer> {
    const id = this.#count++;
    this.#commands.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    return new Promise((resolve) => this.#waiting.set(id, resolve));
  }

  /** Lets the browser save its profile and end. It is killed when that takes too long. */
  async end(): Promise<void> {
    this.send('Browser.close');
    const limit = setTimeout(() => this.kill(), END_LIMIT);
    await this.ended;
    clearTimeout(limit);
  }

  kill(): void {
    this.#process.kill('SIGKILL');
  }

  #receive(text: string, onEvent: Options['onEvent']): void {
    const message = JSON.parse(text);
    const answer = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.error && message.error.code !== PAGE_IS_GONE)
      console.error('Chromium refuses a command:', message.error.message);
    if (answer) answer(message.result ?? {});
    else onEvent(message);
  }
}

/** The pipe's messages end with a zero byte. */
function readMessages(events: Readable, onMessage: (text: string) => void): void {
  let parts: Buffer[] = [];
  events.on('data', (data: Buffer) => {
    let start = 0;
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
      const text = Buffer.concat([...parts, data.subarray(start, end)]).toString();
      parts = [];
      start = end + 1;
      onMessage(text);
    }
    parts.push(data.subarray(start));
  });
}
