/*
 * Cuts a title into three touching parts and checks that its marks, decoration, karaoke and wave
 * run on as if it were one clip. The expected values come from the title made before the cuts.
 * Each part goes through wholeOf first, because titleMoment counts from the start of the clip it
 * is given.
 */
import { expect, test } from 'vitest';
import { wholeOf } from '#shared/layers/whole.ts';
import { createProject, newClip } from '#shared/project.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import { cutSpans } from '#shared/timeline/cutting.ts';
import { titleMoment } from './moment.ts';

test('marks and decorations of a title continue over a cut', () => {
  const text: TextStyle = {
    ...DEFAULT_TEXT,
    content: 'Save 50% on everything today',
    marks: { words: [0, 1], kind: 'marker', color: '#ffd400' },
    deco: { kind: 'stars', color: '#ffd400' },
    karaoke: '#ffd400',
    wave: { height: 0.1, speed: 1 },
  };
  const anim = { in: { id: 'fade', duration: 0.5 }, out: { id: 'fade', duration: 0.5 } };
  const title = newClip({ kind: 'text', name: '', trackId: 'v', start: 10, duration: 6, text, anim });
  const draft = { ...createProject(), clips: { [title.id]: title } };
  for (const at of [12, 14]) cutSpans(draft, () => [{ start: at, end: at }]);

  const parts = Object.values(draft.clips);
  expect(parts.map((part) => part.start)).toEqual([10, 12, 14]);
  for (const t of [10.1, 10.7, 11.9, 12, 12.1, 14, 15.4]) {
    // At a cut the later part counts: 12 picks the part that starts at 12. This needs the parts in
    // order of their start.
    const part = parts.findLast(({ start }) => start <= t)!;
    const { deco, spoken, wave, marks } = titleMoment(title, text, t);
    const seen = titleMoment(wholeOf(draft, part), text, t);
    expect([seen.spoken, seen.wave, ...seen.marks]).toEqual([spoken, wave, ...marks].map((n) => expect.closeTo(n, 6)));
    expect(seen.deco?.since ?? 0).toBeCloseTo(deco?.since ?? 0, 6);
  }
});
