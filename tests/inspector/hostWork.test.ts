/** The inspector's sections that have the host work for them: transitions with their sounds, and zooming with speech. */

import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { lavfiInput, makeMedia } from '#main/media/testMedia.ts';
import { dict, fill, type TextKey } from '#window/i18n/texts/index.ts';
import { startProgram } from '../program/program.ts';

const TALK = makeMedia(
  'talk.mp4',
  ...lavfiInput('color=navy:s=320x180:r=30:d=6'),
  ...lavfiInput(`aevalsrc='if(between(t,1,2)+between(t,4,5),0.4*sin(1500*t),0)':d=6`),
  ...['-pix_fmt', 'yuv420p'],
);

let page: Page;
let data: string;
beforeAll(async () => {
  ({ page, data } = await startProgram());
  await page.evaluate(async (path) => {
    const [talk] = await __zaverel.importPaths([path]);
    const ids = [0, 6].map((time) => __zaverel.addAssetClip(talk!, { time })!);
    __zaverel.select(ids.slice(1));
  }, TALK);
});

const press = (role: 'radio' | 'button' | 'checkbox', key: TextKey) =>
  page.getByRole(role, { name: dict[key].ar, exact: true }).click();
const isSaid = (key: TextKey, n = 0) => page.getByText(fill(dict[key].ar, n)).waitFor();

const picked = () =>
  page.evaluate(() => {
    const { past, project, selection } = __zaverel.get();
    const { transitionIn, keys } = project.clips[selection[0]!]!;
    const sounds = Object.values(project.clips).filter(({ kind }) => kind === 'audio').length;
    return { transition: transitionIn?.id, length: transitionIn?.duration, sounds, keys, steps: past.length };
  });

it('a transition whose sound can’t be made is not put there, and that is said', async () => {
  const before = await picked();
  const inTheWay = join(data, 'sfx');
  writeFileSync(inTheWay, '');
  await press('radio', 'tr_slideLeft');
  await isSaid('transitionSoundFailed');
  expect(await picked()).toEqual(before);
  rmSync(inTheWay);
});

it('what is chosen faster than its sound is made comes to the cut in its order, each as one step', async () => {
  const { steps } = await picked();
  await press('radio', 'tr_slideLeft');
  await press('radio', 'tr_dipBlack');
  await press('radio', 'speedSlow');
  await expect.poll(picked).toMatchObject({ transition: 'dipBlack', length: 0.8, sounds: 1, steps: steps + 3 });
  await press('checkbox', 'transitionSound');
  await expect.poll(picked).toMatchObject({ transition: 'dipBlack', length: 0.8, sounds: 0 });
});

it('a clip comes closer where its file is heard to talk', async () => {
  await press('button', 'azRun');
  await isSaid('azDone', 2);
  const { keys } = await picked();
  // Where a sound ends is known to a frame.
  const near = (t: number) => expect.closeTo(t, 1);
  expect(keys?.scale?.map(({ t, v }) => [t, v])).toEqual([
    [near(0), 1],
    [near(1), 1],
    [near(1.37), 1.15],
    [near(2), 1.15],
    [near(2.37), 1],
    [near(4), 1],
    [near(4.37), 1.15],
    [near(5), 1.15],
    [near(5.37), 1],
  ]);
});
