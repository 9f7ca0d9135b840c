/** The tools for what clips look and sound like. */

import { TRANSITIONS } from '../../motion/transitions.ts';
import {
  CLIP_ARG,
  NUM,
  numWithin,
  SHARE_ARG,
  str,
  strList,
  TIME_ARGS,
  TITLES_STAY,
  type ToolRows,
  VOLUME_ARG,
} from '../schema.ts';

export const TRANSITION_KINDS: readonly string[] = TRANSITIONS.map(({ id }) => id);

const BOTH_WAYS = numWithin(-1, 1);

/** What a colour correction sets, besides its look. */
export const COLOR_SETTINGS = {
  exposure: BOTH_WAYS,
  contrast: BOTH_WAYS,
  saturation: BOTH_WAYS,
  vibrance: BOTH_WAYS,
  temp: numWithin(-1, 1, ', warm (+) / cool (-)'),
  tint: BOTH_WAYS,
  highlights: BOTH_WAYS,
  shadows: BOTH_WAYS,
  whites: BOTH_WAYS,
  blacks: BOTH_WAYS,
  vignette: BOTH_WAYS,
  sharpen: SHARE_ARG,
  grain: SHARE_ARG,
  fade: SHARE_ARG,
};

export const CLIP_ROWS = {
  set_clip: {
    ar: 'غيّر كليب',
    description: `Change a clip, and those in clip_ids in the same way: opacity 0..1, scale (1 = fitted whole into the frame; a 16:9 video fills a 9:16 frame at 3.17), x / y in project pixels from the centre, rotation in degrees, volume (1 = as recorded, 0 silent, up to 4), speed (0.1..8; the later clips on its track move along), fade_in / fade_out seconds of sound. What is animated keeps its movement and changes as a whole, and ducked music stays ducked. A clip that was cut has several parts: other_parts_unchanged names those that are still as they were. ${TITLES_STAY}`,
    properties: {
      clip_id: CLIP_ARG,
      opacity: SHARE_ARG,
      scale: numWithin(0.01, 20),
      x: NUM,
      y: NUM,
      rotation: NUM,
      volume: VOLUME_ARG,
      speed: numWithin(0.1, 8),
      fade_in: NUM,
      fade_out: NUM,
      clip_ids: strList('more clips that change in the same way, such as the parts of a talk or all captions'),
    },
    required: ['clip_id'],
    needsMore: true,
  },
  set_color: {
    ar: 'لوّن كليب',
    description:
      'Colour-correct a video or picture clip. Each setting is -1..1 (0 = untouched; sharpen, grain and fade 0..1). look puts one of the ready looks on it (see list_looks); null takes the look off.',
    properties: {
      clip_id: CLIP_ARG,
      ...COLOR_SETTINGS,
      look: { type: ['string', 'null'] },
      look_strength: SHARE_ARG,
    },
    required: ['clip_id'],
    needsMore: true,
  },
  list_looks: {
    ar: 'شاف اللوكات',
    description: 'The ready colour looks (key and name) that set_color can put on a clip.',
  },
  add_adjustment_layer: {
    ar: 'ضاف طبقة تلوين',
    description: 'An adjustment layer: a colour look (list_looks) over everything under it for a stretch of time.',
    properties: { look: str('look key'), ...TIME_ARGS },
    required: [],
  },
  set_transition: {
    ar: 'حط انتقال',
    description:
      'Put a transition at the start of each given clip (where it meets the clip before it), or take it off with kind null.',
    properties: {
      clip_ids: strList('clip ids'),
      kind: { type: ['string', 'null'], enum: [...TRANSITION_KINDS, null] },
      duration: numWithin(0.1, 3, ' seconds (default 0.5)'),
      sound: { type: 'boolean', description: 'add a whoosh on an audio track' },
    },
    required: ['clip_ids', 'kind'],
    isSlow: true,
  },
} satisfies ToolRows;
