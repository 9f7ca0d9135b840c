/** The tools that look at pictures, and make the film look like them. */

import { BOOL, choice, num, numWithin, str, TARGET_ARG, type ToolRows } from '../schema.ts';

const REFERENCE_ARG = str('a reference of the board');

export const REFERENCE_ROWS = {
  list_references: {
    ar: 'شاف الريفرنسات',
    description:
      "The pictures on the project's reference board (id, name, file). match_reference and look_at take these ids.",
  },
  match_reference: {
    ar: 'طابق ريفرنس',
    description:
      'Give a clip (or the whole video: target "video") the colours and light of a reference. Name the reference one way: reference_id (from list_references), path (a picture or a video file on the disk; for a video, video_time picks one moment, otherwise six moments along it are used), or from_clip (another clip of the timeline, as it looks now). Everything is measured on this computer; the result is a colour node called "مطابقة" that the person can adjust (matching again rewrites it). The playhead is moved onto the clip, since the frame there is what is measured.',
    properties: {
      target: TARGET_ARG,
      reference_id: REFERENCE_ARG,
      path: str('absolute path of a picture or video file'),
      video_time: num('seconds into the video file'),
      from_clip: str('the id of another clip to look like'),
      what: choice(['both', 'light', 'colour'], 'both (default), only the light, or only the colours'),
      keep_skin: { ...BOOL, description: 'leave the skin of the people in the clip as it is (clips only)' },
      strength: numWithin(0, 1, ' (default 1)'),
    },
    required: ['target'],
    isSlow: true,
  },
  auto_balance: {
    ar: 'ظبط الألوان تلقائي',
    description:
      'Tidy a clip\'s (or the whole video\'s) picture with no reference: darkest and brightest parts to near black and white, most of a colour cast taken out. Written as a colour node called "ظبط تلقائي".',
    properties: { target: TARGET_ARG },
    required: ['target'],
  },
  look_at: {
    ar: 'بصّ على الصورة',
    description:
      'See a picture: what "viewer" shows now (or at `time`, timeline seconds), a "reference" of the board (reference_id), or a "file" on the disk (path: a picture, or a video — six moments of it in one picture, which is also added to the reference board). The picture comes back for you to look at. It leaves the person\'s computer, so use it only when they ask you to look or to judge by eye; it is refused when they have switched this off.',
    properties: {
      what: choice(['viewer', 'reference', 'file']),
      time: num('timeline seconds (viewer)'),
      reference_id: REFERENCE_ARG,
      path: str('absolute path (file)'),
    },
    required: ['what'],
    isSlow: true,
    onlyShows: true,
  },
} satisfies ToolRows;
