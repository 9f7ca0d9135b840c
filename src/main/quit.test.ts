/*
 * Runs the host's own modules and the preload bridge in one process on a mocked Electron, and
 * checks what quitting does with unsaved work and with films that are being made. `shell` is the
 * state that the mock and the tests share: a test sets what the page does and how questions are
 * answered, calls `shell.quit`, then polls `ended` and `windows`. Each test has a new temporary
 * folder, and files are made unwritable by putting folders in their places. Calling `start` again
 * within a test plays the program's next start on the same data.
 */
import { EventEmitter } from 'node:events';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Bridge } from '#shared/bridge.ts';
import type { ExportJob } from '#shared/media.ts';
import { createProject } from '#shared/project.ts';
import { wavHeader } from '#shared/sound/wav.ts';

type Question = { message: string; buttons: string[]; cancelId: number; signal?: AbortSignal };

/** Stands in for Electron, so that the real host and the real bridge can run without a desktop. */
const shell = vi.hoisted(() => ({
  ended: false,
  frame: { parent: null as object | null },
  page: {} as { zaverel: Bridge },
  unload: () => {},
  windows: 0,
  /** A page that makes a film refuses to go. */
  makesFilm: false,
  /** Answers the question about what couldn't be saved, by the name of its button. */
  ask: async (_: string) => '',
  folder: '',
  quit: () => {},
}));

vi.mock('electron', async () => {
  const { EventEmitter } = await import('node:events');
  const app = new (class extends EventEmitter {
    quit() {
      let held = false;
      this.emit('before-quit', {
        preventDefault: () => {
          held = true;
        },
      });
      shell.ended ||= !held;
    }
  })();
  shell.quit = () => app.quit();
  const handlers = new Map<string, (...args: unknown[]) => unknown>();
  const [toHost, toPage] = [new EventEmitter(), new EventEmitter()];
  const webContents = Object.assign(new EventEmitter(), {
    setWindowOpenHandler() {},
    isDestroyed: () => false,
    send: (name: string, payload: unknown) => toPage.emit(name, {}, payload),
  });
  const event = () => ({ sender: webContents, senderFrame: shell.frame });
  return {
    app,
    dialog: {
      async showMessageBox(...given: (object | Question)[]) {
        const { message, buttons, cancelId, signal } = given.at(-1) as Question;
        // An aborted question ends like a closed one: the empty answer gives `cancelId`.
        const cancelled = new Promise<string>((resolve) => signal?.addEventListener('abort', () => resolve('')));
        const pressed = await Promise.race([shell.ask(message), cancelled]);
        // Labels are compared by their ends, so an answer may leave out how a label begins. One
        // that fits no button gives -1.
        return { response: pressed ? buttons.findIndex((label) => label.endsWith(pressed)) : cancelId };
      },
    },
    BrowserWindow: class extends EventEmitter {
      webContents = webContents;
      constructor() {
        super();
        shell.windows++;
      }
      async loadURL() {}
      close() {
        setTimeout(() => {
          // A page with a film stays unless a listener calls `preventDefault` while the event is
          // being sent. An answer that comes later can only let the window go through another
          // `close`.
          let goes = !shell.makesFilm;
          const preventDefault = () => {
            goes = true;
          };
          if (!goes) webContents.emit('will-prevent-unload', { preventDefault });
          if (!goes) return;
          // The order matters: the page's last messages go out before `closed`, and
          // `window-all-closed` makes the host call `app.quit` again, which it holds while it is
          // still ending.
          shell.unload();
          this.emit('closed');
          app.emit('window-all-closed');
        }, 20);
      }
    },
    ipcMain: {
      handle: handlers.set.bind(handlers),
      on: toHost.on.bind(toHost),
    },
    ipcRenderer: {
      invoke: async (name: string, ...args: unknown[]) => handlers.get(name)?.(event(), ...args),
      send: (name: string, ...args: unknown[]) => toHost.emit(name, event(), ...args),
      on: toPage.on.bind(toPage),
      off: toPage.off.bind(toPage),
    },
    contextBridge: { exposeInMainWorld: (_: string, bridge: Bridge) => Object.assign(shell.page, { zaverel: bridge }) },
  };
});

