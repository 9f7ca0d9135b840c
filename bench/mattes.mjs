/**
 * What it takes to cut a person out of a film, beside what can't be spared: `node bench/mattes.mjs`, once the program is
 * built. The matte should be there in at most twice the time that reading the film, finding the person in each frame and
 * writing a grey film take by themselves.
 */

import { execFileSync } from 'node:child_process';
import { availableParallelism, loadavg } from 'node:os';
import { fileURLToPath } from 'node:url';
import { Worker } from 'node:worker_threads';
import { folder, make } from './program.mjs';

/** @param {string} path */
const at = (path) => fileURLToPath(new URL(`../${path}`, import.meta.url));

/** Of the matte, which is smaller than the film. */
const SIZE = { width: 960, height: 540 };
const SECONDS = 10;
const ROUNDS = 3;

/** Whether a pixel lies in an oval, for ffmpeg. @param {number} x @param {number} y @param {number} w @param {number} h */
const oval = (x, y, w, h) => `lte(hypot((X-${x})/${w},(Y-${y})/${h}),1)`;

/** A drawn person: shoulders, hair, a neck and a face with eyes and a mouth, the topmost first. */
const PERSON = /** @type {const} */ ([
  [oval(586, 326, 32, 17), 70, 45, 35],
  [oval(694, 326, 32, 17), 70, 45, 35],
  [oval(640, 462, 46, 14), 188, 88, 88],
  [oval(640, 362, 140, 184), 224, 176, 148],
  [oval(640, 530, 68, 105), 196, 146, 118],
  [oval(640, 320, 184, 226), 58, 40, 30],
  [oval(640, 700, 262, 197), 60, 80, 120],
]);
/** @param {1 | 2 | 3} color */
const painted = (color) => PERSON.reduceRight((under, spot) => `if(${spot[0]},${spot[color]},${under})`, '150');
const person = make(
  'person.png',
  `-f lavfi -i color=s=1280x720,format=gbrp,geq=r='${painted(1)}':g='${painted(2)}':b='${painted(3)}' -frames:v 1`,
);
const film = make('person.mp4', `-loop 1 -framerate 30 -t ${SECONDS} -i ${person} -pix_fmt yuv420p`);

/** Seconds. @param {() => unknown} work */
async function time(work) {
  const began = performance.now();
  await work();
  return (performance.now() - began) / 1000;
}

const matte = () => {
  const output = ['--output', `${folder}/matte.mp4`, '--mode', 'person'];
  execFileSync(process.execPath, [at('resources/bin/zaverel-vision'), 'video', '--input', film, ...output]);
};

const pixels = `-vf scale=${SIZE.width}:${SIZE.height}:flags=area,format=rgb24 -f rawvideo`.split(' ');
const read = () =>
  execFileSync('ffmpeg', ['-v', 'error', '-i', film, ...pixels, '-'], { maxBuffer: Number.POSITIVE_INFINITY });
const write = () => make('grey.mp4', `-i ${film} -vf scale=${SIZE.width}:${SIZE.height},format=gray,format=yuv420p`);

/** Finds the person in every frame, by as many threads as the program has. @param {Buffer} frames */
async function find(frames) {
  const length = SIZE.width * SIZE.height * 3;
  const count = frames.length / length;
  const threads = Array.from({ length: Math.ceil(availableParallelism() / 2) }, () => {
    return new Worker(at('dist/vision/thread.js'), { workerData: { name: 'people', settings: SIZE } });
  });
  let next = 0;
  await Promise.all(
    threads.map(async (thread) => {
      while (next < count) {
        const from = next++ * length;
        // A part of a buffer would be sent with the whole of it.
        thread.postMessage({ question: new Uint8Array(frames.subarray(from, from + length)) });
        await new Promise((resolve) => thread.once('message', resolve));
      }
      await thread.terminate();
    }),
  );
}

let [whole, apart] = [0, 0];
for (let round = 0; round < ROUNDS; round++) {
  whole += await time(matte);
  const frames = read();
  apart += (await time(read)) + (await time(() => find(frames))) + (await time(write));
}
console.log(`The matte takes ${(whole / apart).toFixed(2)} times as long as reading, finding and writing apart.`);
console.log(`That is ${(whole / ROUNDS / SECONDS).toFixed(2)} s for a second of film.`);
console.log(`The machine’s load is ${loadavg()[0]?.toFixed(1)}.`);
process.exit();
