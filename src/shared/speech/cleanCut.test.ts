import { expect, test } from 'vitest';
import { analyse, type CleanOptions, DEFAULT_CLEAN_CUT, hearTalk, UNDECIDED, wordsLeft } from './cleanCut.ts';
import { soundLevels } from './testing.ts';

/** Each word is given as its text and the second at which it is heard. */
function talk(lengths: number[], words: [text: string, t: number][] = []) {
  const length = lengths.reduce((sum, one) => sum + one, 0);
  const heard = words.map(([text, t]) => ({ text, t, end: t, p: 1 }));
  return hearTalk(soundLevels(...lengths), [{ start: 0, end: length }], heard, -40);
}

const NOTHING = { pauses: false, fillers: false, repeats: false, noises: false };
const TWO = [
  ['اهلا', 0.2],
  ['بيكم', 9],
] as [string, number][];

function cutsOf(heard: ReturnType<typeof talk>, options: Partial<CleanOptions> = {}) {
  return analyse(heard, { ...DEFAULT_CLEAN_CUT, ...options }).map(({ start, end, kinds }) => {
    return `${start.toFixed(2)}–${end.toFixed(2)} ${kinds.join('+')}`;
  });
}

test.each([
  ['a short pause stays', talk([1, 0.4, 1]), {}, []],
  [
    'a pause leaves room for the words, but not at the ends',
    talk([0, 0.6, 1, 0.6, 1, 0.7]),
    {},
    ['0.00–0.48 pause', '1.72–2.08 pause', '3.32–3.90 pause'],
  ],
  ['silence alone is left alone', talk([0, 3]), {}, []],
  [
    'six hundredths of sound part two pauses',
    talk([1, 0.57, 0.06, 0.6, 1]),
    {},
    ['1.12–1.45 pause', '1.75–2.11 pause'],
  ],
  [
    'a hesitation goes with the short pauses around it',
    talk(
      [1, 0.3, 0.4, 0.3, 1],
      [
        ['و', 0.5],
        ['اااه', 1.4],
        ['كده', 2.1],
      ],
    ),
    {},
    ['1.12–1.88 filler'],
  ],
  [
    'a hesitation goes alone without the pauses',
    talk(
      [1, 0.3, 0.4, 0.3, 1],
      [
        ['و', 0.5],
        ['اااه', 1.4],
        ['كده', 2.1],
      ],
    ),
    { pauses: false },
    ['1.30–1.70 filler'],
  ],
  [
    'a filler word within flowing speech stays',
    talk(
      [3],
      [
        ['ده', 0.2],
        ['يعني', 1],
        ['كلام', 2],
      ],
    ),
    {},
    [],
  ],
  [
    'a filler word beside a pause goes',
    talk(
      [2, 0.3, 1],
      [
        ['ده', 0.2],
        ['يعني', 1],
        ['كلام', 2.4],
      ],
    ),
    {},
    ['0.80–2.18 filler'],
  ],
  [
    'a filler word that was asked about is no filler in the answer',
    talk(
      [2, 0.3, 1],
      [
        ['يعني', 0.2],
        ['ايه', 0.8],
        ['بوكيه؟', 1.4],
        ['يعني', 2.4],
        ['خلفية', 2.9],
      ],
    ),
    {},
    [],
  ],
  [
    'a false start goes',
    talk(
      [2, 0.2, 3],
      [
        ['احنا', 0.1],
        ['رحنا', 1],
        ['احنا', 2.3],
        ['رحنا', 3],
        ['هناك', 4],
      ],
    ),
    {},
    ['0.00–2.08 repeat'],
  ],
  [
    'a click in a pause goes with it',
    talk(
      [1, 0.4, 0.15, 0.45, 1],
      [
        ['اهلا', 0.2],
        ['بيكم', 2.1],
      ],
    ),
    {},
    ['1.12–1.88 noise'],
  ],
  [
    'a tick parts a pause',
    talk(
      [1, 0.4, 0.1, 0.4, 1],
      [
        ['اهلا', 0.2],
        ['بيكم', 2],
      ],
    ),
    {},
    [],
  ],
  [
    'music between words stays',
    talk(
      [1, 0.2, 1.5, 0.2, 1],
      [
        ['اهلا', 0.2],
        ['بيكم', 3.2],
      ],
    ),
    {},
    [],
  ],
  ['without any word, no sound is called noise', talk([1, 0.4, 0.15, 0.4, 1]), {}, []],
  ['nothing is asked for', talk([1, 2, 1], TWO), NOTHING, []],
])('%s', (_, heard, options, cuts) => {
  expect(cutsOf(heard, options)).toEqual(cuts);
});

