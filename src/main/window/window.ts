/** The editor's only window: loads its page, restarts it after a crash, sends it messages, and closes it. */

import {
  app,
  type BrowserWindow,
  dialog,
  type IpcMainEvent,
  type IpcMainInvokeEvent,
  screen,
  shell,
  type WebContents,
} from 'electron';
import type { Push } from '#shared/bridge.ts';
import { dropCalls } from '../assistant/door.ts';
import { nextFilm, stopExports } from '../media/export.ts';
import { cancelAllMattes } from '../media/vision.ts';
import { doubtLastProject } from '../projects.ts';
import { PARKED } from '../testMode.ts';
import { createEditorWindow } from './newWindow.ts';
import { PAGE } from './page.ts';

/**
 * A page that crashes again within this time, in milliseconds, is loaded without its project. If it crashes a third
 * time in a row, the project isn't the cause, and the user is asked whether to try again.
 */
const FAILS_AGAIN = 60_000;

/** How long a page may take to unload, in milliseconds. It may be busy, and still have to save its last changes. */
const UNLOAD_LIMIT = 10_000;

let editor: BrowserWindow | null = null;
const editorPages = new WeakSet<WebContents>();

export function editorWindow(): BrowserWindow | null {
  return editor;
}

/** Loads the editor's page into the window, and sets up everything that happens to both later. */
export function createWindow(window = createEditorWindow()): void {
  editor = window;
  editorPages.add(window.webContents);
  window.on('closed', () => {
    editor = null;
    dropCalls();
  });
  // On Wayland, Electron doesn't say "ready-to-show" of a hidden window.
  window.webContents.once('did-finish-load', () => {
    window.show();
    if (PARKED) moveOffscreen(window);
  });
  blockNavigation(window.webContents);
  guardExport(window.webContents);
  // A page that was loaded again doesn't know the jobs that it had started.
  window.webContents.on('did-navigate', () => {
    dropCalls();
    return Promise.all([stopExports(), cancelAllMattes()]);
  });
  reloadAfterCrash(window.webContents);

  window
    .loadURL(process.env.ZAVEREL_PAGE || PAGE)
    .catch((error) => console.error('The editor’s page did not load:', error));
}

/** Whether the page has refused to close, and the user hasn't been asked about it yet. */
let hasRefused = false;

/**
 * While it exports, the page refuses to close. Closing the window then quits the program, which asks the user first.
 */
function guardExport(page: WebContents): void {
  // Browsers ignore the refusal of a page that nobody has clicked yet. This counts as a click.
  page.on('did-finish-load', () => page.executeJavaScript('0', true));
  page.on('will-prevent-unload', () => {
    hasRefused = true;
    app.quit();
  });
}

/** Reloads the page when it crashes. Its project is on disk. */
function reloadAfterCrash(page: WebContents): void {
  let failures = 0;
  let last = Number.NEGATIVE_INFINITY;
  page.on('render-process-gone', async (_, { reason }) => {
    dropCalls();
    if (reason === 'clean-exit') return;
    console.error(`The editor’s page has ended: ${reason}`);
    const now = performance.now();
    failures = now - last < FAILS_AGAIN ? failures + 1 : 1;
    last = now;
    await doubtLastProject(failures > 1).catch((error) => console.error(error));
    if (failures > 2) {
      failures = 0;
      if (!(await confirmReload(reason))) return app.quit();
    }
    if (!page.isDestroyed()) page.reload();
  });
}

/** If the question can't be shown, the program ends: nobody could stop a page that crashes again and again. */
async function confirmReload(reason: string): Promise<boolean> {
  const question = dialog.showMessageBox({
    type: 'error',
    message: 'نافذة البرنامج بتقع كل ما تفتح\nThe editor’s window keeps failing',
    detail: reason,
    buttons: ['اقفل البرنامج · Quit', 'جرّب تاني · Try again'],
    defaultId: 1,
    cancelId: 0,
  });
  return question.then(
    ({ response }) => response === 1,
    (error) => {
      console.error('The editor’s page keeps failing, and the program ends.', error);
      return false;
    },
  );
}

export function showWindow(): void {
  if (editor?.isMinimized()) editor.restore();
  editor?.focus();
}

/** Moves a test's window off the screen, where it still runs as if it were visible. */
function moveOffscreen(window: BrowserWindow): void {
  const { x, y } = screen.getPrimaryDisplay().bounds;
  window.setPosition(x - 4000, y + 60);
  if (process.env.ZAVEREL_TEST_LOG === '1') console.log('test window at', window.getPosition());
}

/** The page never leaves its own address. Web links open in the system's browser, and other links don't open. */
function blockNavigation(page: WebContents): void {
  page.setWindowOpenHandler(({ url }) => {
    openOutside(url);
    return { action: 'deny' };
  });
  page.on('will-navigate', (event) => {
    if (event.url === page.getURL()) return;
    event.preventDefault();
    openOutside(event.url);
  });
}

function openOutside(address: string): void {
  if (!/^https?:/i.test(address)) return;
  shell.openExternal(address).catch((error) => console.error('No browser opened', address, error));
}

/** Whether a message comes from the editor's own page and not from a frame inside it. */
export function isFromEditor({ sender, senderFrame }: IpcMainEvent | IpcMainInvokeEvent): boolean {
  // The frame of a page that has just closed is null, but its last save must still be accepted.
  return editorPages.has(sender) && !senderFrame?.parent;
}

export function pushTo(page: WebContents): Push {
  return (member, payload) => {
    if (!page.isDestroyed()) page.send(member, payload);
  };
}

/** Sends an event to the editor window, if there is one. */
export const push: Push = (member, payload) => {
  if (editor) pushTo(editor.webContents)(member, payload);
};

/**
 * Closes the window. Returns false when the user wants to go on with an export. Once it is closed, its page has
 * unloaded, and its last messages have arrived.
 */
export async function closeWindow(): Promise<boolean> {
  const window = editor;
  if (!window || (!hasRefused && (await tryToClose(window, 'unless it refuses')))) return true;
  hasRefused = false;
  return (await confirmLosingExport(window)) && tryToClose(window, 'in any case');
}

function tryToClose(window: BrowserWindow, when: 'unless it refuses' | 'in any case'): Promise<boolean> {
  return new Promise((resolve) => {
    const end = (hasClosed: boolean) => {
      clearTimeout(limit);
      resolve(hasClosed);
    };
    const limit = setTimeout(() => window.destroy(), UNLOAD_LIMIT);
    window.once('closed', () => end(true));
    window.webContents.once('will-prevent-unload', (event) => {
      if (when === 'in any case') event.preventDefault();
      else end(false);
    });
    window.close();
  });
}

/** If the question can't be shown, or the film is done meanwhile, the program ends as asked. */
async function confirmLosingExport(window: BrowserWindow): Promise<boolean> {
  const done = new AbortController();
  nextFilm().then(() => done.abort());
  const question = dialog.showMessageBox(window, {
    type: 'warning',
    message: 'لسه بصدّر فيديو، ولو البرنامج اتقفل هيضيع\nA film is still being exported, and quitting loses it',
    buttons: ['اقفل من غيره · Quit without it', 'كمّل التصدير · Go on exporting'],
    defaultId: 1,
    cancelId: 1,
    signal: done.signal,
  });
  return question.then(
    ({ response }) => response === 0 || done.signal.aborted,
    (error) => {
      console.error('The film that was being exported is lost.', error);
      return true;
    },
  );
}
