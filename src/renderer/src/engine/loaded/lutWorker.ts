/** The worker that makes LUT tables, since a large one takes longer than the window may. */

import type { Grade } from '#shared/color/grade.ts';
import type { LutData } from '#shared/color/lut.ts';
import { parseLutFile } from '#shared/color/lutFiles.ts';
import { Compositor } from '../gl/Compositor.ts';
import { bakeLut } from '../gl/passes/bake.ts';

/** A file's bytes and name, or a grade with the table of its LUT. */
export type LutOrder =
  { file: ArrayBuffer; name: string } | { grade: Grade; lut: LutData | null; size: number | undefined };

let baker: Compositor | null = null;

export function makeLutTable(order: LutOrder): LutData | null {
  if ('file' in order) return parseLutFile(new TextDecoder().decode(order.file), order.name);
  if (!baker || baker.lost) baker = new Compositor(new OffscreenCanvas(1, 1));
  baker.lutProvider = () => order.lut;
  return bakeLut(baker, order.grade, order.size);
}

/** Orders are answered in turn; null for a file that is no LUT, and where there is nothing to bake with. */
globalThis.onmessage = ({ data }: MessageEvent<LutOrder>) => {
  let table: LutData | null = null;
  try {
    table = makeLutTable(data);
  } catch (error) {
    console.warn('A LUT could not be made:', error);
  }
  postMessage(table, { transfer: table ? [table.data.buffer] : [] });
};