test('a word can be taken out by hand, and what is put back stays off', () => {
  const heard = talk(
    [3],
    [
      ['one', 0.1],
      ['two', 1.1],
      ['three', 2.1],
    ],
  );
  const options = { ...DEFAULT_CLEAN_CUT, ...NOTHING };
  const taken = { ...UNDECIDED, byHand: [1, 7] };
  const [cut] = analyse(heard, options, taken);
  expect(cut).toMatchObject({ kinds: ['manual'], words: [1], on: true, id: `c${Math.round(cut!.start * 100)}` });
  expect(wordsLeft(heard, [cut!])).toEqual(['one', 'three']);
  const isOn = (start: number, end: number) => analyse(heard, options, { ...taken, kept: [{ start, end }] })[0]!.on;
  expect(isOn(0, cut!.start)).toBe(true);
  expect(isOn(0, cut!.start + 0.01)).toBe(false);
  expect(wordsLeft(heard, analyse(heard, options, { ...taken, kept: [cut!] }))).toEqual(['one', 'two', 'three']);
});

/** dB below the loudest talk, every 10 ms, of a word with a soft syllable in it and a soft end. */
const WORD = [
  { length: 15, level: 0 },
  { length: 12, level: -34 },
  { length: 20, level: -6 },
  { length: 8, level: -24 },
].flatMap(({ length, level }) => Array<number>(length).fill(level));

test.each([
  ['close to the microphone', -18, -100],
  ['at an arm’s length', -30, -100],
  ['far away', -42, -100],
  ['far away in a quiet room', -42, -80],
])('no word is cut that is spoken %s', (_, voice, room) => {
  const starts = [0.8, 1.4, 2, 4.5, 5.1, 8, 8.6];
  const data = Array<number>(1000).fill(room);
  for (const start of starts)
    for (const [i, level] of WORD.entries()) data[Math.round(start * 100) + i] = voice + level;
  const words = starts.map((start, i) => ({ text: `w${i}`, t: start + 0.1, end: start + 0.1, p: 1 }));
  const cuts = analyse(hearTalk({ data, perSecond: 100 }, [{ start: 0, end: 10 }], words, null), DEFAULT_CLEAN_CUT);
  expect(cuts.map(({ start, end }) => [Math.round(start * 100), Math.round(end * 100)])).toEqual([
    [0, 68],
    [267, 438],
    [577, 788],
    [927, 1000],
  ]);
});

test.each([
  [
    'little of it comes back',
    'I cover a lot on my channel but it focuses a lot on AI',
    'a lot on my channel but it focuses',
  ],
  ['a sentence ends between the two', 'I talk about AI. AI is new', 'AI.'],
])('what looks like a false start is left to the user when %s', (_, text, attempt) => {
  const texts = text.split(' ');
  const heard = talk(
    [texts.length],
    texts.map((word, t) => [word, t + 0.2]),
  );
  const [offered, ...others] = analyse(heard, DEFAULT_CLEAN_CUT);
  expect(others).toEqual([]);
  expect(offered).toMatchObject({ kinds: ['repeat'], on: false, isDoubtful: true });
  expect(offered!.words.map((i) => texts[i]).join(' ')).toBe(attempt);
  expect(analyse(heard, DEFAULT_CLEAN_CUT, { ...UNDECIDED, wanted: [offered!] })).toMatchObject([{ on: true }]);
});
