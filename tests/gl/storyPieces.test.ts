/** Social screens, charts and articles: what is written on them at each moment, and where. */

import { afterAll, beforeAll, expect, test } from 'vitest';
import type { PieceKind, UiPiece } from '#shared/layers/piece.ts';
import { ARTICLE_STYLES, CHART_STYLES, UI_KINDS } from '#shared/pieces/kinds.ts';
import { chatMessages } from '#shared/pieces/timing.ts';
import { defaultUiPiece } from '#shared/pieces/words.ts';
import { openPage, type TestPage } from './page.ts';
import type * as Kit from './pieceKit.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/pieceKit.ts');
});
afterAll(() => page.close());

const piece = (kind: PieceKind, look: Partial<UiPiece> = {}): UiPiece => ({ ...defaultUiPiece(kind, 'en'), ...look });
const lines = (...all: string[]) => ({ items: all.join('\n') });
/**
 * All shots go to the page in one call, and the texts come back in the order of the shots.
 */
const written = (...shots: Kit.Shot[]) => page.run((kit, shots) => shots.map(kit.writtenTexts), shots);
const textsOf = (runs: Kit.WrittenText[] = []) => runs.map(({ text }) => text);

const PASTED = 'words that somebody has pasted '.repeat(20);

test('nothing is written beyond a card’s sides, however long it is', async () => {
  // Without a space in it, this can't be wrapped between words.
  const address = `https://example.org/${'a'.repeat(200)}`;
  const long = { title: PASTED, text: address, extra: PASTED, number: 4_821_000_000 };
  const talk = lines(PASTED, `> ${address}`, `${PASTED} | ${PASTED}`, `> ${PASTED}`);
  const rows = lines(...Array.from({ length: 12 }, (_, i) => `${PASTED}: ${1_234_567_890 + i}`));
  const pieces = [
    ...(['chatScreen', 'post', 'notifs', 'pinned'] as const).map((kind) => piece(kind, { ...long, ...talk })),
    ...CHART_STYLES.map((style) => piece('chart', { ...long, ...rows, style, prefix: '$' })),
    ...ARTICLE_STYLES.map((style) => piece('article', { ...long, ...talk, style })),
  ];
  // Seven seconds is late in the clip of eight that writtenTexts draws.
  const all = await written(...pieces.map((piece) => ({ piece, t: 7 })));
  for (const [i, runs] of all.entries()) {
    const { kind, style } = pieces[i]!;
    // This also guards the next two checks: without any runs the smallest left would be Infinity
    // and the largest right -Infinity, and both would pass.
    expect.soft(runs.length, kind).toBeGreaterThan(3);
    expect.soft(Math.min(...runs.map(({ left }) => left)), `${kind} ${style}`).toBeGreaterThan(0);
    expect.soft(Math.max(...runs.map(({ right }) => right)), `${kind} ${style}`).toBeLessThan(1);
    // The first four pieces are no charts, so this covers the first four chart styles. The number
    // is that of the twelfth row, 1,234,567,890 + 11. Joining without spaces makes it whole again
    // where it is drawn digit by digit.
    if (kind === 'chart' && i < 8) expect.soft(textsOf(runs).join('')).toContain('$1,234,567,901');
  }
});

test('a chat types one’s own messages letter by letter, and keeps the newest in sight', async () => {
  // One letter to a reader, but five code points that are joined. Cutting between them would show
  // single people for a moment.
  const family = '👩‍👩‍👧';
  const chat = piece(
    'chatScreen',
    lines('first', `> ${family.repeat(4)}`, ...Array<string>(12).fill('more'), 'newest'),
  );
  // The second message is the one marked as one's own. It is typed from typing until at, in a clip
  // as long as that of writtenTexts.
  const [, { typing, at } = { typing: 0, at: 0 }] = chatMessages(chat, 8);
  // Twelve moments from 2/14 to 13/14 of the typing time, so neither its very start nor the
  // sending is hit.
  const moments = Array.from({ length: 12 }, (_, i) => typing + ((at - typing) * (i + 2)) / 14);
  const typed = (await written(...moments.map((t) => ({ piece: chat, t })))).map((runs) => runs.at(-1)?.text);
  // Whole families only, but also none at all, so the next line has to check that the message does
  // get typed to its end.
  expect(typed).toEqual(typed.map(() => expect.stringMatching(new RegExp(`^(${family})*$`, 'u'))));
  expect(typed.at(-1)).toBe(family.repeat(4));

  const [end] = await written({ piece: chat, t: 7.6 });
  const newest = end!.find(({ text }) => text === 'newest')!;
  // Shares of the card's height, counted from the top: the newest message stands near the bottom
  // although fourteen came before it.
  expect(newest.y).toBeGreaterThan(0.8);
  expect(newest.y).toBeLessThan(0.9);
});

