import { afterAll, beforeAll, expect, test } from 'vitest';
import { openPage, type TestPage } from '../gl/page.ts';
import type * as Kit from './kit.tsx';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/bin/kit.tsx');
});
afterAll(() => page.close());

test('a card goes into the folder it is dropped on, and out on the rest of the tab', async () => {
  const places = await page.run(async ({ openBin, drop, pickUp, elementWithText, get }) => {
    await openBin({ id: 'film' }, { id: 'lost', folder: 'gone' });
    const seen: (string | undefined)[] = [];
    for (const target of ['First', 'Second', 'Second', 'lost.mp4', 'lost.mp4']) {
      await drop(elementWithText(target), pickUp('film'));
      seen.push(`${get().project.assets.film?.folder} ${get().past.length}`);
    }
    return seen;
  });
  expect(places).toEqual(['one 1', 'two 2', 'two 2', 'undefined 3', 'undefined 3']);
});

test('dropped files are imported, and those that cannot be are named', async () => {
  const result = await page.run(async ({ openBin, host, asset, drop, elementWithText, get, nextDrawing }) => {
    await openBin({ id: 'film' });
    host.pathForFile = (file) => (file.name === 'web.png' ? '' : `/media/${file.name}`);
    host.probe = async (path) => (path.endsWith('.png') ? asset({ id: path, path, kind: 'image' }) : null);
    const picture = new OffscreenCanvas(1, 1);
    picture.getContext('2d');
    window.fetch = async () => new Response(await picture.convertToBlob());
    const data = new DataTransfer();
    for (const name of ['a.png', 'notes.doc', 'web.png']) data.items.add(new File(['x'], name));
    await drop(elementWithText('First'), data);
    do await nextDrawing();
    while (get().importing > 0);
    const listed = [...document.querySelectorAll('[role=alert] li')].map((line) => line.textContent);
    return { media: Object.keys(get().project.assets), listed: listed.sort() };
  });
  expect(result).toEqual({ media: ['film', '/media/a.png'], listed: ['notes.doc', 'web.png'] });
});

test('a missing file can only be removed', async () => {
  const result = await page.run(async ({ openBin, card, get, nextDrawing }) => {
    await openBin({ id: 'photo', kind: 'image' }, { id: 'lost', kind: 'image', missing: true });
    const clipsAfter = (id: string) => {
      card(id).dispatchEvent(new MouseEvent('dblclick', { bubbles: true }));
      return Object.keys(get().project.clips).length;
    };
    const clips = [clipsAfter('lost'), clipsAfter('photo')];
    const draggable = card('lost').draggable;
    for (const button of card('lost').querySelectorAll('button')) button.click();
    await nextDrawing();
    return { clips, draggable, media: Object.keys(get().project.assets) };
  });
  expect(result).toEqual({ clips: [0, 1], draggable: false, media: ['photo'] });
});
