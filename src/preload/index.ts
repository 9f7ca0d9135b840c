/** Puts the bridge (shared/bridge.ts) into the page. It only passes messages on, in both directions. */

import { contextBridge, type IpcRendererEvent, ipcRenderer, webUtils } from 'electron';
import { type Bridge, NOTICES, PUSHES, REQUESTS } from '#shared/bridge.ts';

const requestRow = (name: string) => [name, (...args: unknown[]) => ipcRenderer.invoke(name, ...args)];
const noticeRow = (name: string) => [name, (...args: unknown[]) => ipcRenderer.send(name, ...args)];
const pushRow = (name: string) => [
  name,
  (callback: (payload: unknown) => void) => {
    const listener = (_: IpcRendererEvent, payload: unknown) => callback(payload);
    ipcRenderer.on(name, listener);
    return () => {
      ipcRenderer.off(name, listener);
    };
  },
];

const local: Pick<Bridge, 'pathForFile' | 'platform' | 'isTest'> = {
  pathForFile: (file) => webUtils.getPathForFile(file),
  platform: process.platform,
  isTest: process.env.ZAVEREL_TEST === '1',
};

contextBridge.exposeInMainWorld('zaverel', {
  ...Object.fromEntries([...REQUESTS.map(requestRow), ...NOTICES.map(noticeRow), ...PUSHES.map(pushRow)]),
  ...local,
});
