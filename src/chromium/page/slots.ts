/** Sends large byte arrays to the host through files. slotWorker.ts writes them, and host/slots.ts reads them. */

import { copyBytes, encodeFrame, type Packed, totalBytes } from '../message.ts';
import type { SlotOrder, SlotReport } from '../slotWorker.ts';
import { SLOT_WORKER_PATH, slotText } from '../wire.ts';

type Slot = { index: number; memory: Uint8Array<ArrayBuffer> };

export type HandOver = {
  /** What still goes through the socket: the whole message when the file can't be written. */
  rest: Promise<string | Uint8Array<ArrayBuffer>>;
  /** Frees the slot, once the host has read it. */
  release(): void;
};

/**
 * `find` asks the host whether it finds the files with these marks. The returned function returns null while no slot is
 * free.
 */
export function openSlots(find: (marks: string[]) => Promise<boolean>): (message: Packed) => HandOver | null {
  const worker = new Worker(SLOT_WORKER_PATH);
  const free: Slot[] = [];
  const reports: ((report: { written: boolean; bytes: Uint8Array<ArrayBuffer> }) => void)[] = [];

  worker.onmessage = async ({ data }: MessageEvent<SlotReport>) => {
    if (!('marks' in data)) reports.shift()?.(data);
    else if (await find(data.marks)) free.push(...data.marks.map((_, index) => ({ index, memory: new Uint8Array() })));
  };

  return ({ text, bytes }) => {
    const slot = free.shift();
    if (!slot) return null;
    const length = totalBytes(bytes);
    if (slot.memory.length < length) slot.memory = new Uint8Array(length);
    copyBytes(bytes, slot.memory);
    const order: SlotOrder = { slot: slot.index, bytes: slot.memory.subarray(0, length) };
    worker.postMessage(order, [order.bytes.buffer]);
    const rest = new Promise<string | Uint8Array<ArrayBuffer>>((resolve) => {
      reports.push((report) => {
        slot.memory = new Uint8Array(report.bytes.buffer);
        resolve(report.written ? slotText(slot.index, length, text) : encodeFrame({ text, bytes: [report.bytes] }));
      });
    });
    return { rest, release: () => free.push(slot) };
  };
}
