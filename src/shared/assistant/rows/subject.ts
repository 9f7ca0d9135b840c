/** The tools that know who is in the picture: cutting out, following and holding still. */

import { BOOL, CLIP_ARG, choice, SHARE_ARG, str, type ToolRows, VIDEO_ARG } from '../schema.ts';

export const SUBJECT_ROWS = {
  cut_out: {
    ar: 'شال الخلفية',
    description:
      'Remove the background of a video or picture clip, keeping the people (person) or the main subject (subject); null puts the background back. Worked out on this computer, can take a while.',
    properties: { clip_id: CLIP_ARG, keep: { type: ['string', 'null'], enum: ['person', 'subject', null] } },
    required: ['clip_id', 'keep'],
  },
  chroma_key: {
    ar: 'شال الشاشة الخضرا',
    description: 'Take out a green or blue screen (color "green", "blue" or #rrggbb); off takes the key away.',
    properties: { clip_id: CLIP_ARG, color: str('green, blue or #rrggbb'), strength: SHARE_ARG, off: BOOL },
    required: ['clip_id'],
  },
  behind_person: {
    ar: 'حط حاجة ورا الشخص',
    description:
      'Put a layer (text, icon, picture…) behind the person of the video under it, so the person stands in front of it.',
    properties: {
      clip_id: str('the layer'),
      on: { type: 'boolean', description: 'put it behind (true) or bring it back in front (false)' },
    },
    required: ['clip_id', 'on'],
  },
  follow_face: {
    ar: 'خلّى حاجة تتبع الوش',
    description:
      'Make a layer (text, icon, sticker) follow the face in the video under it; off stops it. The face is tracked on this computer.',
    properties: { clip_id: str('the layer that follows'), off: BOOL },
    required: ['clip_id'],
  },
  lock_face: {
    ar: 'ثبّت الوش',
    description:
      'Keep the face of a video clip in place in the frame (centre, or steady where it is), the picture moving round it and zoomed just enough to hide its edges; off stops it.',
    properties: { clip_id: VIDEO_ARG, mode: choice(['centre', 'steady']), smooth: SHARE_ARG, off: BOOL },
    required: ['clip_id'],
  },
} satisfies ToolRows;
