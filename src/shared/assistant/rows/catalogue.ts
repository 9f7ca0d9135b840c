/** The tools that list what the other tools can use: effects and icons. */

import { choice, num, str, type ToolRows } from '../schema.ts';

export const EFFECT_KINDS = [
  'captions',
  'text_templates',
  'animations',
  'motions',
  'sounds',
  'ui',
  'glass',
  'text3d',
  'carousel',
  'split',
  'eases',
] as const;

export const CATALOGUE_ROWS = {
  list_effects: {
    ar: 'شاف المؤثرات',
    description:
      "The ids that the other tools take: captions (looks for add_captions), text_templates (the person's own saved ones for add_text_template, often none), animations (in and out moves for set_animation), motions (for apply_motion), sounds (for add_sound_effect), ui (kinds and styles for add_ui_piece), glass (for add_glass), text3d (materials and motions for add_text3d), carousel (styles for add_carousel), split (layouts for add_split_screen), eases (curves for set_keyframes). Without kind, everything.",
    properties: { kind: choice(EFFECT_KINDS) },
  },
  search_icons: {
    ar: 'دوّر على أيقونة',
    description:
      'Find animated line icons by English words. Returns icon names for add_icon; the ones marked own_motion have a motion made for them.',
    properties: { query: str('words to look for'), limit: num('how many (default 30)') },
    required: ['query'],
  },
} satisfies ToolRows;