test('notifications push the older ones down, and the fifth is gone', async () => {
  const notifs = piece('notifs', { ...lines('one', 'two', 'three', 'four', 'five', 'six'), extra: '' });
  const [none, first, all] = await written(...[0.2, 1.2, 7].map((t) => ({ piece: notifs, t })));
  expect([textsOf(none), textsOf(first)]).toEqual([[], ['one']]);
  expect(textsOf(all)).toEqual(['three', 'four', 'five', 'six']);
  // The older ones are drawn first, so each following text must stand higher and the newest on
  // top. The sort works on an array of its own, as map makes a new one.
  expect(all!.map(({ y }) => y)).toEqual(all!.map(({ y }) => y).sort((a, b) => b - a));
});

test('a tap adds a like, and pins the comment', async () => {
  // Gives post at 3 and 5 seconds, then pinned at 3 and 5, the order in which the results are
  // taken apart below. The tap falls between the two times.
  const shots = (['post', 'pinned'] as const).flatMap((kind) => {
    const liked = piece(kind, { number: 342, extra: '' });
    return [3, 5].map((t) => ({ piece: liked, t }));
  });
  // Digits are drawn one by one, so with spaces between the texts 342 reads as 3 4 2.
  const [post, tapped, comment, pinned] = (await written(...shots)).map((runs) => textsOf(runs).join(' '));
  expect(post).toContain('3 4 2');
  expect(tapped).toContain('3 4 3');
  expect(comment).not.toContain('Pinned');
  expect(pinned).toContain('Pinned');
  expect(pinned).toContain('3 4 3');
});

const MONTHS = Array.from({ length: 12 }, (_, i) => new Date(2000, i).toLocaleString('en', { month: 'long' }));

test('twelve months stand whole below their columns, and the line runs through no number', async () => {
  // Neighbours differ a lot, which makes the line steep beside the numbers.
  const values = [10, 90, 12, 50, 90, 50, 11, 95, 30, 60, 20, 55];
  const year = lines(...MONTHS.map((month, i) => `${month}: ${values[i]}`));
  const [bars, curve] = ['bar', 'line'].map((style) => piece('chart', { ...year, style, title: '' }));
  const { labels, crossed } = await page.run(
    ({ writtenTexts, UiCanvas }, { bars, curve }) => {
      const picture = new UiCanvas();
      // A picture of its own is needed, since writtenTexts only records the letters and draws
      // none. Time, length and side must equal those used there, or the places wouldn't fit.
      picture.render(curve!, 7, 8, 1080);
      const { canvas } = picture;
      // The share of the side that a chart's card takes. It has to agree with the size in uiSpec,
      // as writtenTexts divides by that and this multiplies it back.
      const [w, h] = [0.9 * 1080, 0.8 * 1080];
      const isCrossed = ({ left, right, y }: Kit.WrittenText) => {
        // A strip as wide as the number and about 10 pixels high, which ends at the height where
        // the number is written.
        const at = [(canvas.width - w) / 2 + left * w, (canvas.height - h) / 2 + (y - 0.012) * h] as const;
        const { data } = canvas.getContext('2d')!.getImageData(...at, (right - left) * w, 0.012 * h);
        // A pixel counts as the line when its blue is more than 110 above its red.
        return Array.from({ length: data.length / 4 }, (_, i) => 4 * i).some((i) => data[i + 2]! - data[i]! > 110);
      };
      const numbers = writtenTexts({ piece: curve!, t: 7 }).filter(({ text }) => /^\d+$/.test(text));
      return {
        labels: writtenTexts({ piece: bars!, t: 7 }).map(({ text }) => text),
        crossed: numbers.map((run) => isCrossed(run)),
      };
    },
    { bars, curve },
  );
  expect(labels).toEqual(expect.arrayContaining(MONTHS));
  // Comparing with one false for each value also makes sure that all twelve numbers were found.
  expect(crossed).toEqual(values.map(() => false));
});

