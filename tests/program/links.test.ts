/** A shared link, from pasting it to the whole file, with the mouse and over a restart. */

import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { SERVER, sharedFiles } from '#main/links/testServer.ts';
import { lavfiInput, makeMedia } from '#main/media/testMedia.ts';
import { startProgram } from './program.ts';

const FILM = readFileSync(
  makeMedia('film.mp4', ...lavfiInput('testsrc2=s=320x180:d=20'), '-b:v', '2M', '-movflags', '+faststart'),
);

it('lists a link, plays its film while it comes, and carries on with it after a restart', async () => {
  // The first download breaks off near the beginning, and no other gets anything before the program has ended.
  sharedFiles['/film.mp4'] = { bytes: FILM, breaks: [100_000, 0, 0, 0] };
  const { page, data, end } = await startProgram();
  await page.evaluate(() => __zaverel.setLang('en'));
  await page.getByRole('button', { name: 'From a link' }).click();
  await page.keyboard.type(`${SERVER}/film.mp4`);
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: /^Put the chosen/ }).click();
  const path = await page.waitForFunction(() => Object.values(__zaverel.get().project.assets)[0]?.path);

  const seconds = await page.evaluate(
    async (path) => {
      const video = document.createElement('video');
      video.src = __zaverel.mediaUrl(path!);
      video.currentTime = 18;
      await new Promise((resolve) => video.addEventListener('seeked', resolve));
      return video.currentTime;
    },
    await path.jsonValue(),
  );
  expect(seconds).toBe(18);
  expect(await page.evaluate(() => __zaverel.comingAssets(__zaverel.get().project.assets).length)).toBe(1);
  await page.evaluate(() => __zaverel.saveNow());
  await end();

  const again = await startProgram(data);
  const file = () => again.page.evaluate(() => Object.values(__zaverel.get().project.assets)[0]);
  await expect.poll(async () => (await file())?.strip).toBeDefined();
  expect((await file())?.cloud?.pending).toBe(false);
  expect(readFileSync((await file())!.path).equals(FILM)).toBe(true);
});
