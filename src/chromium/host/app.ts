/** Electron's `app`: the program's name and folders, its start and its end. */

import { spawnSync } from 'node:child_process';
import { EventEmitter } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { raiseDialog } from './dialog.ts';
import { emitPreventable } from './events.ts';
import { takeTurn } from './turn.ts';

type Window = { close(): void; focus(): Promise<unknown> };

/** A window that is still there after this time, in milliseconds, wasn't just closing. */
const CLOSES_WITHIN = 1000;

const USER_FOLDERS: Record<string, [usualName: string, variable: string]> = {
  documents: ['Documents', 'DOCUMENTS'],
  pictures: ['Pictures', 'PICTURES'],
  videos: ['Videos', 'VIDEOS'],
};

/**
 * Without a locale, as in a container, or with one that isn't installed, outside programs can't read names with Arabic
 * letters: files that are dropped or chosen would be lost.
 */
function ensureLocale(): void {
  const { stdout } = spawnSync('locale', ['charmap'], { encoding: 'utf8' });
  if (stdout?.trim() !== 'UTF-8') process.env.LC_ALL = 'C.UTF-8';
}

class App extends EventEmitter {
  readonly isPackaged = false;
  name = 'Electron';
  /** Flags for the browser, besides those in flags.ts. */
  readonly switches: string[] = [];
  readonly commandLine = {
    appendSwitch: (name: string, value?: string) => {
      this.switches.push(value === undefined ? `--${name}` : `--${name}=${value}`);
    },
  };
  #folder = packageFolder(dirname(resolve(process.argv[1] ?? '.'))) ?? process.cwd();
  #paths: Record<string, string> = {};
  #ready = new Promise<void>((resolve) => setImmediate(resolve));
  #window: Window | null = null;
  /** Resolves when the browser of a closed window has ended. */
  #ending = Promise.resolve();
  #quitting = false;

  constructor() {
    super();
    ensureLocale();
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => this.quit());
    // Printing fails once the terminal is closed. This must not end the program before everything is saved.
    for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});
  }

  whenReady(): Promise<void> {
    return this.#ready;
  }

  /** Always true. A second instance isn't ready before the first has ended; if that stays open, it ends instead. */
  requestSingleInstanceLock(): boolean {
    const onWait = () => console.log(`${this.name} is already opening, or still closing. This start waits for it.`);
    this.#ready = takeTurn(this.getPath('userData'), { stays: () => this.#stays(), onWait }).then((isFree) => {
      if (isFree) return;
      console.log(`${this.name} is open already`);
      process.exit();
    });
    return true;
  }

  setName(name: string): void {
    this.name = name;
  }

  getAppPath(): string {
    return this.#folder;
  }

  setPath(name: string, path: string): void {
    this.#paths[name] = path;
  }

  getPath(name: string): string {
    const settings = process.env.XDG_CONFIG_HOME || join(homedir(), '.config');
    return this.#paths[name] ?? (name === 'appData' ? settings : userFolder(name, settings));
  }

  /** Closes the window and ends the program, unless a listener prevents it. */
  quit(): void {
    if (!emitPreventable(this, 'before-quit')) return;
    this.#quitting = true;
    if (this.#window) this.#window.close();
    else this.#end();
  }

  /** Resolves when the window may start its browser: the last one has ended, and the profile is free. */
  windowOpened(window: Window): Promise<void> {
    this.#window = window;
    return this.#ending;
  }

  windowClosed(ending: Promise<void>): void {
    this.#ending = ending;
    this.#window = null;
    if (this.#quitting) this.#end();
    else if (!this.emit('window-all-closed')) this.quit();
  }

  /** Shows the window to whoever has started the program again. Resolves when it stays open. */
  async #stays(): Promise<void> {
    await this.#window?.focus();
    // A question may be open, also after the window has closed.
    raiseDialog(this.name);
    let window: Window | null;
    do {
      window = this.#window;
      await pause(CLOSES_WITHIN);
    } while (!window || window !== this.#window);
  }

  async #end(): Promise<void> {
    await this.#ending;
    process.exit();
  }
}

export const app = new App();

/** The nearest folder upwards from here that has a package.json. */
function packageFolder(folder: string): string | null {
  if (existsSync(join(folder, 'package.json'))) return folder;
  const parent = dirname(folder);
  return parent === folder ? null : packageFolder(parent);
}

/** One of the user's folders, such as "videos". The desktop's settings say where it is. */
function userFolder(name: string, settings: string): string {
  const [usualName, variable] = USER_FOLDERS[name] ?? [];
  if (!usualName) throw new Error(`There is no folder "${name}"`);
  const list = join(settings, 'user-dirs.dirs');
  const lines = existsSync(list) ? readFileSync(list, 'utf8') : '';
  const path = new RegExp(`^XDG_${variable}_DIR="(.+)"`, 'm').exec(lines)?.[1];
  return path?.replace('$HOME', homedir()) ?? join(homedir(), usualName);
}
