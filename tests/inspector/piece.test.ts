import { afterAll, beforeAll, expect, test } from 'vitest';
import { openPage, type TestPage } from '../gl/page.ts';
import type * as Kit from './pieceKit.tsx';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/inspector/pieceKit.tsx');
});
afterAll(() => page.close());

test('only the card under the pointer moves', async () => {
  const moving = await page.run(async ({ isMoving, point }) => {
    // Until all of them are drawn.
    while (await isMoving('Big number'));
    point('Rolling', 'pointerover');
    const over = [await isMoving('Rolling'), await isMoving('Big number')];
    point('Rolling', 'pointerout');
    await isMoving('Rolling');
    return [...over, await isMoving('Rolling')];
  });
  expect(moving).toEqual([true, false, false]);
});

test('a card adds the piece that it shows, and the first look is not stored', async () => {
  const [added, card] = await page.run(({ press, piece }) => {
    press('Money');
    const money = piece();
    // The gallery's card of that name stands before the look.
    const looks = document.querySelectorAll<HTMLElement>('[role="radio"]');
    looks[0]!.click();
    return [money, piece()];
  });
  expect(added).toMatchObject({ kind: 'counter', style: 'money', number: 25_000, prefix: '$', suffix: '' });
  expect(card).not.toHaveProperty('style');
});

test('numbers stay within what the piece can show, and a visit to a field is one undo step', async () => {
  const result = await page.run(({ press, piece, type, addUiPieceClip, get }) => {
    press('Ring');
    const steps = get().past.length;
    type('Words', 'N', 'Ne', 'Near');
    const typed = [piece().title, get().past.length - steps];
    type('Percent', '150');
    const ring = piece().number;
    addUiPieceClip('price');
    return { typed, ring };
  });
  const price = await page.run(({ type, piece }) => {
    type('Percent', 'x');
    return piece().number;
  });
  expect({ ...result, price }).toEqual({ typed: ['Near', 1], ring: 100, price: 1 });
});

test('a number that one design can’t show is there again in the next', async () => {
  const numbers = await page.run(({ press, piece }) => {
    press('Big number');
    const designs = [...document.querySelectorAll<HTMLElement>('[role="radio"]')];
    return ['Ring', 'Countdown', 'Rolling'].map((name) => {
      designs.find((chip) => chip.textContent === name)!.click();
      return piece().number;
    });
  });
  expect(numbers).toEqual([100, 5999, 1_250_000]);
});

test('a sound wave says so when the sound that it follows is gone', async () => {
  const chosen = await page.run(({ addUiPieceClip }) => {
    addUiPieceClip('wave', { source: 'deleted' });
    return new Promise<string | undefined>((resolve) =>
      setTimeout(() => resolve(document.querySelector('select')?.selectedOptions[0]?.textContent)),
    );
  });
  expect(chosen).toBe('A clip that is gone');
});

test('the colour of an icon that has only one goes on to the icon in its place', async () => {
  const heart = await page.run(({ addIconClip }) => addIconClip('heart'));
  const colors = await page.run(({ updateIcon, pickColor, IconCanvas, get }, id) => {
    pickColor('Colour', '#ffff00');
    return ['heart', 'circle', 'bell'].map((name) => {
      updateIcon(id, { name });
      const picture = new IconCanvas();
      picture.render({ ...get().project.clips[id]!.icon!, motion: 'none' }, 0, 1080);
      const { width, height } = picture.canvas;
      const { data } = picture.canvas.getContext('2d')!.getImageData(0, 0, width, height);
      const opaque = Array.from({ length: width * height }, (_, i) => [...data.subarray(4 * i, 4 * i + 4)]).filter(
        ([, , , alpha]) => alpha === 255,
      );
      return [...new Set(opaque.map(String))];
    });
  }, heart);
  const yellow = ['255,255,0,255'];
  expect(colors).toEqual([yellow, yellow, yellow]);
});
