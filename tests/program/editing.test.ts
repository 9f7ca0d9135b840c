/** The way from a recording to a film, gone as its users go it: with the mouse, and with keys. */

import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import type { Locator, Page } from 'playwright-core';
import { beforeEach, expect, it } from 'vitest';
import { ffmpeg, lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { dict } from '#window/i18n/texts/index.ts';
import { startProgram } from './program.ts';

type Point = [x: number, y: number];

/** Where nobody speaks in the recording, in seconds. */
const PAUSES = [
  [1, 1.5],
  [2.2, 2.8],
  [3.6, 4],
] as const;
/**
 * ffmpeg's `between` gives 1 inside its range and 0 outside, so the sum is 0 exactly where someone
 * speaks, and `if` then takes the tone.
 */
const QUIET = PAUSES.map(([from, to]) => `between(t,${from},${to})`).join('+');
/**
 * The pauses last 0.5, 0.6 and 0.4 seconds. Of the 5 seconds, 3.5 remain without them, which is
 * 03:15 at 30 frames a second.
 */
const RECORDING = makeMedia(
  'لقاء.mp4',
  ...lavfiInput('color=navy:s=320x180:r=30:d=5'),
  ...lavfiInput(`aevalsrc='if(${QUIET},0,0.4*sin(1500*t))':d=5`),
  ...['-pix_fmt', 'yuv420p'],
);

let page: Page;
// Each test gets a program of its own. The helpers below read `page` when they are called, so they
// work on the current one.
beforeEach(async () => {
  page = (await startProgram()).page;
});

/**
 * The names must match in full, since one label may be part of another. Where the same label
 * stands in several places, `within` narrows the search.
 */
const named = (key: keyof typeof dict, within: Page | Locator = page) =>
  within.getByRole('button', { name: dict[key].ar, exact: true });
const pane = (name: string) => page.locator(`[data-pane="${name}"]`);
const card = () => page.locator('[draggable="true"]', { hasText: 'لقاء.mp4' });

/** The system's next dialog picks this file. */
const pick = (path: string) =>
  page.evaluate((path) => answerDialog({ canceled: false, filePath: path, filePaths: [path] }), path);

/** Waits until the viewer says that the film is that long. */
const isLong = (timecode: string) => page.getByText(`/ 00:00:${timecode}`).waitFor();

async function middleOf(place: Locator): Promise<Point> {
  const { x, y, width, height } = (await place.boundingBox())!;
  return [x + width / 2, y + height / 2];
}

/** A point of the window at a time on the timeline: on the ruler, or on the lowest track with pictures. */
async function at(time: number, where: 'ruler' | 'track'): Promise<Point> {
  // The left edge of this lane stands for time 0, for the ruler too. `pps` turns seconds into
  // pixels: at 100, a time of 1.5 lies 150 pixels to the right. It is read at each call, because
  // the scale may have changed.
  const lane = pane('timeline').locator('[data-kind="visual"] [data-track-id]').last();
  const { x } = (await lane.boundingBox())!;
  const [, y] = await middleOf(where === 'ruler' ? pane('timeline').locator('canvas').first() : lane);
  return [x + time * (await page.evaluate(() => __zaverel.get().pps)), y];
}

async function drag(from: Point, to: Point): Promise<void> {
  await page.mouse.move(...from);
  await page.mouse.down();
  // The pointer goes in five moves, as a drag only begins once it moves with the button down.
  await page.mouse.move(...to, { steps: 5 });
  await page.mouse.up();
}

async function press(...keys: string[]): Promise<void> {
  for (const key of keys) await page.keyboard.press(key);
}

/** Steps that many frames on. */
const frames = (count: number) =>
  press(...Array(Math.floor(count / 10)).fill('Shift+ArrowRight'), ...Array(count % 10).fill('ArrowRight'));

/** Size and length of a film, and how loud each tenth of a second of it is, 0 to 1. */
function examine(film: string) {
  const asked = 'stream=codec_type,width,height,duration';
  const told = execFileSync('ffprobe', ['-v', 'error', '-show_entries', asked, '-of', 'json', film]).toString();
  // One byte for each sample, 1000 a second, with silence at 128. A tenth of a second is 100
  // samples, and a sample of 192 counts as 64 / 128 = 0.5.
  const samples = [...ffmpeg('-i', film, '-vn', '-ac', '1', '-ar', '1000', '-f', 'u8', '-')];
  const loud = Array.from({ length: Math.floor(samples.length / 100) }, (_, tenth) =>
    Math.max(...samples.slice(100 * tenth, 100 * tenth + 100).map((sample) => Math.abs(sample - 128) / 128)),
  );
  return { streams: JSON.parse(told).streams, loud };
}

/** The rows of a film's picture at a time that show something white. */
function whiteRows(film: string, time: number): number[] {
  // Gray has one byte for each pixel, so a row is 320 bytes. This only fits films of 320 by 180.
  const pixels = ffmpeg('-ss', `${time}`, '-i', film, '-frames:v', '1', '-pix_fmt', 'gray', '-f', 'rawvideo', '-');
  return Array.from({ length: 180 }, (_, row) => row).filter((row) =>
    pixels.subarray(row * 320, (row + 1) * 320).some((level) => level > 200),
  );
}

it('someone new makes a film with the mouse', async () => {
  // The answer has to be ready before the click that opens the dialog.
  await pick(RECORDING);
  await named('import').first().click();
  // The card is dropped slightly after the start. The length of exactly five seconds shows that
  // the clip still begins at zero.
  await drag(await middleOf(card()), await at(0.05, 'track'));
  await isLong('05:00');

  // The last pause goes first, because deleting closes the gap and moves all that follows. Had the
  // first one gone first, the pause at 2.2 would lie at 1.7.
  for (const [from, to] of PAUSES.toReversed()) {
    for (const time of [from, to]) {
      await page.mouse.click(...(await at(time, 'ruler')));
      await named('split').click();
    }
    await page.mouse.click(...(await at((from + to) / 2, 'track')));
    await named('delete', pane('timeline')).click();
  }
  await isLong('03:15');

  await named('firstFrame').click();
  await named('text').click();
  await page.getByRole('button', { name: dict.textAdd.ar }).click();
  await page.keyboard.type('أهلًا');
  await page.keyboard.press('Escape');
  // The title stands in the middle of the picture and is dragged 120 pixels down. The double click
  // at its new place opens it again, and the joined words on the timeline show that it is still
  // the same title.
  const [x, y] = await middleOf(pane('preview').locator('canvas'));
  await drag([x, y], [x, y + 120]);
  await page.mouse.dblclick(x, y + 120);
  await page.keyboard.type(' بكم');
  await page.mouse.click(...(await at(0.5, 'track')));
  await pane('timeline').getByText('أهلًا بكم').waitFor();

  const [knobX, knobY] = await middleOf(pane('timeline').getByLabel(dict.fadeIn.ar));
  // The knob's way to the right sets the fade. In the film, the first tenth must be quiet, and all
  // from the seventh on must be loud.
  await drag([knobX, knobY], [knobX + 60, knobY]);

  // The pieces now meet at 1, 1.7 and 2.5, so 3.2 lies in the last one. At double speed its one
  // second becomes half a second, and 03:15 becomes 03:00.
  await page.mouse.click(...(await at(3.2, 'track')));
  await page.getByRole('radio', { name: '2x' }).click();
  await isLong('03:00');
  await named('undo').click();
  await isLong('03:15');
  await named('redo').click();
  await isLong('03:00');

  const film = join(mediaFolder, 'film.mp4');
  await pick(film);
  await named('export').click();
  await named('export', page.getByRole('dialog')).click();
  await page.getByText(dict.exportDone.ar).waitFor();
  const { streams, loud } = examine(film);
  expect(streams).toMatchObject([{ width: 320, height: 180, duration: '3.000000' }, { duration: '3.000000' }]);
  expect(loud[0]).toBeLessThan(0.2);
  expect(Math.min(...loud.slice(6))).toBeGreaterThan(0.3);
  // The title, below the middle.
  expect(whiteRows(film, 1)[0]).toBeGreaterThan(90);
});

it('someone who cuts all day does it by keys', async () => {
  const reaches = (time: number) => page.waitForFunction((time) => __zaverel.get().playhead > time, time);
  await pick(RECORDING);
  await press('Control+I');
  await card().dblclick();
  // `Home` puts the playhead at zero, from where the frames below are counted.
  await press('Enter', 'Escape', 'Home');
  await isLong('05:00');

  // The time in the recording at which the last pause ended. After `Q` the playhead has to stand
  // where the pieces meet, so only the distance from there counts: 30 frames to the first pause,
  // 15 through it, then (2.2 - 1.5) * 30 = 21 to the next.
  let cut = 0;
  for (const [from, to] of PAUSES) {
    await frames(Math.round((from - cut) * 30));
    await press('Control+B');
    await frames(Math.round((to - from) * 30));
    await press('Q');
    cut = to;
  }
  await isLong('03:15');

  // The piece that goes is the last one, which is one second long.
  await press(']', 'Delete');
  await isLong('02:15');
  await press('Control+Z');
  await isLong('03:15');

  await press('Home', 'L', 'L');
  expect(await page.evaluate(() => __zaverel.get().playRate)).toBe(2);
  await reaches(0.3);
  await press('J', 'K');
  expect(await page.evaluate(() => __zaverel.get().playing)).toBe(false);

  // From the start, the down arrow goes from cut to cut: `I` marks 1, and two cuts on `O` marks
  // 2.5. That makes the film 1.5 seconds long.
  await press('Home', 'ArrowDown', 'I', 'ArrowDown', 'ArrowDown', 'O');
  const film = join(mediaFolder, 'part.mp4');
  await pick(film);
  await press('Control+E', 'Enter');
  await page.getByText(dict.exportDone.ar).waitFor();
  // Playing on past 2.5 shows that the keys work again once the export is done.
  await press('Enter', 'Space');
  await reaches(2.6);
  const { streams, loud } = examine(film);
  expect(streams).toMatchObject([{ duration: '1.500000' }, { duration: '1.500000' }]);
  // There is no fade here and the pauses are gone, so each tenth has to be loud.
  expect(Math.min(...loud)).toBeGreaterThan(0.3);
});
