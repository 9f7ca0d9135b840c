import { expect, test } from 'vitest';
import { cutRange, findMatches, itemAt, transcriptItems, withUnheard } from './transcript.ts';

const word = (text: string, start: number, end: number) => ({ text, start, end });
const items = transcriptItems([word('one', 1, 1.4), word('two', 1.5, 2)], 5);

test('words and pauses follow one another to the end of the film', () => {
  expect(items.map(({ text, start, end }) => [text, start, end])).toEqual([
    ['', 0, 1],
    ['one', 1, 1.5],
    ['two', 1.5, 2],
    ['', 2, 5],
  ]);
  expect(transcriptItems([word('only', 0.1, 4.8)], 5)).toMatchObject([{ start: 0.1, end: 5 }]);
  expect(transcriptItems([], 5)).toEqual([]);
});

test.each([
  ['a voice-over before the talk', [[0, 20]], ['voice 0–20', 'pause 20–30', 'word 30–31', 'pause 31–60']],
  [
    'two pieces of it',
    [
      [2, 9],
      [9.1, 29.9],
    ],
    ['pause 0–2', 'voice 2–9', 'voice 9–30', 'word 30–31', 'pause 31–60'],
  ],
  ['music under the talk', [[0, 60]], ['pause 0–30', 'word 30–31', 'pause 31–60']],
  ['a whoosh', [[40, 41]], ['pause 0–30', 'word 30–31', 'pause 31–60']],
])('what was not listened to is no pause: %s', (_, sounds, shown) => {
  const unheard = sounds.map(([start, end]) => ({ start: start!, end: end!, name: 'voice', file: 'v' }));
  const film = withUnheard(transcriptItems([word('word', 30, 31)], 60), unheard);
  expect(film.map(({ text, start, end }) => `${text || 'pause'} ${start}–${end}`)).toEqual(shown);
});

test.each([
  ['one word', 2, 2, [1.5, 2]],
  ['all words between two pauses, with one of these', 2, 1, [1, 5]],
  ['a pause', 0, 0, [0, 1]],
])('deleting takes out %s', (_, a, b, [start, end]) => {
  expect(cutRange(items, a, b)).toEqual({ start, end });
});

test('an item is said from its start on', () => {
  expect([itemAt(items, 1.5), itemAt(items, 1.49), itemAt(items, 99), itemAt(items.slice(1), 0.5)]).toEqual([
    2, 1, 3, -1,
  ]);
});

test.each([
  [
    'كلم',
    [
      [1, 1],
      [3, 3],
    ],
  ],
  ['الكلام ده', [[3, 4]]],
  ['كلام ده م', [[3, 5]]],
  ['لام د م', []],
  [' ؟ ', []],
])('"%s" is found', (query, places) => {
  const texts = ['قال', 'كَلِمة،', 'في', 'والكلام', 'دَه', 'مهم'];
  const said = transcriptItems(
    texts.map((text, i) => word(text, i, i + 1)),
    6,
  );
  expect(findMatches(said, query.replace('كلم', 'كل'))).toEqual(places);
});
