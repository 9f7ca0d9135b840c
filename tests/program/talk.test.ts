/** The talk of a film, which is heard, captioned and cut by its words. */

import { renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { startProgram } from './program.ts';
import { installRecogniser } from './recogniser.ts';

/** The words of the film: a tone at the beginning of each second. */
const WORDS = ['أول', 'كلمة،', 'وبعدها', 'التانية.', 'وكمان', 'واحدة'];

it('is written over the film, and what is cut from its text is gone from the film and the captions', async () => {
  const data = join(mediaFolder, 'talk');
  installRecogniser(data, WORDS);
  // At first it is still being built.
  const recogniser = join(data, 'bin/whisper-cli');
  const report = join(data, 'report.json');
  renameSync(recogniser, `${recogniser}.unfinished`);
  writeFileSync(report, JSON.stringify({ progress: 0.4, builder: process.pid }));
  vi.stubEnv('ZAVEREL_SPEECH_REPORT', report);
  const film = makeMedia(
    'talk.mp4',
    ...lavfiInput('testsrc2=s=320x180:r=25:d=6'),
    ...lavfiInput(`aevalsrc='0.4*sin(1500*t)*lt(mod(t,1),0.4)':d=6`),
  );
  const { page } = await startProgram(data);
  await page.evaluate(async (path) => {
    __zaverel.setLang('en');
    const [id = ''] = await __zaverel.importPaths([path]);
    __zaverel.addAssetClip(id);
  }, film);
  const lines = () =>
    page.evaluate(() =>
      Object.values(__zaverel.get().project.clips)
        .filter(({ fromSpeech }) => fromSpeech)
        .map(({ text, start }) => [text?.content, Math.round(start * 25)]),
    );

  await page.getByRole('button', { name: 'Captions', exact: true }).click();
  await page.getByText('Qirvane is getting ready to hear speech… 40%').waitFor();
  renameSync(`${recogniser}.unfinished`, recogniser);
  await page.getByRole('button', { name: 'Add captions (6 lines)' }).click();
  expect(await lines()).toEqual(WORDS.map((word, i) => [word.replace(/[،.]/, ''), i * 25]));

  await page.getByRole('button', { name: 'Edit by text' }).click();
  const item = (text: string) => page.locator('[data-item]', { hasText: text });
  await item('كلمة').hover();
  await page.mouse.down();
  await item('وبعدها').hover();
  await page.mouse.up();
  expect(await page.evaluate(() => __zaverel.get().playhead)).toBe(1);
  await page.keyboard.press('Delete');
  // The pause after the words went with them.
  await expect.poll(lines).toEqual([
    ['أول', 0],
    ['التانية', 25],
    ['وكمان', 50],
    ['واحدة', 75],
  ]);
  await expect.poll(() => page.locator('[data-item]').allInnerTexts()).toHaveLength(8);

  await item('وكمان').dblclick();
  await page.keyboard.type('كمان');
  await page.keyboard.press('Enter');
  await item('كمان').waitFor();
  expect((await lines())[2]).toEqual(['كمان', 50]);
  await page.keyboard.press('Control+KeyZ');
  await item('وكمان').waitFor();
  expect((await lines())[2]).toEqual(['وكمان', 50]);

  // What a cut does to other tracks is said before it is made.
  const music = makeMedia('music.wav', ...lavfiInput('sine=440:d=4'));
  const musicTrack = await page.evaluate(async (path) => {
    const [id = ''] = await __zaverel.importPaths([path]);
    const clip = __zaverel.addAssetClip(id) ?? '';
    __zaverel.updateClip(clip, { start: 0 });
    return __zaverel.get().project.clips[clip]!.trackId;
  }, music);
  await item('وكمان').click();
  await page.getByText(/so they will skip.*music\.wav/).waitFor();
  await page.evaluate((id) => __zaverel.toggleTrack(id, 'locked'), musicTrack);
  await item('وكمان').click();
  await page.getByText('Locked tracks are not cut').waitFor();
  expect(await page.getByText('so they will skip').count()).toBe(0);
});
