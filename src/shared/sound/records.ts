/** The sound records that a project file holds. */

import { all, flag, key, list, number, numbers, orNull, record, text } from '../shape.ts';
import type { ClipBeats } from './beats.ts';
import type { CleanSettings, VoiceEffect } from './clean.ts';
import type { DuckSettings } from './duck.ts';
import type { WordZoom } from './wordZoom.ts';

export const CLEAN = record<CleanSettings>(
  { mode: key, denoise: number, ...all(flag, 'hum', 'deess', 'level') },
  {
    enhance: number,
    eq: orNull(numbers(5)),
    effect: orNull(record<VoiceEffect>({ id: key, amount: number }, {})),
  },
  { mode: undefined, denoise: 0, hum: false, deess: false, level: false },
);
export const BEATS = record<ClipBeats>(
  { bpm: number, ...all(list(number), 'times', 'strong'), show: key },
  {},
  { bpm: 0, times: undefined, strong: [], show: 'all' },
);
export const DUCK = record<DuckSettings>(all(number, 'amount', 'down', 'up', 'threshold', 'pause'), {
  line: list(numbers(2)),
});
export const WORD_ZOOM = record<WordZoom>(
  {
    style: key,
    amount: number,
    sound: flag,
    words: list(record<WordZoom['words'][number]>({ t: number, text }, {})),
    spans: list(numbers(2)),
    sfx: list(key),
  },
  { plan: text },
  { style: undefined, amount: undefined, sound: false, words: [], spans: [], sfx: [] },
);
