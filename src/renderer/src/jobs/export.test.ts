import '#window/state/testing.ts';
import { expect, test } from 'vitest';
import { projectWith } from '#window/state/testing.ts';
import { spanOf } from './export.ts';

test.each([
  ['whole', 10.02, null, { from: 0, total: 301 }],
  ['whole', 10.01, null, { from: 0, total: 300 }],
  ['a part', 60, { start: 20, end: 25 }, { from: 20, total: 150 }],
  ['past the end', 60, { start: 58, end: 70 }, { from: 58, total: 60 }],
  ['nothing', 60, { start: 5, end: 5 }, { from: 5, total: 1 }],
  ['after the end', 60, { start: 70, end: 80 }, { from: 60, total: 1 }],
])('%s of %d seconds: the range %o is %o', (_, duration, range, span) => {
  const project = projectWith([{ id: 'clip', start: 0, duration }]);
  expect(spanOf(project, { range, fps: 30 })).toEqual(span);
});
