/**
 * What it takes to find the zoom that hides the edges of an hour-long clip, beside reading its track: `node
 * bench/lock.mjs`. The first time it may take as long as reading; each trim after that, a hundredth.
 */

import { fileURLToPath } from 'node:url';
import { createServer } from 'vite';

const LOCK = fileURLToPath(new URL('../src/shared/tracking/lock.ts', import.meta.url));
const SECONDS = 3600;
const FRAME = { width: 1920, height: 1080 };

const server = await createServer({ logLevel: 'error', server: { middlewareMode: true }, appType: 'custom' });
try {
  const { fillScale, steadyFill } = await server.ssrLoadModule(LOCK);
  // The subject is lost for most of the hour.
  const samples = Array.from({ length: SECONDS * 30 }, (_, i) => [
    i / 30,
    Math.sin(i),
    0.5,
    0.1,
    0.2,
    Number(i < 9000),
  ]);
  const text = JSON.stringify({ start: 0, end: SECONDS, samples });
  /** @param {() => unknown} work */
  const time = (work) => {
    const began = performance.now();
    const result = work();
    return { result, took: performance.now() - began };
  };

  const { result: track, took: reading } = time(() => JSON.parse(text));
  const rows = Object.entries({ lock: fillScale, stabilise: steadyFill }).map(([name, fill]) => {
    /** @param {number} end */
    const to = (end) => time(() => fill(track, 0, end, 0.6, FRAME, FRAME)).took / reading;
    return { name, first: to(SECONDS).toFixed(2), trimmed: to(SECONDS - 0.5).toFixed(4) };
  });
  console.table(rows);
} finally {
  await server.close();
}
