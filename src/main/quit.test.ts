import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { Bridge } from '#shared/bridge.ts';
import { createProject } from '#shared/project.ts';
import { setFolders } from './folders.ts';

/** A desktop shell without a desktop: the real host and the real bridge meet in it. */
const shell = vi.hoisted(() => ({
  ended: false,
  frame: { parent: null as object | null },
  page: {} as { zaverel: Bridge },
  unload: () => {},
  /** Answers the question about what couldn't be saved. */
  ask: async () => ({ response: 0 }),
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
    dialog: { showMessageBox: () => shell.ask() },
    BrowserWindow: class extends EventEmitter {
      webContents = webContents;
      async loadFile() {}
      close() {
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

const data = mkdtempSync(join(tmpdir(), 'qirvane-'));
afterAll(() => rmSync(data, { recursive: true, force: true }));

beforeAll(async () => {
  setFolders({ data, resources: data });
  const { holdQuit } = await import('./quit.ts');
  const { registerIpc } = await import('./ipc.ts');
  const { createWindow } = await import('./window.ts');
  holdQuit();
  registerIpc();
  createWindow();
  await import('../preload/index.ts');
});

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
  await nextTurn();
  expect(heard).toEqual([{ jobId, error: 'no-helper' }]);
});

test('quitting, even twice, waits for the save that the page sends as it unloads, until the disk takes it', async () => {
  const { app } = await import('electron');
  const project = { ...createProject('last words'), id: 'p' };
  const file = join(data, 'projects', 'p.json');
  mkdirSync(join(file, 'in the way'), { recursive: true });
  let asked = 0;
  shell.ask = async () => {
    if (++asked === 2) rmSync(file, { recursive: true });
    return { response: 1 };
  };
  shell.unload = () => void shell.page.zaverel.saveProject(project).catch(() => {});
  app.quit();
  app.quit();
  expect(shell.ended).toBe(false);
  await vi.waitUntil(() => shell.ended);
  expect(asked).toBe(2);
  expect(JSON.parse(readFileSync(file, 'utf8')).name).toBe('last words');
});
