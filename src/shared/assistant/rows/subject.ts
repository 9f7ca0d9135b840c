/** The tools for the people of a picture. */

import { BOOL, CLIP_ARG, numWithin, SHARE_ARG, str, type ToolRows } from '../schema.ts';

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
  skin: {
    ar: 'حسّن البشرة',
    description:
      'Face and skin: smooth and brighten the skin of the people in a video or picture clip (the skin tone is measured on their faces on this computer; eyes, lips, hair, clothes and background are left alone). smooth and brighten are 0..1; off takes it away.',
    properties: {
      clip_id: CLIP_ARG,
      smooth: numWithin(0, 1, ' (default 0.5)'),
      brighten: numWithin(0, 1, ' (default 0.2)'),
      off: BOOL,
    },
    required: ['clip_id'],
    isSlow: true,
  },
} satisfies ToolRows;