test('a long headline says that it goes on', async () => {
  const [article] = await written({ piece: piece('article', { title: PASTED }), t: 1 });
  expect(textsOf(article).filter((text) => text.endsWith('…'))).toHaveLength(1);
});

test('a pasted paragraph stands whole in rows that can be read', async () => {
  const paragraph = 'The river rises in summer and leaves its mud on the fields. '.repeat(4).trim();
  const [article] = await written({ piece: piece('article', { title: 'News', items: paragraph }), t: 1 });
  const rows = article!.filter(({ text }) => paragraph.includes(text));
  // Joined by spaces the rows must give the paragraph again, so no word may be lost, split or
  // written twice.
  expect(rows.map(({ text }) => text).join(' ')).toBe(paragraph);
  expect(rows.length).toBeGreaterThan(3);
});

test('a single side bar is slim, and bars begin where reading does', async () => {
  // Only the first bar has a height, so the violet pixels tell where the first column stands. The
  // label's script decides the direction of reading.
  const bars = (label: string) => piece('chart', { ...lines(`${label}: 10`, 'b: 0'), accent2: '#7b5cff' });
  const single = piece('chart', { ...lines('only: 5'), style: 'hbar' });
  const [english, arabic, slim] = await page.run(
    ({ drawPiece }, pieces) =>
      pieces.map((piece) => {
        const context = drawPiece({ piece, t: 3.4 });
        const { width, height } = context.canvas;
        const { data } = context.getImageData(0, 0, width, height);
        // These limits take in the violet #7b5cff, which is 123, 92 and 255.
        const violet = Array.from({ length: width * height }, (_, i) => i).filter(
          (i) => data[4 * i]! < 190 && data[4 * i + 1]! < 170 && data[4 * i + 2]! > 240,
        );
        const rows = violet.map((i) => Math.floor(i / width));
        // The mean place of the violet pixels, as a share of the layer's width.
        const x = violet.reduce((sum, i) => sum + (i % width), 0) / violet.length / width;
        return { x, high: (Math.max(...rows) - Math.min(...rows)) / height };
      }),
    [bars('a'), bars('أ'), single],
  );
  // With one digit, toBeCloseTo allows less than 0.05 of difference. The first bar stands left of
  // the middle in English and as far right of it in Arabic.
  expect(english!.x).toBeCloseTo(0.3, 1);
  expect(arabic!.x).toBeCloseTo(0.7, 1);
  expect(slim!.high).toBeGreaterThan(0.05);
  expect(slim!.high).toBeLessThan(0.15);
});

const STORIES = UI_KINDS.filter(({ group }) => ['social', 'chart', 'article'].includes(group)).map(({ kind }) => kind);

test('no layer cuts its card off as it comes in', async () => {
  const pieces = STORIES.filter((kind) => kind !== 'notifs').map((kind) => piece(kind));
  const edges = await page.run(
    ({ drawPiece }, pieces) =>
      pieces.map((piece) => {
        // At 0.05 seconds the card is still coming in.
        const context = drawPiece({ piece, t: 0.05 });
        const { width, height } = context.canvas;
        const alphaAt = (y: number) => context.getImageData(Math.round(width / 2), y, 1, 1).data[3]!;
        // A ratio, since the whole card may still be faint: the layer's last row must have less
        // than half the opacity found at 70% of its height.
        return alphaAt(height - 1) / alphaAt(Math.round(0.7 * height));
      }),
    pieces,
  );
  for (const [i, edge] of edges.entries()) expect.soft(edge, pieces[i]!.kind).toBeLessThan(0.5);
});

test('a story that has been told is drawn once', async () => {
  const drawings = await page.run(
    ({ UiCanvas }, pieces) =>
      pieces.map((piece) => {
        const picture = new UiCanvas();
        // The return value says whether anything was drawn anew. One canvas gets all three times,
        // because it has to remember what it shows.
        return [8, 8.02, 8.3].map((t) => picture.render(piece, t, 9, 300));
      }),
    STORIES.map((kind) => piece(kind, { speed: 1.3 })),
  );
  expect(drawings).toEqual(STORIES.map(() => [true, false, false]));
});