let data = '';

// Every start of the program adds its own.
EventEmitter.defaultMaxListeners = 100;

beforeEach(async () => {
  // This comes first: `tmpdir` would otherwise still follow the `TMPDIR` of the test before, whose
  // folder has been removed.
  vi.unstubAllEnvs();
  shell.folder = mkdtempSync(join(tmpdir(), 'qirvane-'));
  // Home and the folder for temporary files both lie in the test's own folder, so rescued work
  // lands where the test can see and remove it.
  vi.stubEnv('HOME', shell.folder);
  vi.stubEnv('TMPDIR', join(shell.folder, 'passing'));
  data = join(shell.folder, 'data');
  await start();
});
afterEach(() => rmSync(shell.folder, { recursive: true, force: true }));

async function start(): Promise<void> {
  // New modules hold nothing in memory, such as the unsaved project or how far quitting has got,
  // so what a second start knows comes from the disk.
  vi.resetModules();
  Object.assign(shell, { ended: false, windows: 0, makesFilm: false, unload: () => {} });
  const { setFolders } = await import('./folders.ts');
  setFolders({ data, resources: data });
  const { holdQuit } = await import('./quit.ts');
  const { registerIpc } = await import('./ipc.ts');
  const { createWindow } = await import('./window/window.ts');
  const { takeBackRescued } = await import('./rescue.ts');
  holdQuit();
  await takeBackRescued();
  registerIpc();
  createWindow();
  // Importing the preload script puts a new bridge into `shell.page`, so a test that starts again
  // takes `zaverel` from there anew.
  await import('../preload/index.ts');
}

test('the page’s bridge reaches the host, and only from the page itself', async () => {
  const { zaverel } = shell.page;
  await zaverel.writeData('brands', '[1]');
  expect(await zaverel.readData('brands')).toBe('[1]');
  shell.frame.parent = {};
  await expect(zaverel.readData('brands')).rejects.toThrow('Only the editor’s own page');
  shell.frame.parent = null;
});

test('a job without its helper ends with an event, for every listener that is left', async () => {
  const { zaverel } = shell.page;
  const heard: unknown[] = [];
  const stop = zaverel.onMatte(() => heard.push('stopped listener'));
  zaverel.onMatte((event) => heard.push(event));
  stop();
  const jobId = await zaverel.matteStart({ input: '/a.mp4', image: false, mode: 'person' });
  expect(heard).toEqual([]);
  await expect.poll(() => heard).toEqual([{ jobId, error: 'no-helper' }]);
});

/** Makes the page send its last save when it unloads. The file can't be written until something is removed. */
function leaveUnsaved(name: string): string {
  const project = { ...createProject(name), id: 'p' };
  const json = new TextEncoder().encode(JSON.stringify(project));
  shell.unload = () => void shell.page.zaverel.saveProject({ id: 'p', json }).catch(() => {});
  const file = join(data, 'projects', 'p.json');
  mkdirSync(join(file, 'in the way'), { recursive: true });
  return file;
}

// Nothing is unsaved when quitting begins, so the question comes only after the window has closed.
// The first “Try again” meets the folder once more. The second comes after the folder was removed,
// so the save succeeds and `asked` stays at 2.
test('quitting, even twice, waits for the save that the page sends as it unloads, until the disk takes it', async () => {
  const file = leaveUnsaved('last words');
  let asked = 0;
  shell.ask = async () => {
    if (++asked === 2) rmSync(file, { recursive: true });
    return 'Try again';
  };
  shell.quit();
  shell.quit();
  expect(shell.ended).toBe(false);
  await expect.poll(() => shell.ended).toBe(true);
  expect(asked).toBe(2);
  expect(JSON.parse(readFileSync(file, 'utf8')).name).toBe('last words');
  expect(existsSync(join(shell.folder, 'Qirvane unsaved'))).toBe(false);
});

