/** What comes from strangers calls nobody, and what can't be saved keeps the program open. */

import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { chromium } from 'playwright-core';
import { expect, it } from 'vitest';
import { mediaFolder, mountDisk, unmount } from '#main/media/testMedia.ts';
import { type Asset, createProject, newClip, type Project } from '#shared/project.ts';
import { dict } from '#window/i18n/texts/index.ts';
import { WAIT_LIMIT } from '../limits.ts';
import { startProgram } from './program.ts';

/** Its media are addresses, by every way that a project has to name a file. */
function strangersProject(address: string): Project {
  const list = join(mediaFolder, 'list.mp4');
  writeFileSync(
    list,
    ['#EXTM3U', '#EXT-X-TARGETDURATION:1', '#EXTINF:1,', `${address}/part.ts`, '#EXT-X-ENDLIST'].join('\n'),
  );
  const project = { ...createProject('from a stranger'), id: 'strange' };
  const trackId = project.tracks.find((track) => track.kind === 'visual')!.id;
  const video = {
    name: 'film',
    codec: '',
    size: 9,
    kind: 'video',
    duration: 5,
    width: 64,
    height: 36,
    fps: 25,
  } as const;
  const paths: Partial<Asset>[] = [
    { path: `${address}/film.mp4` },
    { path: `concat:${address}/film.mp4` },
    { path: list },
    { path: list, proxyPath: `${address}/copy.mp4`, thumb: `${address}/thumb.jpg` },
  ];
  for (const [i, given] of paths.entries()) {
    const id = `m${i}`;
    project.assets[id] = { ...video, path: '', hasVideo: true, hasAudio: true, ...given, id };
    project.clips[id] = newClip({ id, kind: 'video', name: id, trackId, assetId: id, start: i * 2, duration: 2 });
  }
  return project;
}

it('a stranger’s project has nobody called, neither by the host nor by the window', async () => {
  const calls: (string | undefined)[] = [];
  const server = createServer(({ url }, answer) => {
    calls.push(url);
    answer.end();
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const data = mkdtempSync(join(mediaFolder, 'data-'));
  mkdirSync(join(data, 'projects'));
  writeFileSync(join(data, 'projects', 'strange.json'), JSON.stringify(strangersProject(address)));

  const { page, end } = await startProgram(data);
  expect(await page.evaluate(() => __zaverel.get().project.name)).toBe('from a stranger');
  const asked = await page.evaluate(async (address) => {
    const assets = Object.values(__zaverel.get().project.assets);
    const jobs = assets.flatMap((asset) => [
      zaverel.probe(asset.path),
      zaverel.makeProxy(asset, 'encoded'),
      zaverel.makePeaks(asset),
    ]);
    for (const time of [0, 2, 4, 6]) {
      __zaverel.set({ playhead: time });
      await new Promise((resolve) => setTimeout(resolve, 200));
    }
    // What foreign text could bring, if it got into the page.
    document.body.insertAdjacentHTML(
      'beforeend',
      `<img src="${address}/img" onerror="ran = true"><iframe src="${address}">`,
    );
    const called = await fetch(`${address}/fetch`).then(
      () => true,
      () => false,
    );
    return { jobs: await Promise.all(jobs), called, ran: 'ran' in window };
  }, address);
  expect(asked).toEqual({ jobs: Array(12).fill(null), called: false, ran: false });
  expect(calls).toEqual([]);
  server.close();
  await end();
});

it('the page has the microphone and the fonts, and no more', async () => {
  const { page, end } = await startProgram();
  const states = await page.evaluate(async () => {
    const names = ['microphone', 'local-fonts', 'camera', 'clipboard-read', 'geolocation', 'notifications'];
    const states = names.map(async (name) => [
      name,
      (await navigator.permissions.query({ name: name as 'camera' })).state,
    ]);
    return Object.fromEntries(await Promise.all(states));
  });
  expect(states).toEqual({
    ...{ microphone: 'granted', 'local-fonts': 'granted' },
    ...{ camera: 'denied', 'clipboard-read': 'denied', geolocation: 'denied', notifications: 'denied' },
  });
  await end();
});

it('a closed window comes back with what a full disk didn’t take, until its user decides', async ({
  skip,
  onTestFinished,
}) => {
  const data = mkdtempSync(join(mediaFolder, 'data-'));
  const projects = join(data, 'projects');
  mkdirSync(projects);
  skip(!mountDisk(projects), 'needs root, to make a small disk');
  onTestFinished(() => unmount(projects));
  const filler = join(projects, 'filler');
  const program = await startProgram(data);
  spawnSync('sh', ['-c', 'cat /dev/zero > "$0"', filler]);
  await program.page.evaluate(() => {
    __zaverel.edit((draft) => {
      draft.name = 'dear';
    });
  });

  // Nobody answers the question, as if it were closed.
  const lines = createInterface({ input: program.host.stdout! });
  program.page.close({ runBeforeUnload: true });
  const address = await new Promise<string>((resolve) => {
    lines.on('line', (line) => {
      if (line.startsWith('debugging address ')) resolve(line.slice('debugging address '.length));
    });
  });
  const browser = await chromium.connectOverCDP(address);
  const page = browser.contexts()[0]!.pages()[0]!;
  page.setDefaultTimeout(WAIT_LIMIT);
  await page.getByRole('alert').getByText(dict.saveFailed.ar).waitFor();
  await page.waitForFunction(() => '__zaverel' in globalThis);
  expect(await page.evaluate(() => __zaverel.get().project.name)).toBe('dear');

  rmSync(filler);
  await page.getByRole('alert').waitFor({ state: 'detached' });
  await program.end();
  expect(readdirSync(projects).map((name) => JSON.parse(readFileSync(join(projects, name), 'utf8')).name)).toEqual([
    'dear',
  ]);
});
