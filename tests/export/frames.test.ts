// What reads media needs its folders first.
import '#main/media/testMedia.ts';

import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { TO_BT709 } from '#main/media/exportArgs.ts';
import { ffmpeg, lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { defaultGrade } from '#shared/color/grade.ts';
import { DEFAULT_GLASS, DEFAULT_LOGO } from '#shared/layers/glass.ts';
import { newRetouch } from '#shared/layers/retouch.ts';
import { DEFAULT_TEXT3D } from '#shared/layers/text3d.ts';
import type { ExportResult } from '#shared/media.ts';
import {
  type Asset,
  type Clip,
  createProject,
  DEFAULT_TRANSFORM,
  newClip,
  newTrack,
  type Project,
} from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { PERSON_MATTE, PERSON_USE } from '#shared/tracking/mattes.ts';
import type { ExportSettings } from '#window/jobs/export.ts';
import { openPage, type TestPage } from '../gl/page.ts';
import { type Host, startHost } from './host.ts';
import type * as Kit from './kit.ts';

const [WIDTH, HEIGHT] = [64, 36];

/**
 * All tests share one page and one host. `host.frames` is emptied when an export starts, so it has
 * to be read before the next one.
 */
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

/** Each frame is a little brighter than the one before; `frameIn` returns its number. */
function counting(name: string, fps: number, ...more: string[]): Asset {
  // The further filters come after `geq`, so a frame has its number painted in before `select` can
  // drop it. Dropped frames leave gaps in the numbers instead of shifting them.
  const brighter = `geq=lum='16+3*N':cb=128:cr=128${more.map((filter) => `,${filter}`).join('')}`;
  // `vfr` keeps the times of the frames that are left; a constant rate would fill the gaps with
  // repeated frames.
  const encoder = ['-pix_fmt', 'yuv420p', '-g', '50', '-crf', '10', '-fps_mode', 'vfr'];
  const path = makeMedia(
    name,
    ...lavfiInput(`color=black:s=${WIDTH}x${HEIGHT}:r=${fps}:d=2`),
    '-vf',
    brighter,
    ...encoder,
  );
  return video(name, path, fps);
}

/**
 * Takes the red byte of the middle pixel back to video range, where a frame is 3 brighter than the
 * last. Frame 10 has luma 46, which decodes to about 35 in RGB, and 35 * 219 / 255 / 3 rounds to
 * 10.
 */
function frameIn(pixels: Uint8Array): number {
  // The same as 3 * (WIDTH * HEIGHT / 2 + WIDTH / 2): row 18, column 32, at byte 3552.
  const middle = 3 * (WIDTH / 2) * (HEIGHT + 1);
  return Math.round((pixels[middle]! * 219) / 255 / 3);
}

/**
 * Decodes the whole file to RGB and returns the number painted into each frame, in the order of
 * the film. Comparing the list with the expected one shows lost, repeated and misplaced frames,
 * and a wrong length too.
 */
function framesIn(path: string): number[] {
  const size = WIDTH * HEIGHT * 3;
  const pixels = ffmpeg('-i', path, '-f', 'rawvideo', '-pix_fmt', 'rgb24', '-');
  return run(pixels.length / size, (i) => frameIn(pixels.subarray(i * size, (i + 1) * size)));
}

function run(length: number, numberOf: (i: number) => number): number[] {
  return Array.from({ length }, (_, i) => numberOf(i));
}

/**
 * Describes a file without probing it. The duration is 2 s whatever the file holds, so a test with
 * a longer one has to override it, and likewise with other sizes and kinds.
 */
function video(id: string, path: string, fps: number): Asset {
  const size = { width: WIDTH, height: HEIGHT, size: 0 };
  return { id, path, name: id, kind: 'video', duration: 2, fps, hasAudio: false, hasVideo: true, codec: '', ...size };
}

/**
 * The first five numbers of the display matrix in an MP4 track header. This one turns the picture
 * by a quarter, so its width and height change places; the next one flips it from left to right.
 */
const TURNED = [0, 1, 0, -1, 0];
const MIRRORED = [-1, 0, 0, 0, 1];

/** The same video, to be shown in another way. */
function shownAs(matrix: number[], path: string): string {
  const mp4 = readFileSync(path);
  // In a version 0 header the matrix comes 44 bytes after the start of the box's name: 4 for the
  // name, 4 for version and flags, 20 for times, track id and duration, and 16 for the fields up
  // to the matrix.
  const place = mp4.indexOf('tkhd') + 44;
  // The matrix holds 16.16 fixed-point numbers, so 1 is written as 65536.
  for (const [i, value] of matrix.entries()) mp4.writeInt32BE(value << 16, place + 4 * i);
  // The matrix is part of the new name, so copies of one file that are shown differently don't
  // overwrite each other.
  const other = path.replace('.mp4', `${matrix.join('')}.mp4`);
  writeFileSync(other, mp4);
  return other;
}

type Row = Partial<Clip> & Pick<Clip, 'start' | 'duration'>;

/**
 * Makes a project with a clip for each row, on its first track unless the row names another. A row
 * that names a track needs the test to add a track with that id.
 */
function film(assets: Asset[], rows: Row[]): Project {
  const project = { ...createProject(), width: WIDTH, height: HEIGHT };
  for (const asset of assets) project.assets[asset.id] = asset;
  const trackId = project.tracks[0]!.id;
  for (const [i, row] of rows.entries()) {
    project.clips[`clip${i}`] = newClip({ id: `clip${i}`, kind: 'video', name: '', trackId, ...row });
  }
  return project;
}

/** Exports at the project's own size, and returns the result with what was said on the way. */
async function render(project: Project, more: Partial<ExportSettings> = {}) {
  const { width, height } = project;
  // The project's id names the file, and the tests build the same path again to read the film.
  const outPath = join(mediaFolder, `${project.id}.mp4`);
  const settings: ExportSettings = { outPath, width, height, fps: 30, codec: 'h264', bitrate: 20_000, ...more };
  return page.run(({ renderFilm }, input) => renderFilm(...input), [project, settings] as const);
}

test('every frame of the footage comes once and in its place, whatever its rate', async () => {
  const steady = counting('steady.mp4', 30);
  const slower = counting('slower.mp4', 25);
  // The same choice as the `select` expression below, whose product is zero when n is a multiple
  // of 5 or 7. Frame 0 is kept, so there is a picture from the start.
  const kept = (n: number) => n === 0 || (n % 5 > 0 && n % 7 > 0);
  const uneven = counting('uneven.mp4', 30, "select='eq(n,0)+mod(n,5)*mod(n,7)'");
  // This one is read by a media element, the others by a decoder.
  const mirrored = shownAs(MIRRORED, steady.path);
  // The first row plays after the second, so the export has to go by the start times and not by
  // the order of the clips.
  const project = film(
    [steady, slower, uneven, video('mirrored', mirrored, 30)],
    [
      { assetId: steady.id, start: 0.5, duration: 0.5 },
      { assetId: steady.id, start: 0, duration: 0.5, offset: 0.5 },
      { assetId: slower.id, start: 1, duration: 0.6, offset: 0.2 },
      { assetId: uneven.id, start: 1.6, duration: 0.8, offset: 0.1 },
      { assetId: steady.id, start: 2.4, duration: 0.2, offset: 0.3, speed: 2 },
      { assetId: 'mirrored', start: 2.6, duration: 0.2, offset: 1 },
    ],
  );
  const { result, reports, leaked } = await render(project);
  const outPath = join(mediaFolder, `${project.id}.mp4`);
  expect(result).toEqual({ ok: true, outPath });

  // In a gap the last kept frame stays on: 15 and 14 were dropped, so `before(15)` is 13. The
  // recursion ends at 0 at the latest, which is kept.
  const before = (n: number): number => (kept(n) ? n : before(n - 1));
  // One line per clip, in the order of the film. An offset times the file's rate gives the first
  // frame: 0.2 s at 25 fps is frame 5, and 0.1 s at 30 fps is frame 3. At double speed, every
  // second frame is shown.
  const expected = [
    ...run(15, (i) => 15 + i),
    ...run(15, (i) => i),
    ...run(18, (i) => 5 + Math.floor((i * 25) / 30)),
    ...run(24, (i) => before(3 + i)),
    ...run(6, (i) => 9 + 2 * i),
    ...run(6, (i) => 30 + i),
  ];
  expect(framesIn(outPath)).toEqual(expected);
  // Progress comes with frame 1 and every fifth after it, up to 81, and then with the last of the
  // 84 frames.
  expect(reports).toEqual([...run(17, (i) => 1 + 5 * i), 84]);
  expect(leaked).toBe(0);
});

test('clips that go on in their file go on with its decoder, and get past damage between them', async () => {
  // A key frame comes at least every 20 frames, so a decoder can start again beyond the damage.
  const whole = makeMedia('whole.mp4', '-i', counting('talk.mp4', 30).path, '-crf', '10', '-g', '20');
  // Copies the packets as they are and spoils only number 37. The clips show frames 15 to 26, 42
  // to 53 and 3 to 8, so the damage is in a stretch that no clip shows.
  const damaged = makeMedia('damaged.mp4', '-i', whole, '-c', 'copy', '-bsf:v', "noise=amount='eq(n,37)'");
  /** Returns how many decoders it took. */
  const expectFilm = async (path: string) => {
    // The second part begins at frame 21, right where the first one ends in the file. The third
    // skips ahead to 42, and the last goes back to 3.
    const parts = [
      { start: 0, duration: 0.2, offset: 0.5 },
      { start: 0.2, duration: 0.2, offset: 0.7 },
      { start: 0.4, duration: 0.4, offset: 1.4 },
      { start: 0.8, duration: 0.2, offset: 0.1 },
    ];
    // The same again behind it, as where footage fills the frame around itself.
    const rows = ['front', 'back'].flatMap((trackId) => parts.map((part) => ({ ...part, trackId, assetId: 'talk' })));
    const project = film([video('talk', path, 30)], rows);
    project.tracks = ['front', 'back'].map((id) => ({ ...newTrack('visual'), id }));
    const { result, decoders, leaked } = await render(project);
    expect([result.ok, leaked]).toEqual([true, 0]);
    // Thirty frames: the first two parts make one run of 12, and the clips behind add nothing to
    // see.
    const expected = [...run(12, (i) => 15 + i), ...run(12, (i) => 42 + i), ...run(6, (i) => 3 + i)];
    expect(framesIn(join(mediaFolder, `${project.id}.mp4`))).toEqual(expected);
    return decoders;
  };
  // Eight clips get by with four decoders, so clips share them. The damaged file is held only to
  // its pictures, not to a number of decoders.
  expect(await expectFilm(whole)).toBe(4);
  await expectFilm(damaged);
});

test('a film has the pictures of the file itself where the viewer plays a smaller copy, if they are in reach', async () => {
  const file = counting('own.mp4', 30).path;
  // Tenfold timestamps turn 30 fps into 3 and 2 s into 20 s, while the 60 pictures stay the same.
  const slow = makeMedia('slow.mp4', '-i', file, '-bf', '0', '-g', '60', '-crf', '10', '-bsf:v', 'setts=ts=TS*10');
  // Every picture of the copy has luma 16, which `frameIn` reads as 0. So a 0 in the film tells
  // that the copy was used.
  const proxyPath = makeMedia('copy.mp4', '-i', file, '-vf', 'geq=lum=16:cb=128:cr=128');
  // The file's own clock is 0.2 s on, so a clip with offset 0 has to begin with frame 0.2 * 30 = 6
  // of the file. Where `own` is null, as with `needed`, the film has to take the copy.
  const copied = { proxyPath, clock: { played: 0.1, read: 0.1, own: 0.2 } };
  const assets = [
    { ...video('own', file, 30), ...copied },
    { ...video('needed', file, 30), ...copied, clock: { ...copied.clock, own: null } },
    // It has only one key frame.
    { ...video('slow', slow, 3), ...copied, duration: 20 },
  ];
  const project = film(assets, [
    { assetId: 'own', start: 0, duration: 0.2 },
    { assetId: 'needed', start: 0.2, duration: 0.2 },
    { assetId: 'slow', start: 0.4, duration: 0.2, offset: 1.85 },
    { assetId: 'slow', start: 0.6, duration: 0.2, offset: 15 },
  ]);
  expect((await render(project)).result.ok).toBe(true);
  // The slow file at offset 1.85 is read at 2.05 s, and 2.05 * 3 gives frame 6 for all six film
  // frames. Offset 15 leads to frame 45, too far from the only key frame, so the copy stands in.
  const expected = [...run(6, (i) => 6 + i), ...run(6, () => 0), ...run(6, () => 6), ...run(6, () => 0)];
  expect(framesIn(join(mediaFolder, `${project.id}.mp4`))).toEqual(expected);
});

test('footage that was cut inside a picture, without being encoded again, begins with the next one', async () => {
  const whole = counting('uncut.mp4', 30);
  // 0.41 s is 12.3 frames, inside frame 12. Copied packets can only begin at a key frame, so the
  // file still holds earlier pictures that must not show.
  const cut = makeMedia('cut.mp4', '-ss', '0.41', '-i', whole.path, '-c', 'copy');
  const project = film([video('cut', cut, 30)], [{ assetId: 'cut', start: 0, duration: 1 }]);
  expect((await render(project)).result.ok).toBe(true);
  // Frame 13, at 0.433 s, is the first that begins after the cut.
  expect(framesIn(join(mediaFolder, `${project.id}.mp4`))).toEqual(run(30, (i) => 13 + i));
});

test('a film is what the viewer shows at the same time', async () => {
  const testing = makeMedia('testing.mp4', ...lavfiInput('testsrc2=s=320x180:r=30:d=2'), '-pix_fmt', 'yuv420p');
  const picture = makeMedia('picture.png', ...lavfiInput('testsrc=s=400x300'), '-frames:v', '1');
  const invert = join(mediaFolder, 'invert.cube');
  // A table of two entries, with white for black and black for white, which inverts the picture.
  writeFileSync(invert, ['LUT_1D_SIZE 2', '1 1 1', '0 0 0'].join('\n'));

  const size = { width: 320, height: 180 };
  const images = [{ ...video('picture', picture, 0), kind: 'image' as const, width: 400, height: 300 }];
  const footage: Asset = { ...video('testing', testing, 30), ...size };
  const turned = { ...video('turned', shownAs(TURNED, testing), 30), width: 180, height: 320 };
  const text = { ...DEFAULT_TEXT, content: 'Title', fontSize: 40 };
  const logo = { ...DEFAULT_LOGO, asset: 'picture', icon: null, size: 0.2 };
  const glass = { ...DEFAULT_GLASS, tiltY: 20, depth: 0.5, logo };
  // A face as large as the picture.
  const face = join(mediaFolder, 'face.json');
  const row = Array.from({ length: 32 }, () => 0.5);
  // The first value of a sample is its time, here the start and the end of the track. The others
  // are the same in both, so the face stays still. `with` returns a copy and leaves `row` as it
  // is.
  writeFileSync(face, JSON.stringify({ samples: [0, 2].map((t) => row.with(0, t).with(5, 1)) }));
  const retouch = { ...newRetouch('marks@0.500,0.420,1.00'), eyes: 1 };
  // Filed under the very name that the retouch refers to, so that the clip finds its track.
  footage.tracks = { [retouch.track]: { path: face, start: 0, end: 2 } };
  // One LUT is built in and the other comes from a file, inside the nested sequence. Both have to
  // be loaded by the time the export starts, or `missingLuts` lists them.
  const graded = (id: string) => ({ ...defaultGrade(), lut: { id, name: '', intensity: 1, first: false } });
  const look = graded('builtin:teal-orange');
  const inside = film(
    [],
    [{ assetId: 'picture', kind: 'image', start: 0, duration: 1, color: graded(`file:${invert}`) }],
  );
  const project: Project = {
    ...film(
      [footage, turned, ...images],
      [
        { start: 0, duration: 0.2, nest: { seqId: 'inside' } },
        { assetId: 'testing', start: 0.2, duration: 0.4, offset: 0.7, color: look, retouch },
        {
          assetId: 'picture',
          kind: 'image',
          start: 0.6,
          duration: 0.4,
          transitionIn: { id: 'slideLeft', duration: 0.4 },
        },
        { assetId: 'turned', start: 1, duration: 0.2, offset: 1 },
        { kind: 'text', start: 0.1, duration: 0.9, text, trackId: 'titles' },
        { kind: 'text', start: 0.2, duration: 0.4, text, text3d: DEFAULT_TEXT3D, trackId: 'pieces' },
        { kind: 'text', start: 0.6, duration: 0.6, text, glass, trackId: 'pieces' },
      ],
    ),
    ...size,
    sequences: { inside: { ...inside, ...size, id: 'inside', name: '' } },
  };
  // The text clips name these two tracks, which `film` doesn't make.
  project.tracks = [...['titles', 'pieces'].map((id) => ({ ...newTrack('visual'), id })), ...project.tracks];

  const { result, missingLuts } = await render(project);
  expect([result.ok, missingLuts]).toEqual([true, []]);
  // Frame 0 has the nest alone and 4 the title over it. Frames 10 to 17 have the graded, retouched
  // footage with 3D text, 19 and 25 the picture sliding in under the glass, and 33 the turned
  // video.
  const shots = [0, 4, 10, 15, 17, 19, 25, 33].map((n) => ({ t: n / 30, pixels: host.frames[n]!.toString('base64') }));
  const unlike = await page.run(({ framesUnlikeViewer }, input) => framesUnlikeViewer(...input), [
    project,
    shots,
  ] as const);
  expect(unlike).toEqual([]);
});

test('a file that shows two parts of its pictures brings nothing of what was cut out between them', async () => {
  const whole = makeMedia('parts.mp4', '-i', counting('talk.mp4', 30).path, '-crf', '10', '-g', '15');
  // Its list has room for two parts: a second without a picture, and then all of them.
  const path = makeMedia('joined.mp4', '-itsoffset', '1', '-i', whole, '-c', 'copy', '-movie_timescale', '1000');
  const mp4 = readFileSync(path);
  // The timescale comes 16 bytes after the start of the box's name in a version 0 header: the
  // name, version and flags, and two times of 4 bytes each go before it.
  const ticks = mp4.readUInt32BE(mp4.indexOf('mdhd') + 16);
  // After the name, version and flags, and the number of entries, each entry takes 12 bytes:
  // duration, start in the media, and rate.
  const list = mp4.indexOf('elst') + 12;
  // Where the pictures begin, from the second entry. It has to be read before the loop overwrites
  // that entry.
  const first = mp4.readInt32BE(list + 16);
  // Makes both parts half a second long, 500 ticks of the movie's timescale of 1000. They start at
  // 0 and 1.5 s, counted in the track's own ticks, so the film gets frames 0 to 14 and then 45 to
  // 59.
  for (const [i, second] of [0, 1.5].entries()) {
    mp4.writeInt32BE(500, list + 12 * i);
    mp4.writeInt32BE(first + second * ticks, list + 12 * i + 4);
  }
  writeFileSync(path, mp4);
  const project = film([video('joined', path, 30)], [{ assetId: 'joined', start: 0, duration: 1 }]);
  expect((await render(project)).result.ok).toBe(true);
  expect(framesIn(join(mediaFolder, `${project.id}.mp4`))).toEqual([...run(15, (i) => i), ...run(15, (i) => 45 + i)]);
});

test('what lies over footage is in every frame, while it stays, moves, changes and after it has gone', async () => {
  const size = { width: 320, height: 180 };
  // Its pictures can go to the encoder as they are. The viewer would cut off the brightest colours, and blur their edges.
  const pale = `format=rgba,lutrgb=${['r', 'g', 'b'].map((name) => `${name}=64+val/2`).join(':')}`;
  // Runs after the conversion to YUV. The white box has luma 235 and is raised to 250, beyond
  // video white; the pale rest only reaches about 180 and stays as it is.
  const tooBright = "drawbox=w=60:color=white:t=fill,lutyuv=y='if(gte(val,230),250,val)'";
  const ready = ['primaries', 'trc'].flatMap((name) => [`-color_${name}`, 'bt709']);
  const encoder = [
    '-vf',
    `${pale},${TO_BT709},format=yuv420p,avgblur=4:planes=6,${tooBright}`,
    '-pix_fmt',
    'yuv420p',
    '-colorspace',
    'bt709',
    ...ready,
  ];
  const testing = makeMedia('under.mp4', ...lavfiInput('testsrc2=s=320x180:r=30:d=1'), ...encoder);
  const picture = makeMedia('over.png', ...lavfiInput('testsrc=s=400x300'), '-frames:v', '1');
  const assets = [
    { ...video('testing', testing, 30), ...size },
    { ...video('picture', picture, 0), kind: 'image' as const },
  ];
  const title = (content: string) => ({ kind: 'text', text: { ...DEFAULT_TEXT, content, fontSize: 40 } }) as const;
  const half = { ...DEFAULT_TRANSFORM, opacity: 0.5 };
  // Moves 60 to the right over the 0.2 s of its clip.
  const moving = { x: [0, 0.2].map((t) => ({ t, v: 300 * t, ease: 'linear' as const })) };
  // The cover changes all the time: a still title until 0.1 s, a moving one until 0.3 s, the half
  // transparent picture from 0.2 to 0.5 s, a third title from 0.4 to 0.6 s, and then the bare
  // footage.
  const project: Project = {
    ...film(assets, [
      { assetId: 'testing', start: 0, duration: 0.8 },
      { ...title('One'), start: 0, duration: 0.1, trackId: 'over' },
      { ...title('Two'), start: 0.1, duration: 0.2, trackId: 'over', keys: moving },
      { assetId: 'picture', kind: 'image', start: 0.2, duration: 0.3, transform: half, trackId: 'high' },
      { ...title('Three'), start: 0.4, duration: 0.2, trackId: 'over' },
    ]),
    ...size,
  };
  project.tracks = [...['high', 'over'].map((id) => ({ ...newTrack('visual'), id })), ...project.tracks];
  expect((await render(project)).result.ok).toBe(true);
  expect(host.frames).toHaveLength(24);
  // Compares all 24 frames, as a cover that stays a frame too long or comes one too late would
  // slip through a sample.
  const shots = host.frames.map((pixels, n) => ({ t: n / 30, pixels: pixels.toString('base64') }));
  const unlike = await page.run(({ framesUnlikeViewer }, input) => framesUnlikeViewer(...input), [
    project,
    shots,
  ] as const);
  expect(unlike).toEqual([]);
});

test.each(['nv12', 'yuv420p'] as const)(
  'encoders get the bytes that ffmpeg would make of a frame: %s',
  async (format) => {
    // Full colours side by side, in all widths and heights.
    const colors = ['X*Y', 'X*X+Y', 'X+Y*Y'].map((wave, i) => `${'rgb'[i]}='255*gt(sin(0.1*${wave}),0)'`).join(':');
    const size = ['-s', `${WIDTH}x${HEIGHT}`];
    const pixels = ffmpeg(
      ...lavfiInput(`color=s=${WIDTH}x${HEIGHT},format=gbrp,geq=${colors},format=rgba`),
      ...['-frames:v', '1', '-f', 'rawvideo', '-'],
    );
    const picture = join(mediaFolder, 'colors.rgba');
    writeFileSync(picture, pixels);
    const raw = ['-f', 'rawvideo', '-pix_fmt', 'rgba', ...size, '-i', picture];
    // The bytes come out of the page with the bottom row first, so ffmpeg has to flip the picture
    // before it converts it.
    const expected = ffmpeg(...raw, '-vf', `vflip,${TO_BT709},format=${format}`, '-f', 'rawvideo', '-');
    // The pixels go to the page as a plain array of numbers and become bytes again there.
    const bytes = await page.run(
      ({ encoderBytes }, { pixels, width, height, format }) =>
        encoderBytes(Uint8Array.from(pixels), width, height, format),
      { pixels: [...pixels], width: WIDTH, height: HEIGHT, format },
    );
    // Both formats take 1.5 bytes per pixel, here 3456. They differ only in how the two colour
    // planes are laid out.
    expect(bytes.length).toBe(expected.length);
    const apart = bytes.map((value, i) => Math.abs(value - expected[i]!));
    // A difference of 1 is left for rounding.
    expect(Math.max(...apart)).toBeLessThanOrEqual(1);
  },
);

test('a film without a background keeps its transparency, and the colours their strength', async () => {
  const white = makeMedia('white.png', ...lavfiInput(`color=white:s=${WIDTH}x${HEIGHT}`), '-frames:v', '1');
  const transform = { ...DEFAULT_TRANSFORM, scale: 0.5, opacity: 0.5 };
  const project = film(
    [{ ...video('white', white, 0), kind: 'image' }],
    [{ assetId: 'white', kind: 'image', start: 0, duration: 0.1, transform }],
  );
  const { result } = await render(project, { codec: 'png' });
  // A film of PNGs is a folder, and the result names it without the `.mp4` that `render` asked
  // for.
  const outPath = join(mediaFolder, project.id);
  expect(result).toEqual({ ok: true, outPath });
  const pixels = ffmpeg('-i', join(outPath, 'frame_00001.png'), '-f', 'rawvideo', '-pix_fmt', 'rgba', '-');
  const at = (x: number, y: number) => [...pixels.subarray(4 * (y * WIDTH + x), 4 * (y * WIDTH + x) + 4)];
  // The white picture at half size covers only the middle, so the corner stays empty. Opacity 0.5
  // gives alpha 128, while the colour stays at 255: it isn't multiplied by the alpha.
  expect([at(0, 0), at(WIDTH / 2, HEIGHT / 2)]).toEqual([
    [0, 0, 0, 0],
    [255, 255, 255, 128],
  ]);
});

type Trouble = 'cancel' | 'lose the GPU' | 'export again';

test('an export that can’t be finished says why, and the viewer goes on', async () => {
  const footage = counting('short.mp4', 30);
  // Without effects, most frames need no GPU.
  const transform = { ...DEFAULT_TRANSFORM, scale: 0.5 };
  const project = film([footage], [{ assetId: footage.id, start: 0, duration: 1, transform }]);
  const cloud = { provider: 'drive', fileId: '', url: '', total: 1, from: '', pending: true } as const;
  const waiting = film([{ ...footage, cloud }], [{ assetId: footage.id, start: 0, duration: 1 }]);
  const gone = film([video('gone', join(mediaFolder, 'gone'), 30)], [{ assetId: 'gone', start: 0.5, duration: 1 }]);
  // `film` only notes the path, so it doesn't matter that the file is written further down.
  const broken = (['video', 'image'] as const).map((kind) => {
    const asset = { ...video(kind, join(mediaFolder, 'broken'), 30), kind };
    return film([asset], [{ kind, assetId: kind, start: 0.5, duration: 1 }]);
  });
  writeFileSync(join(mediaFolder, 'broken'), 'neither a video nor a picture');
  const person = { path: join(mediaFolder, 'broken'), start: 0, end: 2, width: WIDTH, height: HEIGHT };
  const cut = film(
    [{ ...footage, mattes: { [PERSON_MATTE]: person } }],
    [{ assetId: footage.id, start: 0, duration: 1, cutout: PERSON_USE }],
  );
  // Runs one export and returns how it ended, then how a second one ended if there was any, and
  // last whether the viewer is still suspended.
  const attempt = (given: { project?: Project; outPath?: string; width?: number; trouble?: Trouble }) => {
    const size = { width: WIDTH, height: HEIGHT };
    const target = { outPath: join(mediaFolder, 'new.mp4'), fps: 30, codec: 'h264', bitrate: 1000 } as const;
    // What is given comes last and so replaces the defaults. `trouble` goes along in the settings,
    // because the function below runs in the page and sees only its input.
    const settings = { ...size, ...target, ...given };
    return page.run(
      async ({ runExport, preview, loseGpu }, { project, settings }) => {
        const control = { cancelled: false };
        const endOf = (result: ExportResult) => (result.ok ? 'done' : result.error);
        const others: string[] = [];
        const result = await runExport(
          project,
          settings,
          async ({ frame }) => {
            // Progress is reported for frames 1, 6, 11 and so on, so the trouble comes once, in
            // the middle of the film. Another number, such as 7, might never be reported.
            if (frame !== 6) return;
            if (settings.trouble === 'cancel') control.cancelled = true;
            if (settings.trouble === 'lose the GPU') loseGpu();
            if (settings.trouble !== 'export again') return;
            // The first export waits for this callback, so it is still running when the second one
            // asks to start.
            others.push(endOf(await runExport(project, settings, () => {}, control)));
          },
          control,
        );
        return [endOf(result), ...others, preview.suspended];
      },
      { project: given.project ?? project, settings },
    );
  };
  expect(await attempt({ trouble: 'cancel' })).toEqual(['cancelled', false]);
  expect(await attempt({ trouble: 'lose the GPU' })).toEqual(['no-gpu', false]);
  expect(await attempt({ width: 100_000 })).toEqual(['too-large', false]);
  expect(await attempt({ project: waiting })).toEqual(['cloud-not-ready', false]);
  expect(await attempt({ project: gone })).toEqual(['file-gone', false]);
  for (const project of broken) expect(await attempt({ project })).toEqual(['file-unreadable', false]);
  expect(await attempt({ project: cut })).toEqual(['matte-not-ready', false]);
  // Writing the film over its own footage has to be refused.
  expect(await attempt({ outPath: footage.path })).toEqual(['target-in-project', false]);
  // None of the failed exports may leave a file behind. This has to come before the last attempt,
  // which does write it.
  expect(existsSync(join(mediaFolder, 'new.mp4'))).toBe(false);
  expect(await attempt({ trouble: 'export again' })).toEqual(['done', 'busy', false]);
});
