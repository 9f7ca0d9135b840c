/** The names of the caption looks, and the shelves that galleries put them on. */

import { CAPTION_TEMPLATES, type CaptionLook } from '#shared/text/captionTemplates.ts';
import type { TextKey } from '#window/i18n/index.ts';

export const TEMPLATE_LABEL: Readonly<Record<CaptionLook, TextKey>> = {
  pop: 'tplPop',
  box: 'tplBox',
  type: 'tplType',
  blur: 'tplBlur',
  punch: 'tplPunch',
  rise: 'tplRise',
  wipe: 'tplWipe',
  select: 'tplSelect',
  gold: 'tplGold',
  shine: 'tplShine',
  neon: 'tplNeon',
  stretch: 'tplStretch',
  mix: 'tplMix',
  duo: 'tplDuo',
  modern: 'tplModern',
  glitch: 'tplGlitch',
  stack: 'tplStack',
  outline: 'tplOutline',
};

export const CAPTION_SHELVES = [
  { title: 'wordByWordStyles', looks: CAPTION_TEMPLATES.filter(({ hero }) => !hero) },
  { title: 'heroStyles', looks: CAPTION_TEMPLATES.filter(({ hero }) => hero) },
] as const;
