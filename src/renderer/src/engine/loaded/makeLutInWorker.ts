/** Has LUT tables made in a worker, which is started with the first one. */

import type { LutData } from '#shared/color/lut.ts';
import type { LutOrder } from './lutWorker.ts';

let worker: Worker | null = null;
/** Those who wait for a table, in the order in which they come. */
const waiting: ((table: LutData | null) => void)[] = [];

/** Takes the bytes of a file away. */
export function makeLutInWorker(order: LutOrder): Promise<LutData | null> {
  worker ??= startWorker();
  worker.postMessage(order, 'file' in order ? [order.file] : []);
  return new Promise((resolve) => waiting.push(resolve));
}

function startWorker(): Worker {
  const started = new Worker(new URL('./lutWorker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data }: MessageEvent<LutData | null>) => waiting.shift()?.(data);
  started.onerror = () => {
    worker = null;
    for (const answer of waiting.splice(0)) answer(null);
  };
  return started;
}
