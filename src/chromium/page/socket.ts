/** The page's side of the connection to the host; host/pageLink.ts is the other. */

import { decodeFrame, encodeFrame, frameToBase64, type Packed, pack, totalBytes, unpack } from '../message.ts';
import { type HostMessage, type PageMessage, type PageStart, SHELL_CHANNELS, SOCKET_PATH } from '../wire.ts';
import { type HandOver, openSlots } from './slots.ts';

declare global {
  /** The host passes this to the preload script. */
  const shellStart: PageStart;
  /** Sends a text to the host through the browser's debugging pipe. */
  var shellLastWords: ((text: string) => void) | undefined;
}

/** From this many bytes on, a file is faster than the socket. */
const LARGE = 1 << 18;

/** The event is empty. It is there because Electron passes one. */
type Listener = (event: object, ...args: unknown[]) => void;

const socket = new WebSocket(`${SOCKET_PATH}?${shellStart.page}`);
const early: (string | Uint8Array<ArrayBuffer>)[] = [];
const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
const listeners = new Map<string, Set<Listener>>();
let handOver: (message: Packed) => HandOver | null = () => null;
let count = 0;
let leaving = false;

socket.binaryType = 'arraybuffer';
socket.onopen = () => {
  for (const data of early.splice(0)) socket.send(data);
};
socket.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) => {
  const { text, bytes } = typeof data === 'string' ? { text: data } : decodeFrame(new Uint8Array(data));
  receive(unpack<HostMessage>(text, bytes));
};

/** The page has surely been painted so many milliseconds after it was loaded. */
const PAINTED = 1000;

// The browser takes a while to open the slot files, so this is done before the first one is needed.
addEventListener('load', () =>
  setTimeout(() => {
    handOver = openSlots(async (marks) => (await askHost(SHELL_CHANNELS.slots, marks)) === true);
  }, PAINTED),
);

// Messages that a closing page sends through the socket are lost, but the debugging pipe still works.
for (const event of ['beforeunload', 'pagehide']) {
  addEventListener(
    event,
    () => {
      leaving = true;
      setTimeout(() => {
        leaving = false;
      });
    },
    true,
  );
}

/** Sends a request, and returns the host's answer or rejects with its error. */
export async function askHost(channel: string, ...args: unknown[]): Promise<unknown> {
  const number = count;
  const message = packNext(channel, args, true);
  const handed = totalBytes(message.bytes) >= LARGE && !leaving ? handOver(message) : null;
  if (handed) handed.rest.then(transmit);
  else say(message);
  try {
    return await new Promise((resolve, reject) => waiting.set(number, { resolve, reject }));
  } finally {
    handed?.release();
  }
}

export function tellHost(channel: string, ...args: unknown[]): void {
  say(packNext(channel, args, false));
}

export function listenToHost(channel: string, listener: Listener): void {
  const heard = listeners.get(channel) ?? new Set();
  listeners.set(channel, heard.add(listener));
}

export function stopListening(channel: string, listener: Listener): void {
  listeners.get(channel)?.delete(listener);
}

function packNext(channel: string, args: unknown[], asks: boolean): Packed {
  const message: PageMessage = { number: count, channel, args, asks };
  const packed = pack(message);
  count++;
  return packed;
}

function say(message: Packed): void {
  if (leaving && shellLastWords) shellLastWords(`${shellStart.page}:${frameToBase64(encodeFrame(message))}`);
  else transmit(message.bytes.length > 0 ? encodeFrame(message) : message.text);
}

function transmit(data: string | Uint8Array<ArrayBuffer>): void {
  if (socket.readyState === WebSocket.CONNECTING) early.push(data);
  else socket.send(data);
}

function receive(message: HostMessage): void {
  if ('channel' in message) {
    for (const listener of [...(listeners.get(message.channel) ?? [])]) listener({}, ...message.args);
    return;
  }
  const answer = waiting.get(message.answers);
  waiting.delete(message.answers);
  if ('error' in message) answer?.reject(new Error(message.error));
  else answer?.resolve(message.value);
}
