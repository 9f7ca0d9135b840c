import { expect, test } from 'vitest';
import type { ClipAnim } from '../motion/anims.ts';
import { autoMarkWords, markedWords, motionSounds } from './extras.ts';
import { DEFAULT_TEXT, type TextStyle } from './style.ts';

const style = (given: Partial<TextStyle>): TextStyle => ({ ...DEFAULT_TEXT, ...given });

test.each([
  ['the longest word of a short line', 'فكرة جديدة كل يوم', ['جديدة']],
  ['a number before long words', 'Save 50% on everything today', ['50%']],
  ['one word in five, in their order', 'اتعلم ازاي تصور فيديو احترافي بالموبايل بتاعك في ٧ خطوات', ['بالموبايل', '٧']],
  ['the earlier of equals', 'بيتنا بيتكم', ['بيتنا']],
  ['nothing that says nothing', 'هو اللي في إلى أنا, and the', []],
])('%s is worth marking', (_, content, marked) => {
  const words = content.split(' ');
  expect(autoMarkWords(content).map((index) => words[index])).toEqual(marked);
});

test('marks are counted once, in the order of the words, and only where there still is a word', () => {
  const marks = { words: [4, 2, -1, 2, 0], kind: 'color', color: '#ffffff' } as const;
  expect(markedWords(style({ content: 'one\ttwo\n three', marks: { ...marks, words: [...marks.words] } }))).toEqual([
    0, 2,
  ]);
});

test.each<[string, ClipAnim | undefined, Partial<TextStyle>, [string, number][]]>([
  [
    'typing in and out',
    { in: slot('typewriter', 1), out: slot('typewriter', 1) },
    {},
    [
      ['typing-3s', 0],
      ['typing-1s', 2],
    ],
  ],
  ['a fall', { in: slot('drop', 1) }, {}, [['hit-thud', 0.7]]],
  [
    'an animation that moves parts, and one that moves all',
    { in: slot('wordsUp', 9), out: slot('spin', 9) },
    {},
    [
      ['swipe-up', 0],
      ['swipe-quick', 0],
    ],
  ],
  [
    'marks and a decoration, once the words are there',
    { in: slot('fade', 1) },
    { marks: { words: [1, 0], kind: 'marker', color: '' }, deco: { kind: 'confetti', color: '' } },
    [
      ['whoosh-soft', 0],
      ['marker-stroke', 1],
      ['pop-cork', 1],
      ['marker-stroke', 1.18],
    ],
  ],
  [
    'nothing at the very end',
    { in: slot('drop', 9) },
    { deco: { kind: 'of a later version' as 'dust', color: '' } },
    [['hit-thud', 2.1]],
  ],
])('%s can be heard', (_, anim, given, sounds) => {
  const planned = motionSounds(style({ content: 'one two', ...given }), anim, 3);
  expect(planned.map(({ sfx, at }) => [sfx, Math.round(at * 100) / 100])).toEqual(sounds);
});

function slot(id: string, duration: number) {
  return { id, duration };
}
