/** The sound records that a project file holds. */

import type { WordZoom } from '../motion/wordZoom.ts';
import { all, flag, idOrName, list, number, numbers, orNull, record, text } from '../shape.ts';
import type { ClipBeats } from './beats.ts';
import type { CleanSettings, VoiceEffect } from './clean.ts';
import type { DuckSettings } from './duck.ts';

export const CLEAN_SHAPE = record<CleanSettings>(
  { mode: idOrName, denoise: number, ...all(flag, 'hum', 'deess', 'level') },
  {
    enhance: number,
    eq: orNull(numbers(5)),
    effect: orNull(record<VoiceEffect>({ id: idOrName, amount: number }, {})),
  },
  { mode: undefined, denoise: 0, hum: false, deess: false, level: false },
);
export const BEATS_SHAPE = record<ClipBeats>(
  { bpm: number, ...all(list(number), 'times', 'strong'), show: idOrName },
  {},
  { bpm: 0, times: undefined, strong: [], show: 'all' },
);
export const DUCK_SHAPE = record<DuckSettings>(all(number, 'amount', 'down', 'up', 'threshold', 'pause'), {
  line: list(numbers(2)),
});
export const WORD_ZOOM_SHAPE = record<WordZoom>(
  {
    style: idOrName,
    amount: number,
    sound: flag,
    words: list(record<WordZoom['words'][number]>({ t: number, text }, {})),
    spans: list(numbers(2)),
    sfx: list(idOrName),
  },
  { plan: text },
  { style: undefined, amount: undefined, sound: false, words: [], spans: [], sfx: [] },
);
