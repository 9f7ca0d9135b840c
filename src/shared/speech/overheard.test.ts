import { expect, test } from 'vitest';
import { withoutOverheard } from './overheard.ts';

test('what two microphones have heard is said once, by the one that is closer', () => {
  const said = (rank: number, closeness: number) => (text: string, start: number) => ({
    word: { text, closeness },
    start,
    end: start + text.length / 10,
    rank,
  });
  const [own, overheard] = [said(0, 0), said(0, -18)];
  const [guest, host] = [said(1, -2), said(1, -20)];
  const words = [
    ...[
      own('Who', 0),
      host('who?', 0.1),
      overheard('No,', 1),
      guest('No', 1.05),
      overheard('no', 1.2),
      guest('no', 1.3),
    ],
    // Both talk at once, and both hear the next one as well.
    ...[own('Yes', 2), guest('well', 2.1), said(0, -3)('bye', 3), said(1, 0)('bye', 3.1)],
    ...[overheard('0100', 4), guest('0100', 4.35)],
  ];
  expect(withoutOverheard(words).map(({ word, rank }) => `${word.text} ${rank}`)).toEqual([
    ...['Who 0', 'No 1', 'no 1', 'Yes 0', 'well 1', 'bye 0', '0100 1'],
  ]);
});
