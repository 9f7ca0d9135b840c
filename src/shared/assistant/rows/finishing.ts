/** The tools for the whole film: its format, its colours, skin, a steady camera, and no gaps. */

import {
  BOOL,
  CLIP_ARG,
  choice,
  NUM,
  num,
  numWithin,
  SHARE_ARG,
  str,
  TIME_ARGS,
  TITLES_STAY,
  type ToolRows,
  VIDEO_ARG,
} from '../schema.ts';

export const FINISHING_ROWS = {
  set_project: {
    ar: 'غيّر مقاس الكادر',
    description:
      "Set the film's frame size and frame rate: an aspect (with the short side kept, or the other side following the width or height given), or a width and height in pixels. Titles, cards, captions and logos go along with the frame. So do videos and photos that were enlarged to fill it; the others keep their scale, which is 1 where they are fitted whole. cropped names those of which less is seen now, with the shares of their width and height that lie outside, and black_around those with black beside them: set_clip mends both. Look at a frame afterwards.",
    properties: { aspect: choice(['9:16', '16:9', '1:1', '4:5']), width: NUM, height: NUM, fps: NUM },
    needsMore: true,
  },
  add_adjustment_layer: {
    ar: 'ضاف طبقة تلوين',
    description: 'An adjustment layer: a colour look (list_looks) over everything under it for a stretch of time.',
    properties: { look: str('look key'), ...TIME_ARGS },
    required: [],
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
  stabilise: {
    ar: 'ثبّت اهتزاز الكاميرا',
    description:
      "Take the shake out of a hand-held video clip: the camera's movement is measured on this computer and the picture follows a smoothed path (wanted moves stay), zoomed just enough to hide its edges. strength 0..1 (default 0.5); off stops it.",
    properties: { clip_id: VIDEO_ARG, strength: SHARE_ARG, off: BOOL },
    required: ['clip_id'],
  },
  close_gaps: {
    ar: 'قفل الفراغات',
    description: `Close empty stretches on a track: the one at time, or, without time, every gap on the track, so its clips follow one another. Other tracks stay as they are. ${TITLES_STAY}`,
    properties: { track_id: str('track id'), time: num('a moment inside the gap to close') },
    required: ['track_id'],
  },
} satisfies ToolRows;
