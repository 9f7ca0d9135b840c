/** The tools that follow faces and surfaces. */

import { WORD_ZOOM_STYLES } from '../../motion/wordZoom.ts';
import { BOOL, choice, NUM, numWithin, SHARE_ARG, str, strList, type ToolRows } from '../schema.ts';

export const FACES_ROWS = {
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
  zoom_on_words: {
    ar: 'عمل زووم على كلمات',
    description:
      'Zoom the picture in on the face at chosen spoken words of a video clip (its speech is heard first), as keyframes: a quick punch, a smooth push, or a punch with a shake; words given as they are said, or "auto" to pick the important ones; "none" takes the zoom off.',
    properties: {
      clip_id: str('a video clip with speech'),
      words: strList('the words to zoom on'),
      auto: { type: 'boolean', description: 'pick the important words' },
      none: { type: 'boolean', description: 'take the zoom off' },
      style: choice(WORD_ZOOM_STYLES),
      amount: numWithin(5, 60, ' percent closer'),
      sound: { type: 'boolean', description: 'a sound at each zoom' },
    },
    required: ['clip_id'],
    isSlow: true,
  },
} satisfies ToolRows;
