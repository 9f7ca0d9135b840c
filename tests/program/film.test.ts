/** The film shows and sounds like the viewer, and other programs make the same of what this one hands over. */

import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { ffmpeg, lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { defaultGrade, type Grade } from '#shared/color/grade.ts';
import { serializeCube } from '#shared/color/lutFiles.ts';
import { createProject } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { textFont } from '#window/engine/text/lines.ts';
import { startProgram } from './program.ts';
import { pitchOf, toneApart } from './tone.ts';

/**
 * All tests here share one program. Each calls `begin` first, which puts a new project in place of
 * the last one.
 */
let page: Page;
beforeAll(async () => {
  page = (await startProgram()).page;
  // The viewer comes a moment after the rest.
  await page.waitForFunction(() => __zaverel.preview.grab(1, 1));
});

/** Opens a new project that has these files, and returns their ids. */
async function begin(width: number, height: number, ...paths: string[]): Promise<string[]> {
  const project = { ...createProject(), width, height };
  return page.evaluate(
    ({ project, paths }) => {
      // The playhead and the selection are reset too, since they would otherwise stay from the
      // test before.
      __zaverel.set({ project, playhead: 0, selection: [] });
      // The viewer gets the project's own size, so that `shown` and a frame of the film can be
      // compared pixel by pixel.
      __zaverel.preview.setViewport(project.width, project.height);
      return __zaverel.importPaths(paths);
    },
    { project, paths },
  );
}

/** The viewer's frame, once there is one: RGBA, the bottom row first. */
async function shown(): Promise<Uint8Array> {
  // The function runs again until it returns something, so a viewer without a frame is simply
  // asked again. The pixels cross over as a plain array and become bytes again here.
  const pixels = await page.waitForFunction(() => {
    const { width, height } = __zaverel.get().project;
    const pixels = __zaverel.preview.grab(width, height);
    return pixels && [...pixels];
  });
  return Uint8Array.from((await pixels.jsonValue())!);
}

/** The first frame of a file, in the same form as `shown`. */
function firstFrame(path: string, filter = 'null'): Uint8Array {
  // ffmpeg gives the top row first, so the picture is flipped to match the viewer. `null` is its
  // filter that changes nothing.
  return ffmpeg('-i', path, '-vf', `${filter},vflip`, '-frames:v', '1', '-pix_fmt', 'rgba', '-f', 'rawvideo', '-');
}

/** How similar the colours of two frames are, in decibels (PSNR). */
function likeness(a: Uint8Array, b: Uint8Array): number {
  expect(a.length).toBe(b.length);
  // Each fourth byte is alpha and is left out, which is why only 0.75 of the bytes count below. If
  // each colour were off by 1, the result would be about 48. The 40 that the tests ask for allows
  // about 2.5 levels on average. Equal frames give Infinity, which passes as well.
  const error = a.reduce((sum, value, i) => (i % 4 < 3 ? sum + (value - b[i]!) ** 2 : sum), 0);
  return 10 * Math.log10((255 ** 2 * a.length * 0.75) / error);
}

/** Exports the open project, and returns the film's path. */
async function film(name: string): Promise<string> {
  const outPath = join(mediaFolder, name);
  // The export is called directly, without the dialog. Its callback and the cancel object are made
  // inside the page, because a function can't be handed over from here.
  const result = await page.evaluate((outPath) => {
    const { project } = __zaverel.get();
    const { width, height, fps } = project;
    const settings = { outPath, width, height, fps, codec: 'h264', bitrate: 8000 } as const;
    return __zaverel.runExport(project, settings, () => {}, { cancelled: false });
  }, outPath);
  expect(result).toEqual({ ok: true, outPath });
  return outPath;
}

it('a film shows the layers, colours and moments that the viewer shows', async () => {
  // N is the number of the frame, so each of the 20 frames is 10 levels brighter than the last,
  // from 16 to 206. A frame's brightness thus tells which one it is.
  const brighter = ['-vf', "geq=lum='16+10*N':cb=128:cr=128", '-pix_fmt', 'yuv420p'];
  const files = [
    makeMedia('steps.mp4', ...lavfiInput('color=black:s=320x180:r=10:d=2'), ...brighter),
    makeMedia('red.png', ...lavfiInput('color=red:s=320x180'), '-frames:v', '1'),
  ];
  const [steps, red] = await begin(320, 180, ...files);
  await page.evaluate(
    ([below, above]) => {
      __zaverel.addAssetClip(below!);
      // The red picture lies on top at half size for the whole 2 seconds, so the middle shows red
      // and the edge shows the steps.
      const clip = __zaverel.addAssetClip(above!, { time: 0, newTrack: 'top' })!;
      __zaverel.updateClip(clip, { duration: 2 });
      __zaverel.updateTransform(clip, { scale: 0.5 });
    },
    [steps, red],
  );
  /** Red, green and blue in the middle, and the number of the step at the edge. */
  const look = (frame: Uint8Array) => {
    // The slice begins at the pixel in the middle. Dividing by 10 evens out small differences
    // between the viewer and the compressed film. At the edge, 219 levels of video became 255, so
    // step 12 shows as about 140, and 140 * 21.9 / 255 gives 12 again.
    const middle = frame.slice(4 * (90 * 320 + 160));
    return [...[0, 1, 2].map((i) => Math.round(middle[i]! / 10)), Math.round((frame[4 * 90 * 320]! * 21.9) / 255)];
  };
  const path = await film('layers.mp4');
  // The moments are out of order, so that the viewer has to jump back as well as on.
  for (const [time, step] of [
    [1.2, 12],
    [0, 0],
    [0.5, 5],
    [1.9, 19],
  ] as const) {
    await page.evaluate((time) => __zaverel.seek(time), time);
    await expect.poll(async () => look(await shown())).toEqual([25, 0, 0, step]);
    expect(look(firstFrame(path, `trim=start=${time}`))).toEqual([25, 0, 0, step]);
  }
});

it('a grade that is saved as a .cube file looks the same in another program', async () => {
  // A chart of level 6 is 216 by 216 pixels and holds each of 36 * 36 * 36 colours once. The
  // project has the same size, so no colour is blended by scaling.
  const colors = makeMedia('colors.png', ...lavfiInput('haldclutsrc=6'), '-frames:v', '1');
  const [picture] = await begin(216, 216, colors);
  // Sliders and a built-in table are set together, so the saved file has to contain the effect of
  // both.
  const grade: Grade = {
    ...defaultGrade(),
    ...{ temp: 0.3, contrast: 0.4, saturation: 0.3, highlights: -0.3, shadows: 0.2, fade: 0.1 },
    lut: { id: 'builtin:teal-orange', name: '', intensity: 0.6, first: false },
  };
  const { size, data } = await page.evaluate(
    async ([picture, grade]) => {
      const clip = __zaverel.addAssetClip(picture!)!;
      __zaverel.updateClip(clip, { color: grade });
      const { size, data } = await __zaverel.luts.bakeGrade(grade);
      // The table is spread into a plain array for the way out of the page, and becomes a
      // Float32Array again before it is written.
      return { size, data: [...data] };
    },
    [picture, grade] as const,
  );
  const cube = join(mediaFolder, 'grade.cube');
  writeFileSync(cube, serializeCube({ size, data: Float32Array.from(data) }, 'grade'));
  const elsewhere = firstFrame(colors, `lut3d=${cube}`);
  // The viewer may need a few frames until the grade is in place, hence the poll.
  await expect.poll(async () => likeness(await shown(), elsewhere)).toBeGreaterThan(40);
});

it('a .cube file from elsewhere looks as another program shows it', async () => {
  const colors = makeMedia('chart.png', ...lavfiInput('haldclutsrc=6'), '-frames:v', '1');
  const steps = Array.from({ length: 17 }, (_, i) => i / 16);
  // In a .cube file red changes fastest and blue slowest, so red is the innermost loop. The 17
  // steps give 4913 rows. The formulas treat the three channels differently, so a mix-up of their
  // order would show.
  const rows = steps.flatMap((b) =>
    steps.flatMap((g) => steps.map((r) => `${r ** 0.8} ${0.1 + 0.7 * g + 0.2 * r * b} ${b * (1 - 0.4 * g)}`)),
  );
  const cube = join(mediaFolder, 'elsewhere.cube');
  // The comment, the empty line and the Windows line ends are there to be read over.
  writeFileSync(cube, `# Made elsewhere\r\nLUT_3D_SIZE 17\r\n\r\n${rows.join('\r\n')}\r\n`);
  const [picture] = await begin(216, 216, colors);
  await page.evaluate(
    ([picture, cube]) => {
      __zaverel.addAssetClip(picture!);
      __zaverel.applyLut({ id: `file:${cube}`, name: 'Elsewhere', intensity: 1, first: false });
    },
    [picture, cube] as const,
  );
  const elsewhere = firstFrame(colors, `lut3d=${cube}`);
  await expect.poll(async () => likeness(await shown(), elsewhere)).toBeGreaterThan(40);
});

it('a slowed-down tone begins where it stands and keeps its pitch, in the viewer and in the film', async () => {
  const [tone] = await begin(320, 180, makeMedia('tone.wav', ...lavfiInput('aevalsrc=0.5*sin(2*PI*440*t):d=1')));
  // At a quarter of the speed, the one second of tone lasts four, from 2 to 6.
  await page.evaluate((tone) => __zaverel.setSpeed(__zaverel.addAssetClip(tone!, { time: 2 })!, 0.25), tone);
  await expect.poll(() => toneApart(page, { pitch: 440, at: 2 }, 1, 3)).toBeLessThan(1);

  const rate = 48000;
  const bytes = ffmpeg('-i', await film('tone.mp4'), '-ac', '1', '-ar', `${rate}`, '-f', 's16le', '-');
  // Each sample has two bytes.
  const samples = Array.from({ length: bytes.length / 2 }, (_, i) => bytes.readInt16LE(i * 2));
  // The first sample that is clearly not silence has to come within 0.05 seconds of 2.
  expect(samples.findIndex((sample) => Math.abs(sample) > 300) / rate).toBeCloseTo(2, 1);
  // The second from 3 to 4 lies well inside the tone. If slowing down lowered the pitch as well,
  // it would be 110 here instead of 440.
  expect(Math.abs(pitchOf(samples.slice(3 * rate, 4 * rate), rate) - 440)).toBeLessThan(5);
});

it('in another order, a film has its transitions with their sounds where its shots meet, and none where it begins', async () => {
  const shots = ['red', 'lime', 'blue'].map((color) =>
    makeMedia(`${color}.mp4`, ...lavfiInput(`color=${color}:s=320x180:r=30:d=2`), '-pix_fmt', 'yuv420p'),
  );
  await begin(320, 180, ...shots);
  await page.evaluate(async () => {
    const { get, addAssetClip, setTransitions, cutsOnTrack } = __zaverel;
    for (const id of Object.keys(get().project.assets)) addAssetClip(id);
    // The shots last two seconds each and follow one another, so the cuts are at 2 and 4.
    await setTransitions(cutsOnTrack(get().project, get().project.tracks[0]!.id), 'dipBlack', 0.5, true);
  });
  /** The seconds at which the film sounds, and at which it is dark. */
  const look = async (name: string) => {
    const path = await film(name);
    const sound = ffmpeg('-i', path, '-ac', '1', '-ar', '8000', '-f', 's16le', '-');
    const loudest = (t: number) => {
      let peak = 0;
      // The loudest sample within a tenth of a second on either side counts. The last moment asked
      // about is 5, so the window stays inside the six seconds of film.
      for (let i = Math.max(0, 8000 * (t - 0.1)); i < 8000 * (t + 0.1); i++)
        peak = Math.max(peak, Math.abs(sound.readInt16LE(2 * i)));
      return peak;
    };
    const seconds = [0, 1, 2, 3, 4, 5];
    // Three bytes for each picture, 30 pictures a second.
    const pictures = ffmpeg('-i', path, '-vf', 'scale=1:1', '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-');
    // Each picture is scaled down to one pixel, so a second takes 30 * 3 = 90 bytes. The brightest
    // channel decides, because a plain blue shot would look dark by its other two.
    const isDark = (t: number) => Math.max(...pictures.subarray(90 * t, 90 * t + 3)) < 60;
    return { heard: seconds.filter((t) => loudest(t) > 1000), dark: seconds.filter(isDark) };
  };
  expect(await look('order.mp4')).toEqual({ heard: [2, 4], dark: [2, 4] });
  // The first shot becomes the last one, and then the second one too.
  for (const [name, cuts] of [
    ['second.mp4', [2]],
    ['third.mp4', [4]],
  ] as const) {
    // The shot that starts at 0 is cut and pasted at the end. A transition goes with the shot it
    // leads into: lime keeps its own while it comes first, where it is neither seen nor heard, and
    // shows it again at 4 once it follows red. Between blue and red there is none.
    await page.evaluate(() => {
      const { get, select, cutSelection, seek, paste } = __zaverel;
      select(
        Object.values(get().project.clips).flatMap(({ id, kind, start }) => (kind === 'video' && !start ? id : [])),
      );
      cutSelection();
      seek(4);
      paste();
    });
    expect(await look(name)).toEqual({ heard: cuts, dark: cuts });
  }
});

/** How much of each column is white. */
function columnsOf(frame: Uint8Array, width: number): number[] {
  // The text is white on black, so the red channel alone tells how white a pixel is. `i / 4` is
  // the number of the pixel, and its remainder by the width is the column.
  const columns = Array<number>(width).fill(0);
  for (let i = 0; i < frame.length; i += 4) columns[(i / 4) % width]! += frame[i]! / 255;
  return columns;
}

it('an Arabic title with digits, Latin words and emoji stands as the browser sets such a line', async () => {
  // Without a shadow, only the letters themselves add to the columns.
  const text = {
    ...DEFAULT_TEXT,
    content: 'عيد 2024 مع Hello 😀 سلام',
    fontFamily: 'Cairo',
    fontSize: 40,
    shadow: false,
  };
  await begin(640, 100);
  await page.evaluate(
    ([text, font]) => {
      const clip = __zaverel.addTextClip()!;
      __zaverel.updateClip(clip, { text });
      // The browser sets the same text in a line as wide as the project, centred and in the same
      // font, so that the columns of both pictures can be compared one to one.
      const line = document.createElement('p');
      Object.assign(line, { id: 'line', dir: 'rtl', textContent: text.content });
      line.style.cssText = 'position: fixed; inset: 0 auto auto 0; z-index: 9999; width: 640px; margin: 0;';
      Object.assign(line.style, { font, textAlign: 'center', background: '#000', color: '#fff' });
      document.body.append(line);
    },
    // The window names its own typeface and emoji where Linux has none.
    [text, textFont(text).replace('system-ui', '"Qirvane UI", "Noto Color Emoji", system-ui')] as const,
  );
  const path = join(mediaFolder, 'line.png');
  // The columns are counted over 640 pixels, so the screenshot must have one pixel for each CSS
  // pixel.
  await page.locator('#line').screenshot({ path });
  const expected = columnsOf(firstFrame(path), 640);
  // Only the columns are compared, so the height at which the line stands doesn't matter, while a
  // word in another place does.
  const columns = columnsOf(await shown(), 640);
  const ink = expected.reduce((sum, column) => sum + column);
  const apart = columns.reduce((sum, column, x) => sum + Math.abs(column - expected[x]!), 0);
  // This makes sure that the browser has drawn the line at all. With next to no ink, the share
  // below would mean nothing.
  expect(ink).toBeGreaterThan(2000);
  expect(apart / ink).toBeLessThan(0.05);
});

it('where nobody is, a cut-out leaves nothing and keeps no film waiting', async () => {
  const path = makeMedia('place.mp4', ...lavfiInput('color=gray:s=320x180:r=10:d=1'), '-pix_fmt', 'yuv420p');
  const [id] = await begin(320, 180, path);
  await page.evaluate((id) => __zaverel.setCutout(__zaverel.addAssetClip(id)!, 'person'), id!);
  // The cut-out is worked out after it is set. The export waits until its result is stored with
  // the file.
  await page.waitForFunction((id) => __zaverel.get().project.assets[id]!.mattes, id!);
  const frames = ffmpeg('-i', await film('nobody.mp4'), '-pix_fmt', 'gray', '-f', 'rawvideo', '-');
  // The cut-out leaves black throughout. The film may be off by up to 2 levels from compression,
  // while the viewer has to show exactly 0 in each colour.
  expect(frames.every((value) => value < 3)).toBe(true);
  await expect.poll(async () => (await shown()).every((value, i) => i % 4 === 3 || value === 0)).toBe(true);
});

it('a jump keeps the picture until that of a moment which wasn’t seen before is there', async () => {
  const files = [
    makeMedia('lime.png', ...lavfiInput('color=lime:s=320x180'), '-frames:v', '1'),
    makeMedia('blue.mp4', ...lavfiInput('color=blue:s=320x180:d=4'), '-pix_fmt', 'yuv420p'),
  ];
  const [lime, blue] = await begin(320, 180, ...files);
  await page.evaluate(
    ([lime, blue]) => {
      __zaverel.addAssetClip(lime!);
      __zaverel.addAssetClip(blue!);
      // The screenshot below takes in whatever lies over the canvas, so nothing is left selected.
      __zaverel.select([]);
    },
    [lime, blue],
  );
  // This looks at the screen as a person would, and not at the viewer's own pixels. The picture is
  // averaged to one pixel, and anything but the two colours is returned as numbers, so that a
  // black or mixed frame shows up in the set.
  const color = async () => {
    const path = join(mediaFolder, 'shot.png');
    await page.locator('[data-pane="preview"] canvas').first().screenshot({ path });
    const [r = 0, g = 0, b = 0] = ffmpeg('-i', path, '-vf', 'scale=1:1', '-pix_fmt', 'rgb24', '-f', 'rawvideo', '-');
    return g > 200 && r + b < 90 ? 'lime' : b > 200 && r + g < 90 ? 'blue' : `${[r, g, b]}`;
  };
  await expect.poll(color).toBe('lime');
  await page.evaluate(() => __zaverel.seek(6));
  const seen = new Set<string>();
  // This ends with blue, or once three different colours were seen. A black frame in between stays
  // in the set and fails the check, which allows nothing but blue after lime.
  while (!seen.has('blue') && seen.size < 3) seen.add(await color());
  expect([...seen].filter((one) => one !== 'lime')).toEqual(['blue']);
});

it('pictures of videos with sound leave the memory with their clips', async () => {
  const talk = makeMedia(
    'long-talk.mp4',
    ...lavfiInput('testsrc2=s=1280x720:d=12'),
    ...lavfiInput('sine=d=12'),
    '-pix_fmt',
    'yuv420p',
  );
  const session = await page.context().newCDPSession(page);
  const megabytes = async () => {
    // Without this, memory that nothing uses any more would still be counted.
    await session.send('HeapProfiler.collectGarbage');
    // What typed arrays hold is in none of the documented sizes.
    const usage: { backingStorageSize?: number } = await session.send('Runtime.getHeapUsage');
    return usage.backingStorageSize! / 1e6;
  };
  const [id] = await begin(1280, 720, talk);
  // The file is imported but has no clip yet, so this is the level that memory has to come back
  // to.
  const before = await megabytes();
  await page.evaluate(async (id) => {
    __zaverel.addAssetClip(id!);
    // This cuts out 0.5 to 1, 1.5 to 2 and so on up to 8. Eight pieces of half a second remain,
    // and a ninth with the rest.
    __zaverel.cutTimeRanges(Array.from({ length: 8 }, (_, i) => ({ start: i + 0.5, end: i + 1 })));
    // The sound has to run: the browser keeps its players then.
    for (let t = 0.1; t < 4; t += 0.5) {
      // The eight stops, from 0.1 to 3.6, fall into one short piece each. Playing for 0.3 seconds
      // from there stays inside it.
      __zaverel.seek(t);
      __zaverel.set({ playing: true });
      await new Promise((resolve) => setTimeout(resolve, 300));
    }
    __zaverel.set({ playing: false });
  }, id);
  // The empty project takes all clips away. If the pictures of the eight pieces stayed, some 72 MB
  // would remain, far above the 30 allowed.
  await begin(1280, 720);
  // Each clip had 9 MB of pictures.
  await expect.poll(megabytes).toBeLessThan(before + 30);
});
