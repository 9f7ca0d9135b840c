/** A working session from the import of real files to the undo of everything. */

import { rmSync, truncateSync } from 'node:fs';
import { beforeAll, expect, it } from 'vitest';
import { lavfiInput, makeMedia, turnedVideo } from '#main/media/testMedia.ts';
import type { Project } from '#shared/project.ts';
import { faultsIn } from '#shared/testFaults.ts';
import { dict } from '#window/i18n/texts/index.ts';
import { type Program, startProgram } from './program.ts';

const LONGEST_NAME = `${'a'.repeat(246)}.wav`;

let page: Program['page'];
beforeAll(async () => {
  ({ page } = await startProgram());
});

const projectNow = () => page.evaluate(() => __zaverel.get().project);

it('imports what people have, and names what it can’t take', async () => {
  const picture = (size: string) => lavfiInput(`testsrc2=s=${size}:r=30:d=3`);
  const tone = lavfiInput('sine=d=3');
  const paths = [
    turnedVideo('phone.mp4', ...picture('320x180'), ...tone, '-pix_fmt', 'yuv420p'),
    makeMedia('edit.mov', ...picture('320x180'), ...tone, '-c:v', 'prores_ks'),
    makeMedia(
      'new phone.mov',
      ...picture('320x180'),
      '-c:v',
      'libx265',
      '-x265-params',
      'log-level=error',
      '-tag:v',
      'hvc1',
    ),
    makeMedia('voice.wav', ...tone),
    makeMedia('صور العيد/صورة جميلة ١.png', ...lavfiInput('color=teal:s=640x360'), '-frames:v', '1'),
    makeMedia(LONGEST_NAME, ...tone),
  ];
  const damaged = makeMedia('damaged.mp4', ...picture('64x36'));
  truncateSync(damaged, 2000);
  const vanishing = makeMedia('vanishing.mp4', ...picture('64x36'));

  const importing = page.evaluate((paths) => __zaverel.importPaths(paths), [damaged, ...paths, vanishing]);
  // Four files at a time: the last one waits for its turn.
  await page.waitForFunction(() => __zaverel.get().importing > 0);
  rmSync(vanishing);
  const ids = await importing;

  const { assets } = await projectNow();
  expect(ids.map((id) => assets[id]?.path)).toEqual(paths);
  expect(await page.evaluate(() => __zaverel.get().notTaken)).toEqual(['damaged.mp4', 'vanishing.mp4']);
  expect(ids.map((id) => assets[id])).toMatchObject([
    { kind: 'video', width: 180, height: 320 },
    { kind: 'video', codec: 'prores', proxyPath: expect.any(String) },
    { kind: 'video', codec: 'hevc', proxyPath: expect.any(String) },
    { kind: 'audio' },
    { kind: 'image', name: 'صورة جميلة ١.png' },
    { kind: 'audio', name: LONGEST_NAME },
  ]);
});

