/** A voice-over, recorded from the browser's own microphone, which beeps once a second. */

import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { mediaFolder, mountDisk, unmount } from '#main/media/testMedia.ts';
import { dict } from '#window/i18n/texts/index.ts';
import { type Program, startProgram } from './program.ts';

/** Records from the second second of the film on, until the playhead has come to 3.5 s. */
async function record(page: Program['page']): Promise<void> {
  await page.evaluate(() => {
    __zaverel.setLang('en');
    __zaverel.setRecSettings({ countdown: false });
    __zaverel.seek(2);
  });
  await page.getByRole('button', { name: 'Record voice' }).click();
  await page.getByRole('button', { name: 'Record', exact: true }).click();
  await page.waitForFunction(() => __zaverel.get().playhead > 3.5);
}

/** Waits until some of a running recording is on disk: a crash loses what came since. */
async function hasBegun(data: string, name: string): Promise<void> {
  const folder = join(data, 'recordings');
  const size = () => {
    const file = readdirSync(folder, { recursive: true, encoding: 'utf8' }).find((path) =>
      path.endsWith(`${name}.part`),
    );
    return file ? statSync(join(folder, file)).size : 0;
  };
  await expect.poll(size).toBeGreaterThan(100_000);
}

async function takes(page: Program['page']) {
  const { clips, assets } = await page.evaluate(() => __zaverel.get().project);
  return Object.values(clips).map(({ assetId = '', start, duration }) => ({ ...assets[assetId]!, start, duration }));
}

/** The loudest sample of a 16-bit file, where 1 is full scale. */
function peakOf(path: string): number {
  const file = readFileSync(path);
  let peak = 0;
  for (let at = 44; at < file.length; at += 2) peak = Math.max(peak, Math.abs(file.readInt16LE(at)));
  return peak / 32767;
}

it('is on the timeline where its recording began, also when the window was closed in the middle of it', async () => {
  const { page, data, end } = await startProgram();
  await record(page);
  await page.keyboard.press('Space');
  await page.waitForFunction(() => __zaverel.get().recPhase === 'idle');
  const [first] = await takes(page);
  const length = await page.evaluate(() => __zaverel.get().playhead - 2);
  expect(first).toMatchObject({ name: 'Voice 1.wav', start: 2, codec: 'pcm_s16le' });
  expect(Math.abs(first!.duration - length)).toBeLessThan(0.3);
  expect(peakOf(first!.path)).toBeGreaterThan(0.1);

  await page.getByRole('button', { name: 'Close' }).click();
  await record(page);
  await end();

  const again = await startProgram(data);
  const [, second] = await takes(again.page);
  expect(second).toMatchObject({ name: 'Voice 2.wav', start: 2 });
  expect(second?.missing).toBeFalsy();
  expect(second!.duration).toBeGreaterThan(1.2);
  expect(peakOf(second!.path)).toBeGreaterThan(0.1);
});

it('is heard in time by a page that is busy', async () => {
  const { page } = await startProgram();
  await record(page);
  const heard = await page.evaluate(async () => {
    const { mic } = __zaverel;
    const framesSoFar = () => mic.soFar()!.parts.reduce((sum, [left]) => sum + left.length, 0);
    const before = framesSoFar();
    const from = performance.now();
    while (performance.now() < from + 4000) {
      const turn = performance.now();
      while (performance.now() < turn + 250);
      await new Promise((resolve) => setTimeout(resolve));
    }
    return (framesSoFar() - before) / mic.soFar()!.rate;
  });
  expect(heard).toBeGreaterThan(3);
});

it('is in the media when its window or its program was killed in the middle of it', async () => {
  const { page, data, host, crash, end } = await startProgram();
  await record(page);
  await hasBegun(data, 'Voice 1.wav');
  const next = await crash();
  await next.getByText(dict.foundTakes.en).waitFor();
  await record(next);
  await hasBegun(data, 'Voice 2.wav');
  await end(() => host.kill('SIGKILL'));

  const again = await startProgram(data);
  await again.page.waitForFunction(() => Object.values(__zaverel.get().project.assets)[1]?.missing === false);
  const found = Object.values(await again.page.evaluate(() => __zaverel.get().project.assets));
  expect(found.map(({ name }) => name)).toEqual(['Voice 1.wav', 'Voice 2.wav']);
  for (const { duration, path } of found) {
    expect(duration).toBeGreaterThan(0.5);
    expect(peakOf(path)).toBeGreaterThan(0.1);
  }
});

it('waits while no disk has room for it, and is saved once there is some', async ({ skip, onTestFinished }) => {
  const data = mkdtempSync(join(mediaFolder, 'data-'));
  const takesFolder = join(data, 'recordings');
  mkdirSync(takesFolder);
  skip(!mountDisk(takesFolder), 'needs root, to make a small disk');
  onTestFinished(() => unmount(takesFolder));
  const filler = join(takesFolder, 'filler');
  const { page, host, end } = await startProgram(data);
  spawnSync('sh', ['-c', 'cat /dev/zero > "$0"', filler]);
  await record(page);
  await page.keyboard.press('Space');
  await page.getByText('The recording is not saved yet').waitFor();

  // Nobody answers the question, which gives nothing up.
  host.kill('SIGTERM');
  await page.waitForTimeout(2000);
  rmSync(filler);
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.waitForFunction(() => __zaverel.get().recPhase === 'idle');
  const [take] = await takes(page);
  expect(take).toMatchObject({ name: 'Voice 1.wav', start: 2 });
  expect(peakOf(take!.path)).toBeGreaterThan(0.1);
  expect(await end()).toBe(0);
});
