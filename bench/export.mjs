/**
 * How long a film takes beside each of its stages alone, and how much memory a long one takes: `node bench/export.mjs`,
 * once the program is built. Ten seconds of 1080p with a video, a grade, a title and music should take no more than 1.3
 * times as long as the slowest stage, and a film of an hour no more memory at its end than before.
 */

import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { loadavg } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { loadExports } from './host.mjs';
import { folder, make, openFilm } from './program.mjs';

const FRAMES = 300;
const ROUNDS = 3;

/** Draws the film and has the host encode it, or only draws it. Returns what the host is asked for. @param {boolean} whole */
function makeFilm(whole) {
  return page.evaluate(
    async ({ whole, outPath }) => {
      const { exportStart, exportFrame, exportFinish } = zaverel;
      /** @type {import('#shared/media.ts').ExportJob[]} */
      const jobs = [];
      zaverel.exportStart = async (job) => {
        jobs.push(job);
        return whole ? exportStart(job) : '';
      };
      if (!whole) {
        zaverel.exportFrame = async () => null;
        zaverel.exportFinish = async () => ({ ok: true, outPath });
      }
      const size = { width: 1920, height: 1080, fps: 30 };
      const result = await __zaverel.runExport(
        __zaverel.get().project,
        { outPath, ...size, codec: 'h264', bitrate: 12_000 },
        () => {},
        { cancelled: false },
      );
      Object.assign(zaverel, { exportStart, exportFrame, exportFinish });
      if (!result.ok) throw new Error(result.error);
      return jobs[0];
    },
    { whole, outPath: film },
  );
}

/** Sends as many frames to the host, which throws them away. */
function handOver() {
  return page.evaluate(
    async ({ frames, bytes }) => {
      const pixels = new Uint8Array(bytes).fill(128);
      for (let frame = 0; frame < frames; frame++) await zaverel.exportFrame('nobody’s', pixels).catch(() => {});
    },
    { frames: FRAMES, bytes: frameBytes },
  );
}

/** Encodes frames from memory, forwards and backwards, as the host does. */
async function encode() {
  const id = await encoder.exportStart({ ...job, outPath: join(folder, 'again.mp4') });
  for (let frame = 0; frame < FRAMES; frame++) {
    const place = frame % (2 * frames.length);
    await encoder.exportFrame(id, frames[place < frames.length ? place : 2 * frames.length - 1 - place]);
  }
  const { ok, error } = await encoder.exportFinish(id);
  if (!ok) throw new Error(error);
}

const film = join(folder, 'film.mp4');
const { page, host, end } = await openFilm();
const job = await makeFilm(true);

const encoder = await loadExports();
const frameBytes = 1920 * 1080 * 1.5;

const decoding = ['-v', 'error', '-i', film, '-t', '2', '-pix_fmt', job?.frames ?? '', '-f', 'rawvideo', '-'];
const pixels = execFileSync('ffmpeg', decoding, { maxBuffer: 2 ** 30 });
const frames = Array.from({ length: pixels.length / frameBytes }, (_, i) =>
  pixels.subarray(i * frameBytes, (i + 1) * frameBytes),
);

const stages = { film: () => makeFilm(true), drawing: () => makeFilm(false), 'hand-over': handOver, encoding: encode };
/** The best time of each, in milliseconds a frame. @type {Record<string, number>} */
const best = {};
for (let round = 0; round < ROUNDS; round++) {
  for (const [name, run] of Object.entries(stages)) {
    const from = performance.now();
    await run();
    best[name] = Math.min(best[name] ?? Number.POSITIVE_INFINITY, (performance.now() - from) / FRAMES);
  }
}
for (const [name, ms] of Object.entries(best)) console.log(`${name}: ${ms.toFixed(1)} ms a frame`);
const [whole = 0, ...alone] = Object.values(best);
console.log(`The film takes ${(whole / Math.max(...alone)).toFixed(2)} times as long as its slowest stage.`);

/** The memory of the program's processes, in megabytes. */
function memory() {
  const listed = execFileSync('ps', ['-A', '-o', 'pid=,ppid=,rss=']).toString();
  const processes = listed.split('\n').map((line) => line.trim().split(/\s+/).map(Number));
  const own = new Set([host.pid]);
  let kilobytes = 0;
  // A process is listed after the one that started it.
  for (const [id = 0, parent, rss = 0] of processes) {
    if (!own.has(id) && !own.has(parent)) continue;
    own.add(id);
    kilobytes += rss;
  }
  return kilobytes / 1024;
}

/** The window writes a sound of this name once it has made the long film. */
const DONE = 'done.wav';

/** Begins a film of an hour with a cut every six seconds. */
function beginLongFilm() {
  return page.evaluate(
    async ([small = '', outPath = '', done = '']) => {
      const [asset = ''] = await __zaverel.importPaths([small]);
      __zaverel.edit((draft) => {
        const kinds = ['video', 'text'].map((kind) => Object.values(draft.clips).find((clip) => clip.kind === kind));
        /** @type {import('../src/shared/project.ts').Project['clips']} */
        const clips = {};
        for (let start = 0; start < 3600; start += 6) {
          for (const clip of kinds) {
            if (!clip) continue;
            const id = `${clip.kind}-${start}`;
            clips[id] = { ...clip, id, start, duration: 6, offset: start % 4 };
            if (clip.kind === 'video') clips[id].assetId = asset;
          }
        }
        draft.clips = clips;
      });
      const settings = {
        outPath,
        width: 320,
        height: 180,
        fps: 1,
        codec: /** @type {const} */ ('h264'),
        bitrate: 1000,
      };
      const exporting = __zaverel.runExport(__zaverel.get().project, settings, () => {}, { cancelled: false });
      // Until then, the window refuses to close.
      exporting.then(() => zaverel.writeSfx(done, new Uint8Array(1)));
    },
    [make('small.mp4', '-f lavfi -i testsrc2=s=320x180:r=30:d=10 -pix_fmt yuv420p'), join(folder, 'long.mp4'), DONE],
  );
}

await beginLongFilm();
// While a debugger watches the page, the browser keeps everything that the page loads.
await page.context().browser()?.close();
const megabytes = [];
while (!existsSync(join(folder, 'data/sfx', DONE))) {
  megabytes.push(memory());
  await pause(500);
}
const quarter = megabytes.length >> 2;
const middle = (/** @type {number[]} */ list) => list.sort((a, b) => a - b)[list.length >> 1] ?? Number.NaN;
const [second, last] = [middle(megabytes.slice(quarter, 2 * quarter)), middle(megabytes.slice(-quarter))];
console.log(
  `A film of an hour takes ${second.toFixed(0)} MB in its second quarter, ${last.toFixed(0)} MB in its last.`,
);
console.log(`The machine’s load is ${loadavg()[0]?.toFixed(1)}.`);
await end();
process.exit();