/** What a user does one after the other; the window's functions are called as its buttons and keys call them. */
const steps: Record<string, () => unknown> = {
  'places every item': () => {
    for (const id of Object.keys(__zaverel.get().project.assets)) __zaverel.addAssetClip(id);
  },
  'adds a title': () => __zaverel.addTextClip('أهلًا'),
  'splits everything at once': () => __zaverel.splitAtPlayhead(true, 1),
  'splits one clip': () => {
    const { clips } = __zaverel.get().project;
    const film = Object.values(clips).find(({ name }) => name === 'edit.mov')!;
    __zaverel.splitAtPlayhead(false, film.start + 1.4, film.id);
  },
  'trims to the playhead': () => {
    const { clips } = __zaverel.get().project;
    const film = Object.values(clips).find(({ name }) => name === 'new phone.mov')!;
    __zaverel.select([film.id]);
    __zaverel.seek(film.start + 0.5);
    __zaverel.trimToPlayhead('left');
  },
  'deletes with ripple': () => {
    const film = Object.values(__zaverel.get().project.clips).find(({ name }) => name === 'edit.mov')!;
    __zaverel.select([film.id]);
    __zaverel.deleteSelection(true);
  },
  'takes time out of every track': () =>
    __zaverel.cutTimeRanges([
      { start: 0.5, end: 0.8 },
      { start: 1.21, end: 2 },
    ]),
  'inserts in between': () => {
    const { assets } = __zaverel.get().project;
    const phone = Object.values(assets).find(({ name }) => name === 'phone.mp4')!;
    __zaverel.addAssetClip(phone.id, { time: 1, insert: true });
  },
  'ramps the speed': () => {
    const film = Object.values(__zaverel.get().project.clips).find(({ name }) => name === 'phone.mp4')!;
    __zaverel.setRamp(film.id, [
      { x: 0, v: 2 },
      { x: 0.5, v: 0.3 },
      { x: 1, v: 2 },
    ]);
  },
  'splits the ramp': () => {
    const film = Object.values(__zaverel.get().project.clips).find(({ ramp }) => ramp)!;
    __zaverel.splitAtPlayhead(false, film.start + film.duration / 3, film.id);
  },
  'nests clips': () => {
    const clips = Object.values(__zaverel.get().project.clips);
    __zaverel.select(clips.filter(({ start }) => start < 2).map(({ id }) => id));
    __zaverel.nestSelection();
  },
  'copies to another sequence': () => {
    __zaverel.selectAll();
    __zaverel.copySelection();
    __zaverel.newSequence({ fps: 25 });
    __zaverel.paste();
  },
  'puts one sequence into another': () => {
    const { seqOrder, seqId } = __zaverel.get().project;
    __zaverel.addNestClip(seqOrder.find((id) => id !== seqId && __zaverel.canNest(id))!);
  },
  'speeds a clip up': () => {
    const film = Object.values(__zaverel.get().project.clips).find(({ kind, nest }) => kind === 'video' && !nest)!;
    __zaverel.setSpeed(film.id, 1.7);
  },
  'goes back to the first sequence and removes a video and its clips': () => {
    const { assets, seqOrder } = __zaverel.get().project;
    __zaverel.openSequence(seqOrder[0]!);
    __zaverel.removeAsset(Object.values(assets).find(({ name }) => name === 'phone.mp4')!.id);
  },
};

/** A project without the time of its last change and what the host makes of its media. */
function workIn(project: Project): object {
  return { ...project, updatedAt: 0, assets: Object.values(project.assets).map(({ path }) => path) };
}

it('edits without a fault, undoes everything and opens again as it was', async () => {
  const before = workIn(await projectNow());
  let last = before;
  for (const [name, step] of Object.entries(steps)) {
    await page.evaluate(step);
    const project = await projectNow();
    expect(faultsIn(project), name).toEqual([]);
    expect(workIn(project), name).not.toEqual(last);
    last = workIn(project);
  }

  await page.evaluate(() => {
    while (__zaverel.get().past.length) __zaverel.undo();
  });
  expect(workIn(await projectNow())).toEqual(before);
  await page.evaluate(async () => {
    while (__zaverel.get().future.length) __zaverel.redo();
    await __zaverel.saveNow();
  });
  expect(workIn(await projectNow())).toEqual(last);
  await page.reload();
  await page.waitForFunction(() => '__zaverel' in globalThis && __zaverel.get().ready);
  expect(workIn(await projectNow())).toEqual(last);
  expect(await page.evaluate(() => __zaverel.get().leftOut)).toEqual([]);
});

it('goes on when panels and dialogs fail, and gets them back', async () => {
  const pane = (name: string) => page.locator(`[data-pane="${name}"]`);
  await page.evaluate(() => __zaverel.set({ selection: JSON.parse('null') }));
  for (const name of ['inspector', 'timeline']) await pane(name).getByText(dict.panelFailed.ar).waitFor();
  await pane('bin').getByText(dict.import.ar).first().waitFor();
  await page.evaluate(() => __zaverel.select([]));
  await page.getByText(dict.panelFailed.ar).first().waitFor({ state: 'detached' });

  await page.evaluate(() => {
    zaverel.listProjects = async () => JSON.parse('[null]');
    __zaverel.set({ projectsOpen: true });
  });
  await page.getByText(dict.dialogFailed.ar).waitFor();
  await page.getByRole('button', { name: dict.close.ar }).last().click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
});
