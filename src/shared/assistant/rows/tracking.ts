/** The tools for what moves with something in a video. */

import { BOOL, choice, NUM, SHARE_ARG, str, type ToolRows, VIDEO_ARG } from '../schema.ts';

export const TRACKING_ROWS = {
  pin_to_surface: {
    ar: 'لزّق على سطح',
    description:
      "Pin a clip (a picture, a video, a text) onto a flat surface in the video under it — a screen, a sign, a wall — whose four corners are followed through the video and the clip drawn onto them in perspective. Corners as fractions of the video's picture (0,0 top-left): top-left, top-right, bottom-right, bottom-left, seen at the playhead (seek first). off: true unpins.",
    properties: {
      clip_id: str('the clip to pin'),
      corners: { type: 'array', items: NUM, description: 'eight numbers: x and y of the four corners' },
      video_id: str('the video clip with the surface (default: the one under it)'),
      off: BOOL,
    },
    required: ['clip_id'],
  },
  retouch_face: {
    ar: 'ظبط الوش',
    description:
      'Retouch the face in a video clip, following it as it moves (each amount 0..1): bigger eyes, brighter eyes, whiter teeth, a colour on the lips, a slimmer face, a smaller nose; off: true takes it all off. The first time the face is read through the clip, which takes a moment.',
    properties: {
      clip_id: str('a video clip with a face'),
      eyes: SHARE_ARG,
      eye_light: SHARE_ARG,
      teeth: SHARE_ARG,
      lips: SHARE_ARG,
      slim: SHARE_ARG,
      nose: SHARE_ARG,
      lip_color: str('#rrggbb'),
      off: BOOL,
    },
    required: ['clip_id'],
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
  stabilise: {
    ar: 'ثبّت اهتزاز الكاميرا',
    description:
      "Take the shake out of a hand-held video clip: the camera's movement is measured on this computer and the picture follows a smoothed path (wanted moves stay), zoomed just enough to hide its edges. strength 0..1 (default 0.5); off stops it.",
    properties: { clip_id: VIDEO_ARG, strength: SHARE_ARG, off: BOOL },
    required: ['clip_id'],
  },
} satisfies ToolRows;
