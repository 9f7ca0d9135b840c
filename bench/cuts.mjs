/**
 * How long a film takes beside ffmpeg with a filter graph for the same edit: `node bench/cuts.mjs`, once the program is
 * built. Three cuts, a title and music at 720p should take no more than 1.3 times as long, without a GPU too.
 */

import { loadavg } from 'node:os';
import { join } from 'node:path';
import { folder, make, openProgram } from './program.mjs';

const ROUNDS = 5;
/** The seconds of the footage that follow one another. */
const PARTS = [
  { from: 12, to: 16 },
  { from: 2, to: 6 },
  { from: 7, to: 11 },
];
const LENGTH = 12;
/** kbit/s. */
const BITRATE = 5000;

// With the noise of a camera: a clean drawing takes next to nothing to encode.
const video = make('video.mp4', '-f lavfi -i testsrc2=s=1280x720:r=30:d=20,noise=alls=8:allf=t -pix_fmt yuv420p');
const music = make('music.wav', `-f lavfi -i anoisesrc=d=${LENGTH}:c=pink:a=0.3`);
const title = make('title.png', '-f lavfi -i color=white@0.8:s=400x100,format=rgba -frames:v 1');

const { page, end } = await openProgram();
await page.evaluate(
  async ({ video, music, parts, length }) => {
    const [footage = '', sound = ''] = await __zaverel.importPaths([video, music]);
    let time = 0;
    for (const part of parts) {
      __zaverel.addAssetClip(footage, { part, time });
      time += part.to - part.from;
    }
    __zaverel.addAssetClip(sound, { time: 0 });
    __zaverel.seek(0);
    const text = __zaverel.addTextClip('Title');
    __zaverel.updateClip(text, { duration: length });
  },
  { video, music, parts: PARTS, length: LENGTH },
);

const makeFilm = () =>
  page.evaluate(
    async ({ outPath, bitrate }) => {
      const settings = { outPath, width: 1280, height: 720, fps: 30, codec: /** @type {const} */ ('h264'), bitrate };
      const { project } = __zaverel.get();
      const result = await __zaverel.runExport(project, settings, () => {}, { cancelled: false });
      if (!result.ok) throw new Error(result.error);
    },
    { outPath: join(folder, 'film.mp4'), bitrate: BITRATE },
  );

const footage = PARTS.map(({ from, to }) => `-ss ${from} -t ${to - from} -i ${video}`).join(' ');
const graph = '[0:v][1:v][2:v]concat=n=3[cut];[cut][3:v]overlay=440:310,format=yuv420p[film]';
const rates = `-b:v ${BITRATE}k -maxrate ${1.5 * BITRATE}k -bufsize ${2 * BITRATE}k`;
const encoders = `-c:v libx264 -profile:v high -preset veryfast ${rates} -c:a aac -b:a 256k`;
const makeGraph = () =>
  make('graph.mp4', `${footage} -i ${title} -i ${music} -filter_complex ${graph} -map [film] -map 4:a ${encoders}`);

/** The best time of each, in seconds: whatever else runs can only add to it. */
const best = { film: Number.POSITIVE_INFINITY, graph: Number.POSITIVE_INFINITY };
for (let round = 0; round < ROUNDS; round++) {
  for (const [name, run] of /** @type {const} */ ([
    ['film', makeFilm],
    ['graph', makeGraph],
  ])) {
    const began = performance.now();
    await run();
    best[name] = Math.min(best[name], (performance.now() - began) / 1000);
  }
}
console.log(`The film takes ${best.film.toFixed(1)} s, ffmpeg’s own graph ${best.graph.toFixed(1)} s.`);
console.log(`That is ${(best.film / best.graph).toFixed(2)} times as long.`);
console.log(`The machine’s load is ${loadavg()[0]?.toFixed(1)}.`);
await end();
process.exit();
