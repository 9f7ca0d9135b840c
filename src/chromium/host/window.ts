/** Electron's `BrowserWindow`: starts a Chromium that shows the page of the loopback server (server.ts). */

import { randomBytes } from 'node:crypto';
import { EventEmitter, once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { Writable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { MEDIA_ORIGIN, ORIGIN, SHELL_CHANNELS } from '../wire.ts';
import { answerRequest, type Page } from './answers.ts';
import { app } from './app.ts';
import { Browser, type BrowserEvent, type BrowserTarget } from './browser.ts';
import { createDeferred } from './deferred.ts';
import { raiseDialog } from './dialog.ts';
import { emitPreventable } from './events.ts';
import { browserFlags, isHeadless } from './flags.ts';
import { KEY_COOKIE } from './guard.ts';
import { keepVisible } from './keepVisible.ts';
import { forgetZoom, isInUse, lastBrowserEnded, profileFolder, removeStaleLock } from './profile.ts';
import { startServer } from './server.ts';
import { permissionsOf } from './session.ts';
import { type Site, siteAt } from './site.ts';
import { WebContents } from './webContents.ts';

type Options = {
  width: number;
  height: number;
  backgroundColor: string;
  webPreferences?: { preload?: string };
};

/** How many of the browser's last lines are shown when it fails. */
const KEPT_LINES = 10;

const isTest = process.env.ZAVEREL_TEST === '1';

/**
 * Node's first response takes many times as long as the next ones, so one is made while the browser is still starting.
 */
async function warmUp({ site }: Page): Promise<void> {
  const { body } = new Response(await (await site('/')).text());
  if (body) await pipeline(body, new Writable({ write: (_bytes, _encoding, done) => done() }));
}

export class BrowserWindow extends EventEmitter {
  readonly webContents: WebContents;
  #options: Options;
  #profile = profileFolder(app.getPath('userData'));
  #site = createDeferred<Site>();
  #browser: Browser | null = null;
  #lines: string[] = [];
  #sessionId: string | null = null;
  #targetId: string | null = null;
  /** The browser's id for the window. It is known once commands for its page can be sent. */
  #windowId = createDeferred<number>();
  #position = [0, 0];
  #stopListening = () => {};
  /** The browser is ending because it was told to. */
  #isEnding = false;
  #isClosed = false;

  constructor(options: Partial<Options> = {}) {
    super();
    this.#options = { width: 800, height: 600, backgroundColor: '#ffffff', ...options };
    this.webContents = new WebContents(this.#profile, (method, params) => this.#steer(method, params));
    this.#open(app.windowOpened(this)).catch((error) => this.#fail(error.message));
  }

  /** The browser always gets the page from the loopback server, whatever the address is. */
  async loadURL(address: string): Promise<void> {
    this.#site.settle(siteAt(address));
    await new Promise((resolve, reject) => {
      this.webContents.once('did-finish-load', resolve);
      this.webContents.once('did-fail-load', reject);
    });
  }

  /** Not needed: Chromium always shows its window at once. */
  show(): void {}

  /** The program's name. The page's own title is in the user's language. */
  get title(): string {
    return app.name;
  }

  /** A disabled window ignores clicks and keys. */
  setEnabled(isEnabled: boolean): void {
    this.webContents.send(SHELL_CHANNELS.enabled, isEnabled);
  }

  async setPosition(left: number, top: number): Promise<void> {
    this.#position = [left, top];
    const windowId = await this.#windowId.value;
    this.#browser?.send('Browser.setWindowBounds', { windowId, bounds: { left, top } });
  }

  getPosition(): number[] {
    return this.#position;
  }

  /** Brings the window to the front. Resolves when its page answers, or has closed: while it closes, it doesn't answer. */
  focus(): Promise<unknown> {
    const answer = this.#steer('Page.bringToFront').then(() => this.#steer('Runtime.evaluate', { expression: '0' }));
    return Promise.race([answer, once(this, 'closed')]);
  }

  /** The page unloads first, and may refuse to. */
  close(): void {
    if (emitPreventable(this, 'close')) this.#steer('Page.close');
  }

  destroy(): void {
    this.#isEnding = true;
    this.#browser?.kill();
  }

  async #open(profileFree: Promise<void>): Promise<void> {
    await profileFree;
    await lastBrowserEnded(this.#profile);
    await removeStaleLock(this.#profile);
    await forgetZoom(this.#profile);
    const key = randomBytes(32).toString('base64url');
    const page = this.#preparePage(`${MEDIA_ORIGIN}/${key}/`);
    const server = await startServer(key, {
      answer: (request, path) => answerRequest(page, request, path),
      connect: (socket, query) => this.webContents.connectPage(Number(query), socket),
    });
    this.#stopListening = server.close;

    const { width, height, backgroundColor } = this.#options;
    const flags = browserFlags({ name: app.name, profile: this.#profile, port: server.port, width, height });
    const browser = new Browser({
      flags: [...flags, ...app.switches],
      isDark: Number.parseInt(backgroundColor.slice(1, 3), 16) < 128,
      onEvent: (event) => this.#handleEvent(event),
      onLine: (line) => this.#handleLine(line),
    });
    this.#browser = browser;
    page.then(warmUp).catch(() => {});
    if (isHeadless) console.log(`${app.name} runs without a window, since there is no display`);
    browser.ended.then(async () => {
      if (this.#sessionId || !(await isInUse(this.#profile))) {
        this.#fail(`Chromium has ended. Its last words:\n${this.#lines.join('\n')}`);
        return;
      }
      // The browser itself brings the open window to the front.
      console.log(`${app.name} is open already`);
      this.#finish();
    });

    const cookie = { name: KEY_COOKIE, value: key, url: ORIGIN, httpOnly: true, sameSite: 'Strict' };
    browser.send('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: false, flatten: true });
    await Promise.all([browser.send('Storage.setCookies', { cookies: [cookie] }), this.#windowId.value, page]);
    // Not earlier: the host's code sets the permissions before it loads the page.
    const permissions = permissionsOf(this.webContents, ORIGIN);
    browser.send('Browser.grantPermissions', { origin: ORIGIN, permissions });
    await server.confirmKey();
  }

  async #preparePage(media: string): Promise<Page> {
    const { preload } = this.#options.webPreferences ?? {};
    return {
      // The preload script has its own build for Chromium, in the same folder.
      preload: preload ? await readFile(join(dirname(preload), 'page.js'), 'utf8') : '',
      site: await this.#site.value,
      media,
      start: () => ({ page: this.webContents.startPage(), isTest, media }),
      fail: (reason) => this.webContents.emit('did-fail-load', new Error(reason)),
    };
  }

  #handleEvent(event: BrowserEvent): void {
    if (event.method === 'Target.attachedToTarget') this.#meet(event.params.sessionId, event.params.targetInfo);
    if (event.method === 'Target.detachedFromTarget' && event.params.sessionId === this.#sessionId) this.#finish();
    if (event.method === 'Runtime.bindingCalled') this.webContents.receiveLastMessage(event.params.payload);
    // The session that keeps the page visible tells of it too.
    if (event.method === 'Inspector.targetCrashed' && event.sessionId === this.#sessionId) {
      this.webContents.emit('render-process-gone', {}, { reason: 'crashed' });
    }
    if (event.method === 'Page.javascriptDialogOpening' && event.params.type === 'beforeunload') {
      const stays = emitPreventable(this.webContents, 'will-prevent-unload');
      this.#steer('Page.handleJavaScriptDialog', { accept: !stays });
    }
  }

  #handleLine(line: string): void {
    this.#lines = [...this.#lines, line].slice(-KEPT_LINES);
    const address = /^DevTools listening on (ws:.+)/.exec(line)?.[1];
    // Printed once the page can be found at this address.
    if (address) this.#windowId.value.then(() => console.log(`debugging address ${address}`));
  }

  async #meet(sessionId: string, { targetId, type, url }: BrowserTarget): Promise<void> {
    const browser = this.#browser;
    if (!browser || type !== 'page' || targetId === this.#targetId) return;
    if (this.#sessionId) {
      // A link opened a new tab, or the program was started again. There is only one window, so the new page is closed.
      browser.send('Target.closeTarget', { targetId });
      if (!url.startsWith(ORIGIN)) return this.webContents.refuseWindow(url);
      await this.#steer('Page.bringToFront');
      raiseDialog(app.name);
      return;
    }
    this.#sessionId = sessionId;
    this.#targetId = targetId;
    browser.send('Inspector.enable', {}, sessionId);
    browser.send('Page.enable', {}, sessionId);
    const { windowId = 0 } = await browser.send('Browser.getWindowForTarget', { targetId });
    const { width, height } = this.#options;
    // Without a display the window has no frame, and the page gets its whole size.
    if (isHeadless) await browser.send('Browser.setContentsSize', { windowId, width, height });
    // Under test, Playwright already makes the page believe that it is visible and has the focus.
    else if (!isTest || process.env.ZAVEREL_TEST_SHOW === '1')
      keepVisible(this.webContents, { browser, sessionId, targetId });
    this.#windowId.settle(windowId);
  }

  async #steer(method: string, params?: object) {
    await this.#windowId.value;
    return this.#browser?.send(method, params, this.#sessionId ?? undefined) ?? {};
  }

  /** The browser has failed. The program ends as if the window had been closed. */
  #fail(reason: string): void {
    if (!this.#isEnding) {
      console.error(reason);
      process.exitCode = 1;
    }
    this.#finish();
  }

  async #finish(): Promise<void> {
    this.#isEnding = true;
    if (this.#isClosed) return;
    this.#isClosed = true;
    await this.webContents.destroy();
    this.#stopListening();
    this.emit('closed');
    app.windowClosed(this.#browser?.end() ?? Promise.resolve());
  }
}
