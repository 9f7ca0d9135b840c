/**
 * How an import of many files uses the machine: `node bench/import.mjs`, once the program is built. Fifty at once should
 * keep the cores busy, take far less time than one after another, and leave the window free.
 */

import { copyFileSync } from 'node:fs';
import { cpus } from 'node:os';
import { join } from 'node:path';
import { folder, make, openProgram } from './program.mjs';

const FILES = 50;
const ALONE = 5;

const video = make('0.mp4', '-f lavfi -i testsrc2=s=1280x720:r=30:d=10 -f lavfi -i sine=d=10 -pix_fmt yuv420p');
const files = Array.from({ length: FILES + ALONE }, (_, n) => {
  const path = join(folder, `film ${n}.mp4`);
  copyFileSync(video, path);
  return path;
});

/** Imports files until all have their pictures and waveforms. Runs in the window. @param {string[]} paths */
async function importAll(paths) {
  let longest = 0;
  let last = performance.now();
  const pulse = setInterval(() => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
  }, 4);
  const from = performance.now();
  const ids = await __zaverel.importPaths(paths);
  const isWhole = () =>
    ids.every((id) => __zaverel.get().project.assets[id]?.thumb && __zaverel.get().project.assets[id]?.peaks);
  while (!isWhole()) await new Promise((resolve) => setTimeout(resolve, 20));
  clearInterval(pulse);
  return { ms: performance.now() - from, longest };
}

/** Milliseconds that all cores have worked, and that they could have. */
function coreTimes() {
  const times = cpus().map((core) => core.times);
  const all = times.flatMap((core) => Object.values(core)).reduce((sum, ms) => sum + ms, 0);
  return { all, busy: all - times.reduce((sum, core) => sum + core.idle, 0) };
}

const { page, end } = await openProgram();
let alone = 0;
for (const path of files.slice(FILES)) alone += (await page.evaluate(importAll, [path])).ms / ALONE;
const before = coreTimes();
const { ms, longest } = await page.evaluate(importAll, files.slice(0, FILES));
const after = coreTimes();
await end();

const busy = (after.busy - before.busy) / (after.all - before.all);
console.log(
  `${FILES} files take ${(ms / 1000).toFixed(1)} s, ${((FILES * alone) / ms).toFixed(1)} times faster than one by one.`,
);
console.log(
  `The cores are busy ${(busy * 100).toFixed(0)} % of that time; the window's longest pause is ${longest.toFixed(0)} ms.`,
);
