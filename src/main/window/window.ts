/** The one editor window, and what may reach it and leave it. */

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
import { stopExports } from '../media/export.ts';
import { cancelAllMattes } from '../media/vision.ts';
import { doubtLastProject } from '../projects.ts';
import { PARKED } from '../testMode.ts';
import { createEditorWindow } from './newWindow.ts';
import { PAGE } from './page.ts';

/**
 * A page that fails again within this time, in milliseconds, is started without its project. At the third time in a row
 * it isn't the project's fault, and the user is asked whether to go on.
 */
const FAILS_AGAIN = 60_000;

/** How long a page may take to unload, in milliseconds. One that is busy still has its last changes to save. */
const UNLOAD_LIMIT = 10_000;

let editor: BrowserWindow | null = null;
const editorPages = new WeakSet<WebContents>();

export function editorWindow(): BrowserWindow | null {
  return editor;
}

/** Shows the editor's page in a window, and keeps both running. */
export function createWindow(window = createEditorWindow()): void {
  editor = window;
  editorPages.add(window.webContents);
  window.on('closed', () => {
    editor = null;
    dropCalls();
  });
  window.once('ready-to-show', () => {
    window.show();
    if (PARKED) moveOffscreen(window);
  });
  blockNavigation(window.webContents);
  guardExport(window.webContents);
  // A page that begins anew knows nothing of the jobs it had started.
  window.webContents.on('did-navigate', () => {
    dropCalls();
    return Promise.all([stopExports(), cancelAllMattes()]);
  });
  reloadAfterCrash(window.webContents);

  window
    .loadURL(process.env.ZAVEREL_PAGE || PAGE)
    .catch((error) => console.error('The editor’s page did not load:', error));
}

/** Whether the page has refused to go, and nobody was asked about it yet. */
let hasRefused = false;

/** While it makes a film, a page refuses to go. Then the window isn't just closed: the program's end asks about it. */
function guardExport(page: WebContents): void {
  // Of a page that nobody has touched, a browser takes no refusal. Its film was ordered from elsewhere.
  page.on('did-finish-load', () => page.executeJavaScript('0', true));
  page.on('will-prevent-unload', () => {
    hasRefused = true;
    app.quit();
  });
}

/** A page that crashed leaves its window empty, and is started again; its project is on disk. */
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
      if (!(await asksToTryAgain(reason))) return app.quit();
    }
    if (!page.isDestroyed()) page.reload();
  });
}

/** Where the question can't be shown, the program ends: nobody could stop a page that fails for ever. */
async function asksToTryAgain(reason: string): Promise<boolean> {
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

/** Puts a test's window where nobody sees it, though it runs as if it were on screen. */
function moveOffscreen(window: BrowserWindow): void {
  const { x, y } = screen.getPrimaryDisplay().bounds;
  window.setPosition(x - 4000, y + 60);
  if (process.env.ZAVEREL_TEST_LOG === '1') console.log('test window at', window.getPosition());
}

/** The page stays at its own address; web links open in the system's browser, all others nowhere. */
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
  // The frame of a page that has just gone is null; its last save still counts.
  return editorPages.has(sender) && !senderFrame?.parent;
}

export function pushTo(page: WebContents): Push {
  return (member, payload) => {
    if (!page.isDestroyed()) page.send(member, payload);
  };
}

/** Tells the editor window of the moment; nobody hears it when there is none. */
export const push: Push = (member, payload) => {
  if (editor) pushTo(editor.webContents)(member, payload);
};

/**
 * Closes the window, unless its user wants to keep the film that it makes: then this gives false. Once it is closed, its
 * page has unloaded, and what that sent last is here.
 */
export async function closeWindow(): Promise<boolean> {
  const window = editor;
  if (!window || (!hasRefused && (await tryToClose(window, 'unless it refuses')))) return true;
  hasRefused = false;
  return (await asksToLoseExport(window)) && tryToClose(window, 'in any case');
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

/** Where the question can't be shown, whoever ends the program has their way. */
async function asksToLoseExport(window: BrowserWindow): Promise<boolean> {
  const question = dialog.showMessageBox(window, {
    type: 'warning',
    message: 'لسه بصدّر فيديو، ولو البرنامج اتقفل هيضيع\nA film is still being exported, and quitting loses it',
    buttons: ['اقفل من غيره · Quit without it', 'كمّل التصدير · Go on exporting'],
    defaultId: 1,
    cancelId: 1,
  });
  return question.then(
    ({ response }) => response === 0,
    (error) => {
      console.error('The film that was being exported is lost.', error);
      return true;
    },
  );
}
