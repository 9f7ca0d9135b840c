/** Makes LUT tables in a worker (`lutWorker.ts`), which is started with the first table. */

import type { LutData } from '#shared/color/lut.ts';
import type { LutOrder } from './lutWorker.ts';

let worker: Worker | null = null;
/** The calls that wait for a table. The worker answers them in order. */
const waiting: ((table: LutData | null) => void)[] = [];

/** The bytes of a file are moved to the worker, and can't be used afterwards. */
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
