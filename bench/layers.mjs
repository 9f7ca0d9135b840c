/**
 * What it costs to play a video that is cut out and masked while a title follows somebody in it: `node bench/layers.mjs`,
 * once the program is built. Outside the shaders the window should be at most 1.5 times as busy with each picture as
 * with the same film without all that.
 */

import { writeFileSync } from 'node:fs';
import { loadavg } from 'node:os';
import { join } from 'node:path';
import { folder, make, openFilm } from './program.mjs';

const SECONDS = 10;
const ROUNDS = 3;

const TRACK = 'box@0.500,0.500,0.200,0.300,0.00';
const track = join(folder, 'track.json');
const samples = Array.from({ length: SECONDS * 30 }, (_, i) => [i / 30, 0.5 + 0.1 * Math.sin(i / 9), 0.5, 0.2, 0.3, 1]);
writeFileSync(track, JSON.stringify({ start: 0, end: SECONDS, samples }));

const matte = make(
  'matte.mp4',
  `-f lavfi -i color=black:s=960x540:r=30:d=${SECONDS},drawbox=300:100:360:440:white:fill -pix_fmt yuv420p -g 15 -bf 0`,
);

/** Puts the plain film and the other one aside. Runs in the window. @param {{ matte: string, track: string, name: string, end: number }} given */
async function prepare({ matte, track, name, end }) {
  const { get, edit, updateClip, addMask, preview } = __zaverel;
  const plain = get().project;
  const [video, title] = ['video', 'text'].map((kind) => Object.values(plain.clips).find((clip) => clip.kind === kind));
  if (!video?.assetId || !title) throw new Error('The film isn’t there');
  const { id, assetId } = video;
  edit(({ assets }) => {
    const asset = assets[assetId];
    if (!asset) return;
    asset.mattes = { person2: { path: matte, width: 960, height: 540, start: 0, end } };
    asset.tracks = { [name]: { path: track, start: 0, end } };
  });
  updateClip(id, { cutout: { kind: 'person', shrink: 0, feather: 0.2 } });
  updateClip(title.id, { follow: { clipId: id, track: name, size: true, ref: 0.3, pending: false } });
  addMask(id, 'ellipse');
  Object.assign(globalThis, { films: { plain, dressed: get().project } });

  const canvas = document.createElement('canvas');
  preview.detach();
  preview.attach(canvas);
  preview.setViewport(1920, 1080);
  const gl = canvas.getContext('webgl2');
  if (!gl) throw new Error('There is no WebGL');
  gl.drawArrays = () => {};
  const { texImage2D } = gl;
  Object.assign(globalThis, { pictures: 0 });
  gl.texImage2D = (/** @type {unknown[]} */ ...args) => {
    // The video's pictures are the only ones of this width.
    if (args.includes(1920)) Object.assign(globalThis, { pictures: Reflect.get(globalThis, 'pictures') + 1 });
    Reflect.apply(texImage2D, gl, args);
  };
}

const { page, end } = await openFilm();
await page.evaluate(prepare, { matte, track, name: TRACK, end: SECONDS });
const tools = await page.context().newCDPSession(page);
await tools.send('Performance.enable');

/** Seconds that the window has been busy, and the pictures it has shown. */
async function soFar() {
  const { metrics } = await tools.send('Performance.getMetrics');
  const busy = metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0;
  return { busy, pictures: await page.evaluate(() => Number(Reflect.get(globalThis, 'pictures'))) };
}

const cost = { plain: 0, dressed: 0 };
for (let round = 0; round <= ROUNDS; round++) {
  for (const way of /** @type {const} */ (['plain', 'dressed'])) {
    await page.evaluate((way) => {
      const { set, seek } = __zaverel;
      set({ project: Reflect.get(Reflect.get(globalThis, 'films'), way), playing: false });
      seek(0);
    }, way);
    await page.waitForTimeout(1000);
    await page.evaluate(() => __zaverel.set({ playing: true }));
    await page.waitForTimeout(500);
    const before = await soFar();
    await page.waitForTimeout(4000);
    const after = await soFar();
    // The first round opens the files.
    if (round > 0) cost[way] += ((after.busy - before.busy) / (after.pictures - before.pictures)) * 1000;
  }
}
const { plain, dressed } = cost;
console.log(`Cut out, masked and followed, a picture costs ${(dressed / plain).toFixed(2)} times as much.`);
console.log(`That is ${(dressed / ROUNDS).toFixed(1)} ms instead of ${(plain / ROUNDS).toFixed(1)}.`);
console.log(`The machine’s load is ${loadavg()[0]?.toFixed(1)}.`);
await end();
process.exit();
