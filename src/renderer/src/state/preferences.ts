/**
 * What the window remembers of its user from one start to the next: a row for each such field of the store.
 * `storage.ts` reads and writes them.
 */

import { BRUSHES, type Brush, DEFAULT_BRUSH } from '#shared/layers/drawing.ts';
import { HANDLES_SHAPE } from '#shared/motion/records.ts';
import { all, amount, colour, flag, idOrName, list, number, oneOf, record, type Shape, text } from '#shared/shape.ts';
import { type MySound, SFX_KINDS } from '#shared/sound/sfx.ts';
import { wasShaded } from '#shared/text/captionTemplates.ts';
import { CAPTION_LOOK_SHAPES, PLAIN_CAPTION } from '#shared/text/records.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { type EditorState, set, useStore } from './core.ts';
import type { UserCurve } from './fields/keys.ts';
import { type CaptionPreset, SAFE_GUIDES } from './fields/text.ts';
import { type Stored, storedFlag, storedJson, storedWord, storedWork } from './storage.ts';

const BRUSH_SHAPE = record<Brush>(
  { brush: oneOf(...BRUSHES), color: colour, ...all(amount, 'size', 'opacity') },
  {},
  DEFAULT_BRUSH,
);
const CURVE_SHAPE = record<UserCurve>(
  { id: idOrName, name: text, bez: HANDLES_SHAPE },
  {},
  { id: undefined, name: '', bez: undefined },
);
const SOUND_SHAPE = record<MySound>(
  { path: text, name: text, kind: oneOf(...SFX_KINDS) },
  {},
  { path: undefined, name: '', kind: undefined },
);
const STORED_PRESET_SHAPE = record<CaptionPreset>(
  {
    ...CAPTION_LOOK_SHAPES,
    id: idOrName,
    ...all(text, 'name', 'fontFamily'),
    ...all(colour, 'color', 'strokeColor'),
    ...all(flag, 'bold', 'italic', 'shadow'),
    ...all(number, 'size', 'stroke'),
  },
  { shadowAsSet: oneOf(true) },
  { ...DEFAULT_TEXT, ...PLAIN_CAPTION, id: undefined, name: '', size: undefined, stroke: 0 },
);
/** Saved looks of earlier versions go on looking as they did. */
const CAPTION_PRESET_SHAPE: Shape<CaptionPreset> = (value, lost) => {
  const preset = STORED_PRESET_SHAPE(value, lost);
  return preset && { ...preset, shadow: preset.shadow || wasShaded(preset, preset.stroke), shadowAsSet: true };
};

type Preference = {
  read: () => Partial<EditorState>;
  keep: (now: EditorState, before: EditorState) => void;
};

function preference<K extends keyof EditorState>(field: K, { read, write }: Stored<EditorState[K]>): Preference {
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
  preference('lang', storedWord('zaverel.lang', 'ar', 'en')),
  preference('meterShown', storedFlag('zaverel.meter')),
  preference('assistantSees', storedFlag('qirvane.aiSeesPictures')),
  preference('keyRows', storedFlag('zaverel.keyRows')),
  preference('keyGraph', storedFlag('zaverel.keyGraph')),
  preference('myCurves', storedWork('zaverel.myCurves', list(CURVE_SHAPE))),
  preference('brush', storedJson('zaverel.brush', BRUSH_SHAPE)),
  preference('lutFavs', storedJson('zaverel.lutFavs', list(text))),
  preference('sfxFavs', storedJson('zaverel.sfxFavs', list(text))),
  preference('mySounds', storedWork('zaverel.mySounds', list(SOUND_SHAPE))),
  preference('captionPresets', storedWork('zaverel.captionPresets', list(CAPTION_PRESET_SHAPE))),
  preference('textOverPicked', storedFlag('qirvane.textOverPicked')),
  preference('fontFavs', storedJson('qirvane.fontFavs', list(text))),
  preference('fontRecent', storedJson('qirvane.fontRecent', list(text))),
  preference('safeMirror', storedFlag('zaverel.safeMirror')),
  preference('safeGuide', storedWord('zaverel.safeGuide', ...SAFE_GUIDES, 'off')),
];

/** Loads what was stored, and stores every change from now on. */
export function keepPreferences(): void {
  for (const { read } of PREFERENCES) set(read());
  useStore.subscribe((now, before) => {
    for (const { keep } of PREFERENCES) keep(now, before);
  });
}
