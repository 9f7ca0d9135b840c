import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Bridge } from '#shared/bridge.ts';
import { createProject } from '#shared/project.ts';

/** A desktop shell without a desktop: the real host and the real bridge meet in it. */
const shell = vi.hoisted(() => ({
  ended: false,
  frame: { parent: null as object | null },
  page: {} as { zaverel: Bridge },
  unload: () => {},
  windows: 0,
  /** Whether the page refuses to be closed. For a moment after it has said so, closing it does nothing. */
  stays: false,
  isDeaf: false,
  close: () => {},
  /** Answers the question about what couldn't be saved, by the name of its button. */
  ask: async () => '',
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
  const webContents = Object.assign(new EventEmitter().setMaxListeners(100), {
    setWindowOpenHandler() {},
    isDestroyed: () => false,
    send: (name: string, payload: unknown) => toPage.emit(name, {}, payload),
  });
  const event = () => ({ sender: webContents, senderFrame: shell.frame });
  return {
    app,
    dialog: {
      async showMessageBox({ buttons, cancelId }: { buttons: string[]; cancelId: number }) {
        const pressed = await shell.ask();
        return { response: pressed ? buttons.findIndex((label) => label.endsWith(pressed)) : cancelId };
      },
    },
    BrowserWindow: class extends EventEmitter {
      webContents = webContents;
      constructor() {
        super();
        shell.windows++;
        shell.close = () => this.close();
      }
      async loadURL() {}
      close() {
        if (shell.isDeaf) return;
        let stays = shell.stays;
        const preventDefault = () => {
          stays = false;
        };
        if (stays) {
          shell.isDeaf = true;
          setTimeout(() => {
            shell.isDeaf = false;
          });
          webContents.emit('will-prevent-unload', { preventDefault });
        }
        if (stays) return;
        setTimeout(() => {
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
process.setMaxListeners(100);

beforeEach(async () => {
  vi.unstubAllEnvs();
  shell.folder = mkdtempSync(join(tmpdir(), 'qirvane-'));
  vi.stubEnv('HOME', shell.folder);
  vi.stubEnv('TMPDIR', join(shell.folder, 'passing'));
  data = join(shell.folder, 'data');
  await start();
});
afterEach(() => rmSync(shell.folder, { recursive: true, force: true }));

async function start(): Promise<void> {
  vi.resetModules();
  Object.assign(shell, { ended: false, windows: 0, stays: false, isDeaf: false, unload: () => {} });
  const { setFolders } = await import('./folders.ts');
  setFolders({ data, resources: data });
  const { holdQuit } = await import('./quit.ts');
  const { registerIpc } = await import('./ipc.ts');
  const { createWindow } = await import('./window.ts');
  const { takeBackRescued } = await import('./rescue.ts');
  holdQuit();
  await takeBackRescued();
  registerIpc();
  createWindow();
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
  await vi.waitFor(() => expect(heard).toEqual([{ jobId, error: 'no-helper' }]));
});

/** Has the page send its last save as it unloads; something is in the way of the file until it is removed. */
function leaveUnsaved(name: string): string {
  const project = { ...createProject(name), id: 'p' };
  const json = new TextEncoder().encode(JSON.stringify(project));
  shell.unload = () => void shell.page.zaverel.saveProject({ id: 'p', json }).catch(() => {});
  const file = join(data, 'projects', 'p.json');
  mkdirSync(join(file, 'in the way'), { recursive: true });
  return file;
}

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
  await vi.waitUntil(() => shell.ended);
  expect(asked).toBe(2);
  expect(JSON.parse(readFileSync(file, 'utf8')).name).toBe('last words');
  expect(existsSync(join(shell.folder, 'Qirvane unsaved'))).toBe(false);
});

test('whoever closes the last question gets the window back with the work, and only they can give it up', async () => {
  const file = leaveUnsaved('dear');
  shell.ask = async () => '';
  shell.quit();
  await vi.waitUntil(() => shell.windows === 2);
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
  await vi.waitUntil(() => asked === 1);
  await nextTurn();
  expect([shell.ended, shell.windows]).toEqual([false, 2]);
  shell.ask = async () => 'Quit without saving';
  shell.quit();
  await vi.waitUntil(() => shell.ended);
  expect(existsSync(join(file, 'in the way'))).toBe(true);
  expect(existsSync(join(shell.folder, 'Qirvane unsaved'))).toBe(false);
});

test('a page with a recording that no disk took stays until its user gives that up, and then saves its project', async () => {
  const file = leaveUnsaved('last words');
  rmSync(file, { recursive: true });
  shell.stays = true;
  const pressed = ['', 'Quit without saving'];
  shell.ask = async () => pressed.shift()!;
  shell.close();
  await vi.waitUntil(() => pressed.length === 1);
  await nextTurn();
  expect([shell.ended, shell.windows]).toEqual([false, 1]);
  await vi.waitUntil(() => !shell.isDeaf);
  shell.close();
  await vi.waitUntil(() => shell.ended, { timeout: 3000 });
  expect(JSON.parse(readFileSync(file, 'utf8')).name).toBe('last words');
});

test('where nobody can be asked, the work goes to the first folder that takes it, and is back at the next start', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const file = leaveUnsaved('rescued');
  writeFileSync(join(shell.folder, 'Qirvane unsaved'), 'no folder');
  shell.ask = async () => Promise.reject(new Error('no display'));
  shell.quit();
  await vi.waitUntil(() => shell.ended);
  const place = join(shell.folder, 'passing', 'Qirvane unsaved', 'p.json');
  expect(JSON.parse(readFileSync(place, 'utf8')).name).toBe('rescued');
  expect(log.mock.lastCall?.join()).toContain(place);

  rmSync(file, { recursive: true });
  await start();
  expect(await shell.page.zaverel.loadProject('p')).toMatchObject({ name: 'rescued' });
  expect(JSON.parse(readFileSync(file, 'utf8')).name).toBe('rescued');
  expect(existsSync(place)).toBe(false);
  log.mockRestore();
});
