/** The host's side of the connection to one loaded page; page/socket.ts is the other. */

import { once } from 'node:events';
import type { FileHandle } from 'node:fs/promises';
import type { WebSocket } from 'ws';
import { decodeFrame, encodeFrame, pack, unpack } from '../message.ts';
import { type HostMessage, type PageMessage, readSlotText, SHELL_CHANNELS } from '../wire.ts';
import { createMessageQueue, type MessageQueue } from './messageQueue.ts';
import { findSlots, readSlot } from './slots.ts';

export class PageLink {
  #socket: WebSocket | null = null;
  #early: HostMessage[] = [];
  #slots: FileHandle[] = [];
  #messages: MessageQueue<PageMessage>;

  constructor(deliver: (message: PageMessage) => void) {
    this.#messages = createMessageQueue(deliver);
  }

  connect(socket: WebSocket): void {
    this.#socket = socket;
    for (const message of this.#early.splice(0)) this.send(message);
    socket.onmessage = ({ data }) => {
      if (typeof data === 'string') this.#read(data);
      else if (Buffer.isBuffer(data)) {
        const { text, bytes } = decodeFrame(data);
        this.receive(text, bytes);
      }
    };
    socket.onclose = () => this.#end();
  }

  /** Receives a message from the socket, a slot or the debugging pipe. */
  receive(text: string, bytes?: Uint8Array): void {
    const message = unpack<PageMessage>(text, bytes);
    this.#messages.arrive(message.number, message);
  }

  send(message: HostMessage): void {
    if (!this.#socket) {
      this.#early.push(message);
      return;
    }
    const packed = pack(message);
    this.#socket.send(packed.bytes.length > 0 ? encodeFrame(packed) : packed.text);
  }

  /** Opens the files through which the page sends large byte arrays. */
  async openSlots(profile: string, marks: string[]): Promise<boolean> {
    this.#slots = await findSlots(profile, marks);
    return this.#slots.length === marks.length;
  }

  /** Call this when the page has closed. Resolves when its last message was received. */
  async finish(): Promise<void> {
    if (this.#socket && this.#socket.readyState !== this.#socket.CLOSED) await once(this.#socket, 'close');
    else this.#end();
  }

  #end(): void {
    this.#messages.end();
    for (const file of this.#slots.splice(0)) file.close();
  }

  async #read(data: string): Promise<void> {
    const inSlot = readSlotText(data);
    if (!inSlot) return this.receive(data);
    const { slot, length, text } = inSlot;
    try {
      this.receive(text, await readSlot(this.#slots[slot]!, length));
    } catch (error) {
      // Nothing answers this channel, so the sender gets an error, and later messages don't wait for this one.
      console.error('A large message was lost:', error);
      const message = unpack<PageMessage>(text);
      this.#messages.arrive(message.number, { ...message, channel: SHELL_CHANNELS.lost });
    }
  }
}
