/** Electron's `ipcMain`: the host's handlers for messages of the page. */

import { EventEmitter } from 'node:events';
import type { PageMessage } from '../wire.ts';

type Handler = (event: object, ...args: unknown[]) => unknown;

const handlers = new Map<string, Handler>();

export const ipcMain = Object.assign(new EventEmitter(), {
  handle(channel: string, handler: Handler): void {
    if (handlers.has(channel)) throw new Error(`"${channel}" has a handler already`);
    handlers.set(channel, handler);
  },
});

/** Passes a message to its handler, and returns the answer if the page waits for one. */
export async function deliver(event: object, { channel, args, asks }: PageMessage): Promise<unknown> {
  if (!asks) return ipcMain.emit(channel, event, ...args);
  const handler = handlers.get(channel);
  if (!handler) throw new Error(`Nothing answers "${channel}"`);
  return handler(event, ...args);
}
