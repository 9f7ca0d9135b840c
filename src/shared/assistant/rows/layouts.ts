/** The tools for photo frames, carousels and split screens. */

import { FRAME_ENTERS, FRAME_STYLES } from '../../layers/photoFrame.ts';
import { BOOL, COLOR_ARG, choice, numWithin, SHARE_ARG, str, strList, TIME_ARGS, type ToolRows } from '../schema.ts';

export const LAYOUT_ROWS = {
  set_photo_frame: {
    ar: 'حط فريم للصورة',
    description:
      'Put a frame round a picture or video clip, or take it off (style none): an instant photo with words under it, taped, pinned, a paper clip, a film strip, inside a phone, torn paper or a sticker; it can lean and drop onto the screen.',
    properties: {
      clip_id: str('a picture or video clip'),
      style: choice(['none', ...FRAME_STYLES]),
      caption: str('words under an instant photo'),
      tilt: numWithin(-15, 15, ' degrees'),
      color: COLOR_ARG,
      enter: choice(FRAME_ENTERS),
    },
    required: ['clip_id', 'style'],
  },
  add_carousel: {
    ar: 'عمل كاروسيل',
    description:
      'A 3D carousel of pictures and videos (media ids) turning round in a ready style (list_effects carousel), with a floor reflection, a glow, and optionally going round the person in the video under it.',
    properties: {
      media_ids: strList('pictures and videos, in order (up to 12)'),
      style: str('carousel style id (default cylinder)'),
      speed: numWithin(0, 3, ' cards a second'),
      reflect: SHARE_ARG,
      glow: SHARE_ARG,
      around_person: { ...BOOL, description: 'go round the person in the video under it' },
      ...TIME_ARGS,
    },
    required: ['media_ids'],
  },
  add_split_screen: {
    ar: 'قسم الشاشة',
    description: 'A split screen showing several pictures or videos at once (list_effects split layouts).',
    properties: { layout: str('layout id'), media_ids: strList('one per cell, in order'), ...TIME_ARGS },
    required: ['media_ids'],
  },
} satisfies ToolRows;
