import { expect, test } from 'vitest';
import { analyse, DEFAULT_CLEAN_CUT, hearTalk, UNDECIDED } from '#shared/speech/cleanCut.ts';
import { soundLevels } from '#shared/speech/testing.ts';
import { cutsByWord, flowOf, paragraphsOf, stayingWords, switchCut, toggleWord, wordsBesideCut } from './review.ts';

const words = ['we', 'went', 'ummm', 'to', 'the', 'sea'].map((text, i) => ({
  text,
  t: [0.2, 1.2, 3, 4.1, 5.1, 6.1][i]!,
  end: 0,
  p: 1,
}));
/** A second for each word; "ummm" has a pause on each side. */
const talk = hearTalk(soundLevels(2, 0.8, 0.6, 0.6, 3, 2), [{ start: 0, end: 9 }], words, -40);
const cutsWith = (decisions = UNDECIDED, options = DEFAULT_CLEAN_CUT) => analyse(talk, options, decisions);

test('a cut that was switched off stays off when the settings change, until it is switched on', () => {
  const [filler] = cutsWith();
  const off = switchCut(UNDECIDED, filler!, false);
  const [still] = cutsWith(off, { ...DEFAULT_CLEAN_CUT, padding: 0.3 });
  expect(still).toMatchObject({ kinds: ['filler'], on: false });
  expect(switchCut(off, still!, true)).toEqual(UNDECIDED);
});

test('a word is taken out and put back by pressing it, or with its cut', () => {
  const press = (decisions = UNDECIDED, word = 4) =>
    toggleWord(decisions, word, cutsByWord(cutsWith(decisions)).get(word), talk, DEFAULT_CLEAN_CUT);
  const taken = press();
  const cut = cutsByWord(cutsWith(taken)).get(4)!;
  expect(cut).toMatchObject({ kinds: ['manual'], on: true });
  expect(press(taken)).toEqual(UNDECIDED);
  expect(switchCut(taken, cut, false)).toEqual(UNDECIDED);
  expect(press(press(UNDECIDED, 2), 2)).toEqual(UNDECIDED);
});

test('a word beside a pause that was kept can be taken out', () => {
  const pause = cutsWith().at(-1)!;
  const kept = switchCut(UNDECIDED, pause, false);
  const taken = toggleWord(kept, 5, undefined, talk, DEFAULT_CLEAN_CUT);
  expect(cutsByWord(cutsWith(taken)).get(5)).toMatchObject({ kinds: ['manual'], on: true });
});

test('a doubtful cut is made when it is wanted, until it isn’t', () => {
  const texts = ['I', 'talk', 'about', 'AI.', 'AI', 'is', 'new'];
  const said = texts.map((text, i) => ({ text, t: i + 0.2, end: 0, p: 1 }));
  const heard = hearTalk(soundLevels(texts.length), [{ start: 0, end: texts.length }], said, -40);
  const cutIn = (decisions = UNDECIDED) => analyse(heard, DEFAULT_CLEAN_CUT, decisions)[0]!;
  const wanted = toggleWord(UNDECIDED, 3, cutIn(), heard, DEFAULT_CLEAN_CUT);
  expect([cutIn().on, cutIn(wanted).on]).toEqual([false, true]);
  expect(toggleWord(wanted, 3, cutIn(wanted), heard, DEFAULT_CLEAN_CUT)).toEqual(UNDECIDED);
});

test('a cut is read with the words beside it', () => {
  const cuts = cutsWith();
  const staying = stayingWords(talk, cutsByWord(cuts));
  expect(wordsBesideCut(talk, staying, cuts[0]!)).toEqual({ before: 'we went', after: 'to the sea' });
  expect(wordsBesideCut(talk, staying, cuts[1]!)).toEqual({ before: 'to the sea', after: '' });
  const off = switchCut(UNDECIDED, cuts[0]!, false);
  expect(wordsBesideCut(talk, stayingWords(talk, cutsByWord(cutsWith(off))), cuts[0]!).after).toBe('to the sea');
});

test('a long talk falls into paragraphs, which hold every word and every pause once', () => {
  const said = Array.from({ length: 200 }, (_, i) => ({ text: `w${i}`, t: i + 0.2, end: 0, p: 1 }));
  const long = hearTalk(
    soundLevels(
      ...Array<number>(200)
        .fill(0.5)
        .flatMap((half) => [half, half]),
    ),
    [{ start: 0, end: 200 }],
    said,
    -40,
  );
  const cuts = analyse(long, { ...DEFAULT_CLEAN_CUT, repeats: false });
  const paragraphs = paragraphsOf(long);
  expect(paragraphs.map((paragraph) => paragraph.words.length)).toEqual([60, 60, 60, 20]);
  const flow = paragraphs.flatMap((paragraph) => flowOf(paragraph, long, cuts));
  expect(flow).toEqual(said.flatMap((_, i) => [i, cuts[i]!]));
});
