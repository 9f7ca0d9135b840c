/** A cut-out picture and its matte are always those of one frame, in the viewer as in the film. */

// What reads media needs its folders first.
import '#main/media/testMedia.ts';

import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { probe } from '#main/media/probe.ts';
import { lavfiInput, makeMedia, mediaFolder, turnedVideo } from '#main/media/testMedia.ts';
import type { MatteFile } from '#shared/media.ts';
import { type Asset, type Clip, createProject, newClip, type Project } from '#shared/project.ts';
import { newMatte, PERSON_MATTE } from '#shared/tracking/mattes.ts';
import { openPage, type TestPage } from '../gl/page.ts';
import { type Host, startHost } from './host.ts';
import type * as Kit from './kit.ts';

/** Each frame is a little brighter than the one before, and its matte keeps as many steps from the left. */
const [WIDTH, HEIGHT, STEP] = [256, 32, 4];
const SIZE = { width: WIDTH, height: HEIGHT };

let page: TestPage<typeof Kit>;
let host: Host;
beforeAll(async () => {
  host = await startHost();
  page = await openPage('tests/export/kit.ts', '--disable-gpu');
  await page.run(({ connectHost }, url) => connectHost(url ?? ''), host.url);
});
afterAll(async () => {
  await page.close();
  host.close();
});

/**
 * `from`, `to` and `late` are in seconds. `late` moves only the picture's timestamps, not those of
 * the matte, and a `turned` film takes no notice of it.
 */
type Footage = { fps?: number; filter?: string; from?: number; to?: number; turned?: boolean; late?: number };

/** A video of one second, and a matte of the part between `from` and `to`. */
async function footage(
  name: string,
  { fps = 30, filter = 'null', from = 0, to = 1, turned = false, late = 0 }: Footage = {},
): Promise<Asset> {
  // The brightness is painted before `filter` and `more` drop or cut anything, so N is still the
  // number of the source frame. Passthrough keeps the gaps that dropped frames leave, instead of
  // filling them with copies.
  const film = (luma: string, ...more: string[]) => [
    ...lavfiInput(`color=black:s=${WIDTH}x${HEIGHT}:r=${fps}:d=1`),
    ...['-vf', [`geq=lum='${luma}':cb=128:cr=128`, filter, ...more].join()],
    ...['-pix_fmt', 'yuv420p', '-crf', '10', '-bf', '0', '-fps_mode', 'passthrough', '-video_track_timescale', '90000'],
  ];
  const picture = film('40+3*N', ...(turned ? ['transpose=cclock'] : []));
  const path = turned
    ? turnedVideo(`${name}.mp4`, ...picture)
    : makeMedia(`${name}.mp4`, ...picture, '-output_ts_offset', `${late}`);
  // The cut matte counts its time from zero again; `start` and `end` of its entry say which part
  // of the film it belongs to. Cut from 0.5 at 30 frames a second, its first picture is that of
  // frame 15, with 64 white columns.
  const part = `trim=${from}:${to},setpts=PTS-STARTPTS`;
  const matte = makeMedia(`${name}-matte.mp4`, ...film(`if(lt(X,${STEP}*(N+1)),235,16)`, part));
  const file: MatteFile = { path: matte, start: from, end: to, ...SIZE };
  return { ...(await probe(path, name))!, mattes: { [PERSON_MATTE]: file } };
}

type Row = Partial<Clip> & Pick<Clip, 'start' | 'duration'>;

function film(assets: Asset[], rows: Row[]): Project {
  const project = { ...createProject(), ...SIZE };
  for (const asset of assets) project.assets[asset.id] = asset;
  const trackId = project.tracks[0]!.id;
  for (const [i, row] of rows.entries()) {
    // The row comes last, so that it can replace any of the defaults before it.
    const clip = newClip({ id: `clip${i}`, kind: 'video', name: '', trackId, cutout: newMatte('person'), ...row });
    project.clips[clip.id] = clip;
  }
  return project;
}

