/** A project whose media lie on a network drive that hangs now and then. */

import { mkdirSync, mkdtempSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { hangFolder, lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { startProgram } from './program.ts';

/**
 * Gives false for a file that is there, its `unusable` value for one that is missing, and
 * undefined as long as `missing` hasn't been set.
 */
const media = (page: Page) =>
  page.evaluate(() =>
    Object.values(__zaverel.get().project.assets).map(({ missing, unusable }) => missing && unusable),
  );

it('saves, ends and starts while the drive hangs, and has the media again once it answers', async ({ skip }) => {
  const drive = join(mediaFolder, 'nas');
  mkdirSync(drive);
  const film = makeMedia('nas/film.mp4', ...lavfiInput('testsrc2=s=320x180:d=20'), '-pix_fmt', 'yuv420p');
  const logos = ['a', 'b', 'c'].map((name) =>
    makeMedia(`nas/${name}.png`, ...lavfiInput('color=red:s=64x64'), '-frames:v', '1'),
  );
  const late = makeMedia('nas/late.png', ...lavfiInput('color=blue:s=64x64'), '-frames:v', '1');
  // The second start below uses this data folder again, so it is made for this test alone.
  const { page, data, end } = await startProgram(mkdtempSync(join(mediaFolder, 'data-')));
  await page.evaluate(
    async (paths) => {
      for (const id of await __zaverel.importPaths(paths)) __zaverel.addAssetClip(id);
      await __zaverel.saveNow();
    },
    [film, ...logos],
  );

  // The files had to be made and imported before this. The function that comes back lets the drive
  // answer again, and is missing where no hanging drive can be made.
  let free = hangFolder(drive);
  skip(!free, 'needs root, to make a drive that hangs');
  try {
    // As often as people come back to the window.
    for (let i = 0; i < 5; i++) await page.evaluate(() => dispatchEvent(new Event('focus')));
    await page.evaluate(() => {
      __zaverel.edit((draft) => {
        draft.name = 'still saved';
      });
      return __zaverel.saveNow();
    });
    const [file = ''] = readdirSync(join(data, 'projects'));
    expect(JSON.parse(readFileSync(join(data, 'projects', file), 'utf8')).name).toBe('still saved');
    // These are the film and the three logos.
    await expect.poll(() => media(page)).toEqual(Array(4).fill('silent'));
    expect(await end()).toBe(0);

    const again = await startProgram(data);
    expect(await again.page.evaluate(() => __zaverel.get().project.name)).toBe('still saved');
    // What is imported now waits.
    await again.page.evaluate((path) => {
      // The braces keep the promise from being returned. Otherwise `evaluate` would wait for an
      // import that can't end while the drive hangs.
      __zaverel.importPaths([path]);
    }, late);
    // There are still four: the new picture isn't among the media before the drive answers.
    await expect.poll(() => media(again.page)).toEqual(Array(4).fill('silent'));
    free!();
    // This keeps the `finally` block from freeing the drive a second time.
    free = null;
    await expect.poll(() => media(again.page)).toEqual([false, false, false, false, undefined]);
    await again.end();
  } finally {
    // This also runs after a failed check, so that the folder doesn't stay hanging for whatever
    // uses it next.
    free?.();
  }
});

it('ends while a film is on its way to a drive that hangs', async ({ skip }) => {
  const drive = join(mediaFolder, 'stick');
  mkdirSync(drive);
  const { page, end } = await startProgram();
  await page.evaluate(
    (filePath) => {
      answerDialog({ canceled: false, filePath });
      const title = __zaverel.addTextClip();
      // An hour of film keeps the export busy until the drive hangs and the program is ended.
      __zaverel.updateClip(title!, { duration: 3600 });
      __zaverel.set({ exportOpen: true });
    },
    join(drive, 'film.mp4'),
  );
  await page.keyboard.press('Enter');
  // The file has to exist first, so that the drive hangs in the middle of writing and not before
  // it.
  await expect.poll(() => readdirSync(drive)).toHaveLength(1);
  const free = hangFolder(drive);
  skip(!free, 'needs root, to make a drive that hangs');
  try {
    // The film is given up when it is asked about.
    await page.evaluate(() => answerDialog({ response: 0 }));
    await end();
  } finally {
    free?.();
  }
});
