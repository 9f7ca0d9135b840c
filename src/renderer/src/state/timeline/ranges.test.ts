import '../testing.ts';
import { beforeEach, it } from 'vitest';
import * as store from '../store.ts';
import { type EditCase, expectEdit, openThreeClips } from '../testTimeline.ts';

beforeEach(openThreeClips);

it.each<EditCase>([
  [
    'ranges',
    () =>
      store.cutTimeRanges(
        [
          { start: 11, end: 20 },
          { start: 1, end: 5 },
        ],
        0.1,
      ),
    '0-1@0 1-4@1 6-7@0',
  ],
  [
    'touching ranges are one',
    () =>
      store.cutTimeRanges([
        { start: 0, end: 2 },
        { start: 2, end: 9 },
      ]),
    '1-3@0',
  ],
])('%s', (_, act, expected) => expectEdit(act, expected));