test('whoever closes the last question gets the window back with the work, and only they can give it up', async () => {
  const file = leaveUnsaved('dear');
  shell.ask = async () => '';
  shell.quit();
  // The window had already closed, so keeping the work opens a second one. The project then comes
  // from the host's memory, because its file is still blocked.
  await expect.poll(() => shell.windows).toBe(2);
  const { zaverel } = shell.page;
  expect(await zaverel.lastProjectId()).toBe('p');
  expect(await zaverel.isUnsaved('p')).toBe(true);
  expect(await zaverel.loadProject('p')).toMatchObject({ name: 'dear' });

  // From now on it is known before the window closes.
  let asked = 0;
  shell.ask = async () => {
    asked++;
    return '';
  };
  shell.quit();
  await expect.poll(() => asked).toBe(1);
  await nextTurn();
  expect([shell.ended, shell.windows]).toEqual([false, 2]);
  shell.ask = async () => 'Quit without saving';
  // Giving up holds for this whole attempt: the page sends its save again as it unloads, the disk
  // refuses it again, and no further question comes.
  shell.quit();
  await expect.poll(() => shell.ended).toBe(true);
  expect(existsSync(join(file, 'in the way'))).toBe(true);
  expect(existsSync(join(shell.folder, 'Qirvane unsaved'))).toBe(false);
});

test('only its user gives up a film that is being made', async () => {
  shell.makesFilm = true;
  // `pop` takes from the end: twice the export goes on, then it is given up. `left` is the number
  // of answers that remain, 2 and then 1.
  const answers = ['Quit without it', 'Go on exporting', 'Go on exporting'];
  shell.ask = async () => answers.pop() ?? '';
  for (const left of [2, 1]) {
    shell.quit();
    await expect.poll(() => answers.length).toBe(left);
    await nextTurn();
    expect([shell.ended, shell.windows]).toEqual([false, 1]);
  }
  shell.quit();
  await expect.poll(() => shell.ended).toBe(true);
});

test('the question about a film goes by itself once the film is done, but not when it fails', async () => {
  shell.makesFilm = true;
  // Nobody answers this question, so only the abort signal can end it.
  const asked = vi.fn(() => new Promise<string>(() => {}));
  shell.ask = asked;
  shell.quit();
  await expect.poll(() => asked).toHaveBeenCalled();
  const { exportStart, exportFrame, exportFinish } = shell.page.zaverel;
  const size = { width: 16, height: 16, fps: 1, duration: 1, bitrate: 100, loudness: null };
  const film: ExportJob = { ...size, outPath: join(shell.folder, 'film'), codec: 'png', audio: [], sources: [] };
  const onFolder: ExportJob = { ...film, codec: 'h264', outPath: shell.folder };
  expect(await exportStart(onFolder)).toMatchObject({ ok: false });
  await nextTurn();
  // Its window has yet to say why.
  expect(shell.ended).toBe(false);
  const id = (await exportStart(film)) as string;
  // One picture of 16 by 16 pixels at four bytes each, 1024 bytes, is the whole film: 1 picture a
  // second for 1 second.
  await exportFrame(id, new Uint8Array(4 * 16 * 16));
  expect(await exportFinish(id)).toMatchObject({ ok: true });
  await expect.poll(() => shell.ended).toBe(true);
});

/** Puts a folder in a file's place, so that the file can't be written. Returns a function that removes the folder. */
function block(...path: string[]): () => void {
  const place = join(data, ...path);
  rmSync(place, { force: true });
  mkdirSync(join(place, 'in the way'), { recursive: true });
  return () => rmSync(place, { recursive: true });
}

