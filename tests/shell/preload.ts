import { contextBridge, ipcRenderer, webUtils } from 'electron';

/** What the test page has of its host. */
export const host = {
  ask: (channel: string, ...args: unknown[]): Promise<unknown> => ipcRenderer.invoke(channel, ...args),
  tell: (channel: string, ...args: unknown[]) => ipcRenderer.send(channel, ...args),
  hear: (channel: string, listener: (...args: unknown[]) => void) =>
    ipcRenderer.on(channel, (_, ...args) => listener(...args)),
  pathOf: (file: File) => webUtils.getPathForFile(file),
  isTest: process.env.ZAVEREL_TEST === '1',
};

contextBridge.exposeInMainWorld('host', host);
