/** Split screens and carousels show and play the same in the viewer as in the film. */

// What reads media needs its folders first.
import '#main/media/testMedia.ts';

import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { probe } from '#main/media/probe.ts';
import { lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { DEFAULT_CAROUSEL } from '#shared/layers/carousel.ts';
import { EMPTY_CELL, newSplit } from '#shared/layers/split.ts';
import { type Asset, type Clip, createProject, newClip, type Project } from '#shared/project.ts';
import { openPage, type TestPage } from '../gl/page.ts';
import { type Host, startHost } from './host.ts';
import type * as Kit from './kit.ts';

const [WIDTH, HEIGHT] = [160, 90];
const SIZE = { width: WIDTH, height: HEIGHT };

let page: TestPage<typeof Kit>;
let host: Host;
let media: Asset[];
beforeAll(async () => {
  host = await startHost();
  page = await openPage('tests/export/kit.ts', '--disable-gpu');
  await page.run(({ connectHost }, url) => connectHost(url ?? ''), host.url);
  // Each frame is a little brighter than the one before.
  const brighter = ['-vf', "geq=lum='40+3*N':cb=128:cr=128", '-pix_fmt', 'yuv420p', '-crf', '10'];
  const video = makeMedia('video.mp4', ...lavfiInput(`color=black:s=${WIDTH}x${HEIGHT}:r=30:d=1`), ...brighter);
  const picture = makeMedia('picture.png', ...lavfiInput('testsrc=s=1600x900:d=1'), '-frames:v', '1');
  // Promise.all keeps the order, so `media` is the video and then the picture, as the test takes
  // them apart.
  media = (await Promise.all([probe(video, 'video'), probe(picture, 'picture')])).map((asset) => asset!);
});
afterAll(async () => {
  await page.close();
  host.close();
});

/**
 * Makes a project with one clip per row, by default on the first track. A row overrides the
 * defaults, which are a text clip of 0.5 s at the start of the film.
 */
function film(...rows: Partial<Clip>[]): Project {
  const project = { ...createProject(), ...SIZE };
  for (const asset of media) project.assets[asset.id] = asset;
  const trackId = project.tracks[0]!.id;
  for (const [i, row] of rows.entries()) {
    const clip = newClip({ id: `clip${i}`, kind: 'text', name: '', trackId, start: 0, duration: 0.5, ...row });
    project.clips[clip.id] = clip;
  }
  return project;
}

test('videos in cells and on cards, which start over, and in a nest', async () => {
  const [video, picture] = media.map(({ id }) => id);
  // Both cells start at 0.7 s, which is frame 21 of the video: so near its end that it has to
  // start over within the clip's 0.5 s.
  const cells = [video!, picture!].map((asset) => ({ ...EMPTY_CELL, asset, from: 0.7 }));
  const split = { ...newSplit('h2'), cells, gap: 0, shadow: 0.5, border: 0.5 };
  const carousel = { ...DEFAULT_CAROUSEL, items: [picture!, video!], reflect: 0.5, glow: 0.5, size: 0.7 };
  const inner = film({ split });
  // Frames 0 to 14 are the split, 15 to 29 the carousel, and 30 to 44 the split again, out of a
  // nested sequence.
  const project = film({ split }, { carousel, start: 0.5 }, { kind: 'video', nest: { seqId: 'inner' }, start: 1 });
  project.sequences = { inner: { ...inner, id: 'inner', name: '' } };

  const outPath = join(mediaFolder, 'cards.mp4');
  const settings = { ...SIZE, outPath, fps: 30, codec: 'h264' as const, bitrate: 20_000 };
  const { result, leaked } = await page.run(({ renderFilm }, input) => renderFilm(...input), [
    project,
    settings,
  ] as const);
  expect([result, leaked]).toEqual([{ ok: true, outPath }, 0]);

  // The luma plane comes first, with a byte per pixel. Byte 160 * 45 + 40 = 7240 is in the middle
  // row, a quarter from the left, so in the cell with the video. A luma of 103 gives (103 - 40) /
  // 3 = frame 21.
  const frameIn = (frame: Buffer) => Math.round((frame[WIDTH * (HEIGHT / 2) + WIDTH / 4]! - 40) / 3);
  // The video starts over 0.05 s before its end.
  const round = Array.from({ length: 15 }, (_, i) => Math.floor(((0.7 + i / 30) % 0.95) * 30 + 0.01));
  // `round` is 21 to 28 and then 0 to 6: at i = 8, (0.7 + 8 / 30) % 0.95 is about 0.017 s, which
  // is frame 0 again.
  expect(host.frames.slice(0, 15).map(frameIn)).toEqual(round);
  // This slice has no end, so it also holds the film to 45 frames.
  expect(host.frames.slice(30).map(frameIn)).toEqual(round);

  // Two frames of each clip, as base64, which `framesUnlikeViewer` decodes in the page.
  const shots = [0, 10, 15, 29, 30, 40].map((n) => ({
    t: n / 30,
    pixels: host.frames[n]!.toString('base64'),
  }));
  const unlike = await page.run(({ framesUnlikeViewer }, input) => framesUnlikeViewer(...input), [
    project,
    shots,
  ] as const);
  expect(unlike).toEqual([]);
});