test('a refused change of the library is asked about before the window closes, and once it is given up, no more', async () => {
  block('data', 'library.json');
  await shell.page.zaverel.writeData('library', '[1]').catch(() => {});
  leaveUnsaved('last words');
  const questions: [about: string, windowIsOpen: boolean][] = [];
  let isOpen = true;
  // Taken out before it is replaced; calling `shell.unload` inside the new function would call
  // itself without end.
  const { unload } = shell;
  shell.unload = () => {
    isOpen = false;
    unload();
  };
  shell.ask = async (message) => {
    questions.push([message, isOpen]);
    return 'Quit without saving';
  };
  shell.quit();
  await expect.poll(() => shell.ended).toBe(true);
  // The library is asked about and given up while the window is open. The project's save is sent
  // only as the page unloads, so its question comes after the closing and no longer names the
  // library.
  expect(questions).toEqual([
    [expect.stringContaining('your library'), true],
    [expect.not.stringContaining('your library'), false],
  ]);
});

test('where nobody can be asked, all work goes to the first folder that takes it, and is back at the next start', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { zaverel } = shell.page;
  const free = [block('data', 'library.json'), block('projects', 'p.json')];
  await zaverel.writeData('library', '[1]').catch(() => {});
  const take = await zaverel.recordingStart('p', 'Voice 1.wav');
  free.push(block('recordings', 'p', 'Voice 1.wav.part'));
  const sound = new Uint8Array([...wavHeader(1, 1, 2), 1, 2]);
  // The first refusal loses the bytes, so they are sent again, and the host then keeps them in
  // memory.
  await zaverel.recordingPart(take, 0, sound).catch(() => zaverel.recordingPart(take, 0, sound));
  leaveUnsaved('rescued');
  // A file with the rescue folder's name rules out the home folder, so the work goes to the folder
  // for temporary files.
  writeFileSync(join(shell.folder, 'Qirvane unsaved'), 'no folder');
  // Without a display the question itself fails. Each file has a copy by then, so `settleUnsaved`
  // lets the program end.
  shell.ask = async () => Promise.reject(new Error('no display'));
  shell.quit();
  await expect.poll(() => shell.ended).toBe(true);
  const place = join(shell.folder, 'passing', 'Qirvane unsaved');
  expect(readdirSync(place).sort()).toEqual(['data', 'projects', 'recordings']);
  expect(statSync(place).mode & 0o777).toBe(0o700);
  expect(log.mock.lastCall?.join()).toContain(place);

  for (const clear of free) clear();
  await start();
  const next = shell.page.zaverel;
  expect(await next.loadProject('p')).toMatchObject({ name: 'rescued' });
  expect(await next.readData('library')).toBe('[1]');
  expect(await next.recordingsLeft('p')).toEqual([{ path: take, size: sound.length, duration: 0.5 }]);
  expect(existsSync(place)).toBe(false);
  log.mockRestore();
});

test.each([
  ['rescued work', 'before the clock was set back', 0],
  ['the file', 'after the rescue', 1],
])('%s opens when the file was saved %s', async (opened, _, hoursLater) => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const file = leaveUnsaved('rescued work');
  const saveAt = (hour: number) => utimesSync(file, hour * 3600, hour * 3600);
  // A full hour, one to two hours from now: at 10:20 it is 12:00. The file's time is thus later
  // than the rescue in both cases.
  const ahead = Math.ceil(Date.now() / 3_600_000) + 1;
  saveAt(ahead);
  shell.ask = async () => Promise.reject(new Error('no display'));
  shell.quit();
  await expect.poll(() => shell.ended).toBe(true);

  rmSync(file, { recursive: true });
  writeFileSync(file, JSON.stringify({ ...createProject('the file'), id: 'p' }));
  // With 0 the file has the same time as when the work was rescued, so the rescued work opens,
  // although that time is later than the rescue itself. With 1 the file has been saved since, and
  // it wins.
  saveAt(ahead + hoursLater);
  await start();
  expect(await shell.page.zaverel.loadProject('p')).toMatchObject({ name: opened });
  log.mockRestore();
});
