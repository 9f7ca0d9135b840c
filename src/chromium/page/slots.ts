/** The page's end of the files through which large byte arrays go to the host. */

import { copyBytes, encodeFrame, type Packed, totalBytes } from '../message.ts';
import type { SlotOrder, SlotReport } from '../slotWorker.ts';
import { SLOT_WORKER_PATH, slotText } from '../wire.ts';

type Slot = { index: number; memory: Uint8Array<ArrayBuffer> };

export type HandOver = {
  /** What is left for the socket: all of it when the file can't be written. */
  rest: Promise<string | Uint8Array<ArrayBuffer>>;
  /** Frees the slot, once the host has read it. */
  release(): void;
};

/** `find` asks the host whether it finds the files with these marks. The function given back has null while no slot is free. */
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