/** Reads from a row of pixels which frame's picture is shown, and which frame's matte. */
function framesIn(row: number[]): [picture: number, matte: number] {
  // Pixel 1 is within the four columns that even frame 0 keeps, so it shows the picture whatever
  // the matte. Frame 10 has luma 70, read as about 63: that gives (54 − 24) / 3 = 10, and 44 kept
  // pixels give 44 / 4 − 1 = 10.
  const bright = row[1]!;
  const kept = row.filter((value) => value > bright / 2).length;
  return [Math.round(((bright * 219) / 255 - 24) / 3), Math.round(kept / STEP) - 1];
}

/** Its brightness, from 0 to 255. */
function middleRow(frame: Buffer): number[] {
  // Half of all pixels are 16 rows, so this is the start of the row just below the middle. Luma
  // from 16 to 235 is stretched to the full range.
  return Array.from({ length: WIDTH }, (_, x) => ((frame[(WIDTH * HEIGHT) / 2 + x]! - 16) * 255) / 219);
}

test('in the film and in the viewer', async () => {
  const assets = await Promise.all([
    footage('steady'),
    footage('fast', { fps: 60 }),
    footage('uneven', { filter: "select='eq(n,0)+mod(n,5)*mod(n,7)'" }),
    footage('turned', { turned: true }),
    footage('late', { late: 0.7 }),
    footage('part', { from: 0.5, to: 0.8 }),
  ]);
  const rows = assets.map(({ id: assetId }, i) => ({ assetId, start: i, duration: 1 }));
  // The matte of the last film covers only 0.5 to 0.8 s, so its clip shows just that part: 9
  // frames, from 15 to 23.
  const project = film(assets, [...rows.slice(0, -1), { ...rows.at(-1)!, offset: 0.5, duration: 0.3 }]);
  const outPath = join(mediaFolder, 'mattes.mp4');
  const settings = { ...SIZE, outPath, fps: 30, codec: 'h264' as const, bitrate: 20_000 };
  const { result, leaked } = await page.run(({ renderFilm }, input) => renderFilm(...input), [
    project,
    settings,
  ] as const);
  expect([result, leaked]).toEqual([{ ok: true, outPath }, 0]);

  const run = (length: number, numberOf: (i: number) => number) => Array.from({ length }, (_, i) => numberOf(i));
  // A dropped frame leaves the one before it standing: 15 is a multiple of 5 and 14 of 7, so both
  // show 13.
  const kept = (n: number): number => (n === 0 || (n % 5 > 0 && n % 7 > 0) ? n : kept(n - 1));
  const expected = [
    ...run(30, (i) => i),
    ...run(30, (i) => 2 * i),
    ...run(30, kept),
    ...run(60, (i) => i % 30),
    ...run(9, (i) => 15 + i),
  ];
  expect(host.frames.map((frame) => framesIn(middleRow(frame)))).toEqual(expected.map((n) => [n, n]));

  // One frame of each clip, and for the last clip its first and its final one.
  const shots = [0, 45, 75, 100, 130, 150, 158].map((n) => ({
    t: n / 30,
    pixels: host.frames[n]!.toString('base64'),
  }));
  const unlike = await page.run(({ framesUnlikeViewer }, input) => framesUnlikeViewer(...input), [
    project,
    shots,
  ] as const);
  expect(unlike).toEqual([]);
});

test('while the viewer plays', async () => {
  const assets = await Promise.all([footage('first'), footage('second', { fps: 60 })]);
  const rows = assets.map(({ id: assetId }, i) => ({ assetId, start: i / 2, duration: 0.5, offset: 0.2 }));
  const played = await page.run(({ playRows }, input) => playRows(input), film(assets, rows));
  // Rows that are black throughout show no frame at all; even frame 0 is brighter than that, with
  // luma 40.
  const seen = played.filter((row) => row.some((value) => value > 0)).map(framesIn);
  // Without this, a viewer that stood still or showed nothing would pass. Pairs become strings
  // because a Set compares arrays by identity.
  expect(new Set(seen.map(String)).size).toBeGreaterThan(1);
  expect(seen.filter(([picture, matte]) => picture !== matte)).toEqual([]);
});
