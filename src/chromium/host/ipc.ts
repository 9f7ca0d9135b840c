/** What the page asks and tells the host. */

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

/** Gives a message to the host's code; the answer is for a page that asked. */
export async function deliver(event: object, { channel, args, asks }: PageMessage): Promise<unknown> {
  if (!asks) return ipcMain.emit(channel, event, ...args);
  const handler = handlers.get(channel);
  if (!handler) throw new Error(`Nothing answers "${channel}"`);
  return handler(event, ...args);
}
