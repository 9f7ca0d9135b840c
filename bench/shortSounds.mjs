/**
 * The encoder's memory for a film with thousands of short sounds: `node bench/shortSounds.mjs`. With 2,500 pieces of one
 * file it should take no more than twice as much as with 25.
 */

import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { loadExports } from './host.mjs';
import { folder, make } from './program.mjs';

const LENGTH = 0.1;
const SIZE = { width: 64, height: 36 };

const talk = make('talk.m4a', '-f lavfi -i anoisesrc=d=600:c=pink:a=0.3');
/** Where in the file the pieces lie. @type {Record<string, (i: number) => number>} */
const orders = { 'cut out of a talk': (i) => 0.23 * i, 'from all over it': (i) => (47.3 * i) % 599 };
const encoder = await loadExports();

/** What this process's encoder takes now, in megabytes. */
function memory() {
  const listed = execFileSync('ps', ['-A', '-o', 'ppid=,rss=,comm=']).toString().split('\n');
  const encoder = listed
    .map((line) => line.trim().split(/\s+/))
    .find(([parent, , name]) => {
      return Number(parent) === process.pid && name?.endsWith('ffmpeg');
    });
  return Number(encoder?.[1] ?? 0) / 1024;
}

/** The most that an export takes. @param {import('#shared/media.ts').AudioEntry[]} audio */
async function memoryFor(audio) {
  let most = 0;
  const watch = setInterval(() => {
    most = Math.max(most, memory());
  }, 10);
  const frames = Math.ceil(audio.length * LENGTH);
  const film = { outPath: join(folder, 'film.mp4'), ...SIZE, fps: 1, duration: frames, codec: 'h264', bitrate: 500 };
  const id = await encoder.exportStart({ ...film, audio, loudness: null, sources: [] });
  for (let frame = 0; frame < frames; frame++) {
    await encoder.exportFrame(id, new Uint8Array(SIZE.width * SIZE.height * 4));
  }
  const { ok, error } = await encoder.exportFinish(id);
  clearInterval(watch);
  if (!ok) throw new Error(error);
  return most;
}

for (const [name, offsetOf] of Object.entries(orders)) {
  const pieces = Array.from({ length: 2500 }, (_, i) => {
    const place = { start: i * LENGTH, duration: LENGTH, offset: offsetOf(i) };
    return { path: talk, ...place, speed: 1, volume: 1, fadeIn: 0, fadeOut: 0 };
  });
  const few = await memoryFor(pieces.slice(0, 25));
  const all = await memoryFor(pieces);
  console.log(
    `Pieces ${name} take ${all.toFixed(0)} MB, ${(all / few).toFixed(2)} times as much as a hundredth of them.`,
  );
}
process.exit();
