/** The worker that makes LUT tables, as a large one would block the window. `makeLutInWorker.ts` talks to it. */

import type { Grade } from '#shared/color/grade.ts';
import type { LutData } from '#shared/color/lut.ts';
import { parseLutFile } from '#shared/color/lutFiles.ts';
import { Compositor } from '../gl/Compositor.ts';
import { bakeLut } from '../gl/passes/bake.ts';

/** What to make a table from: the bytes and the name of a LUT file, or a grade with the table of its own LUT. */
export type LutOrder =
  { file: ArrayBuffer; name: string } | { grade: Grade; lut: LutData | null; size: number | undefined };

let baker: Compositor | null = null;

export function makeLutTable(order: LutOrder): LutData | null {
  if ('file' in order) return parseLutFile(new TextDecoder().decode(order.file), order.name);
  if (!baker || baker.lost) baker = new Compositor(new OffscreenCanvas(1, 1));
  baker.lutProvider = () => order.lut;
  return bakeLut(baker, order.grade, order.size);
}

/** Answers the messages in order. The answer is null if a file is no LUT, or if WebGL isn't available. */
globalThis.onmessage = ({ data }: MessageEvent<LutOrder>) => {
  let table: LutData | null = null;
  try {
    table = makeLutTable(data);
  } catch (error) {
    console.warn('A LUT could not be made:', error);
  }
  postMessage(table, { transfer: table ? [table.data.buffer] : [] });
};
