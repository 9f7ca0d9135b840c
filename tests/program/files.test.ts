/** Media that are saved anew under their own names, as people do with a logo or a take. */

import { copyFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { ffmpeg, lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { dict } from '#window/i18n/texts/index.ts';
import { startProgram } from './program.ts';

/**
 * Red, green and blue from 0 to 1, as `pickSource` gives them. The middle one is lime because
 * ffmpeg's green has only half the strength and would fall between the two.
 */
const COLORS = { red: [1, 0, 0], lime: [0, 1, 0], blue: [0, 0, 1] };
type Color = keyof typeof COLORS;

/** Each version has another size. */
const LOGOS = { red: '64x64', lime: '32x96', blue: '96x32' };
const logos = (color: Color) =>
  makeMedia(`${color}.png`, ...lavfiInput(`color=${color}:s=${LOGOS[color]}`), '-frames:v', '1');
const takes = (color: Color) =>
  makeMedia(`${color}.mp4`, ...lavfiInput(`color=${color}:s=64x64:d=2`), '-pix_fmt', 'yuv420p');
/**
 * The take lies under the path of the red version itself, so `replace` writes over that file. The
 * logo has a path of its own.
 */
const FILES = { logo: makeMedia('logo.png', ...lavfiInput('color=red:s=64x64'), '-frames:v', '1'), take: takes('red') };

/** The two clips lie beside each other. */
async function expectShown(page: Page, color: Color): Promise<void> {
  // The project is 200 wide and the clips are centred on its halves, so 0.25 and 0.75 hit the
  // middle of each. Before there is a picture the values differ, and the poll asks again.
  const colors = () =>
    page.evaluate(() => [0.25, 0.75].map((u) => __zaverel.preview.pickSource(u, 0.5)?.map((part) => Math.round(part))));
  await expect.poll(colors).toEqual([COLORS[color], COLORS[color]]);
}

/**
 * The paths stay and only the contents change, as when a file is saved over.
 */
function replace(color: Color): void {
  copyFileSync(logos(color), FILES.logo);
  copyFileSync(takes(color), FILES.take);
}

it('shows what files are now, whether they changed while their project was open or closed', async () => {
  const { page, data, end } = await startProgram();
  await page.evaluate(async ({ logo, take }) => {
    await __zaverel.startNewProject({ width: 200, height: 100 });
    for (const [i, id] of (await __zaverel.importPaths([logo, take])).entries()) {
      // Each clip gets a track of its own at time 0, so that both show at once. The logo goes to x
      // = -50, the take to x = 50.
      const clip = __zaverel.addAssetClip(id, { newTrack: 'top', time: 0 });
      __zaverel.updateTransform(clip!, { x: i * 100 - 50 });
    }
  }, FILES);
  await expectShown(page, 'red');
  replace('lime');
  // This stands for coming back to the window, which is when the open project has to look at its
  // files again.
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await expectShown(page, 'lime');
  await page.evaluate(() => __zaverel.saveNow());
  await end();

  // The program has ended by now, so only the next start can notice this change.
  replace('blue');
  const again = await startProgram(data);
  const sizes = () =>
    again.page.evaluate(() =>
      Object.values(__zaverel.get().project.assets).map(({ width, height }) => `${width}x${height}`),
    );
  // The logo's new size has to arrive too, not just its colour.
  await expect.poll(sizes).toEqual([LOGOS.blue, '64x64']);
  await expectShown(again.page, 'blue');
});

it('makes a film of what files are by then, and none without a file that has only just gone', async () => {
  // The test before this one leaves the blue versions behind.
  replace('red');
  const { page } = await startProgram();
  const film = join(mediaFolder, 'film.mp4');
  await page.evaluate(async (logo) => {
    __zaverel.setLang('en');
    await __zaverel.startNewProject({ width: 200, height: 100 });
    const [id = ''] = await __zaverel.importPaths([logo]);
    __zaverel.addAssetClip(id);
  }, FILES.logo);
  // Exports with the dialog and waits for the text `end`. It closes the dialog and waits until it
  // is gone, so that the next call can't find the text of this one.
  const exportFilm = async (end: string) => {
    await page.evaluate((filePath) => {
      answerDialog({ canceled: false, filePath });
      __zaverel.set({ exportOpen: true });
    }, film);
    await page.keyboard.press('Enter');
    await page.getByText(end).waitFor();
    await page.evaluate(() => __zaverel.set({ exportOpen: false }));
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  };

  // The window stays in front all the time. What stands there now is narrow.
  replace('lime');
  await exportFilm(dict.exportDone.en);
  // One row from the middle of the film, with one byte for each of 200 columns, so that `row[x]`
  // is the brightness at x.
  const row = ffmpeg(
    '-i',
    film,
    '-vf',
    'scale=200:100,crop=200:1:0:50',
    '-frames:v',
    '1',
    '-pix_fmt',
    'gray',
    '-f',
    'rawvideo',
    '-',
  );
  // The lime logo is 32 by 96 and fills the height of 100, so it covers about 83 to 117, of which
  // only 100 is probed. At the old square size it would reach from 50 to 150 and cover 60 and 140
  // as well.
  expect([20, 60, 100, 140, 180].map((x) => row[x]! > 100)).toEqual([false, false, true, false, false]);

  // No focus event follows, so the export has to find out by itself that the file is gone.
  rmSync(FILES.logo);
  await exportFilm(dict.exportFileGone.en);
});
