/** What the window remembers of its user from one start to the next: a row for each such field of the store. */

import { BRUSHES, type Brush, DEFAULT_BRUSH } from '#shared/layers/drawing.ts';
import { HANDLES } from '#shared/motion/records.ts';
import { all, amount, colour, flag, key, list, number, oneOf, record, text } from '#shared/shape.ts';
import { type MySound, SFX_KINDS } from '#shared/sound/sfx.ts';
import { CAPTION_LOOK, PLAIN_CAPTION } from '#shared/text/records.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { type EditorState, set, useStore } from './core.ts';
import type { UserCurve } from './fields/keys.ts';
import { type CaptionPreset, SAFE_GUIDES } from './fields/text.ts';
import { type Stored, storedFlag, storedJson, storedWord, storedWork } from './storage.ts';

const BRUSH = record<Brush>(
  { brush: oneOf(...BRUSHES), color: colour, ...all(amount, 'size', 'opacity') },
  {},
  DEFAULT_BRUSH,
);
const CURVE = record<UserCurve>({ id: key, name: text, bez: HANDLES }, {}, { id: undefined, name: '', bez: undefined });
const SOUND = record<MySound>(
  { path: text, name: text, kind: oneOf(...SFX_KINDS) },
  {},
  { path: undefined, name: '', kind: undefined },
);
const CAPTION_PRESET = record<CaptionPreset>(
  {
    ...CAPTION_LOOK,
    id: key,
    ...all(text, 'name', 'fontFamily'),
    ...all(colour, 'color', 'strokeColor'),
    ...all(flag, 'bold', 'italic', 'shadow'),
    ...all(number, 'size', 'stroke'),
  },
  {},
  { ...DEFAULT_TEXT, ...PLAIN_CAPTION, id: undefined, name: '', size: undefined, stroke: 0 },
);

type Preference = {
  read: () => Partial<EditorState>;
  keep: (now: EditorState, before: EditorState) => void;
};

function kept<K extends keyof EditorState>(field: K, { read, write }: Stored<EditorState[K]>): Preference {
  return {
    read: () => {
      const value = read();
      return value === undefined ? {} : { [field]: value };
    },
    keep: (now, before) => {
      if (now[field] !== before[field]) write(now[field]);
    },
  };
}

const PREFERENCES: readonly Preference[] = [
  kept('lang', storedWord('zaverel.lang', 'ar', 'en')),
  kept('meterShown', storedFlag('zaverel.meter')),
  kept('assistantSees', storedFlag('qirvane.aiSeesPictures')),
  kept('keyRows', storedFlag('zaverel.keyRows')),
  kept('keyGraph', storedFlag('zaverel.keyGraph')),
  kept('myCurves', storedWork('zaverel.myCurves', list(CURVE))),
  kept('brush', storedJson('zaverel.brush', BRUSH)),
  kept('lutFavs', storedJson('zaverel.lutFavs', list(text))),
  kept('sfxFavs', storedJson('zaverel.sfxFavs', list(text))),
  kept('mySounds', storedWork('zaverel.mySounds', list(SOUND))),
  kept('captionPresets', storedWork('zaverel.captionPresets', list(CAPTION_PRESET))),
  kept('textOverPicked', storedFlag('qirvane.textOverPicked')),
  kept('fontFavs', storedJson('qirvane.fontFavs', list(text))),
  kept('fontRecent', storedJson('qirvane.fontRecent', list(text))),
  kept('safeMirror', storedFlag('zaverel.safeMirror')),
  kept('safeGuide', storedWord('zaverel.safeGuide', ...SAFE_GUIDES, 'off')),
];

/** Gives the store what was kept, and from now on keeps what changes. */
export function keepPreferences(): void {
  for (const { read } of PREFERENCES) set(read());
  useStore.subscribe((now, before) => {
    for (const { keep } of PREFERENCES) keep(now, before);
  });
}
