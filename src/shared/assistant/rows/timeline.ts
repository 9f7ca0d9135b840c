/** The tools that read and cut the timeline, and what every editor does with clips. */

import { TRANSITIONS } from '../../motion/transitions.ts';
import {
  BOOL,
  CLIP_ARG,
  COLOR_ARG,
  choice,
  NUM,
  num,
  numWithin,
  SHARE_ARG,
  STR,
  str,
  strList,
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

export const TIMELINE_ROWS = {
  get_project: {
    ar: 'قرا التايم لاين',
    description:
      'Read the open project: its size, frame rate, length, playhead, selection, tracks (index 0 is the top, front-most; the person sees them called V1, V2… from the lowest picture track up, and A1, A2… down) and every clip with its id, kind, track, start and end on the timeline in seconds, the part of its file it plays, speed, volume, text, colour, size and place, and whether it is animated, ducked under talk, cut out, held still or on a locked track. Call this first and after edits. A long timeline is told in brief; ask for a part of it with start and end, or track_id.',
    properties: {
      start: num('only clips after this, timeline seconds'),
      end: num('only clips before this, timeline seconds'),
      track_id: str('only clips on this track'),
    },
    tellsTimes: true,
    onlyShows: true,
  },
  list_media: {
    ar: 'شاف الوسائط',
    description:
      'The files imported into the project (videos, pictures, sounds) with their ids, names, kinds, lengths and sizes.',
  },
  import_media: {
    ar: 'استورد ملفات',
    description:
      'Import video, picture or sound files from the disk into the project (not onto the timeline); returns their media ids. Importing is no undo step.',
    properties: { paths: strList('absolute file paths') },
    required: ['paths'],
    isSlow: true,
  },
  add_media_clip: {
    ar: 'حط ملف على التايم لاين',
    description:
      'Put an imported file on the timeline. Without track_id it goes on a fitting track at time: where a video or picture is there already, over that and under its titles and captions; new_track makes a fresh track over or under everything. from and to take only that part of the file, in seconds of the file. insert: true lands it at `time`, or at a cut less than 0.2 s from it, and moves everything from there on (every unlocked track) later to make room. It is fitted whole into the frame: where that leaves a part of the frame free, the answer tells fills_frame_at_scale, which set_clip takes as scale.',
    properties: {
      media_id: str('id from list_media'),
      time: num(
        'timeline seconds where it starts (default: after the last video or picture; the playhead for a sound)',
      ),
      track_id: str('an existing track (where it has no room at that time, another one is taken)'),
      new_track: choice(['top', 'bottom']),
      from: num('seconds of the file'),
      to: num('seconds of the file'),
      insert: BOOL,
    },
    required: ['media_id'],
  },
  add_text: {
    ar: 'ضاف نص',
    description:
      'Add a title or text clip. Position x, y in project pixels from the frame centre (y down). Its letters get smaller where its longest word has no room in the frame.',
    properties: {
      text: str('the words'),
      time: num('timeline seconds (default: the playhead)'),
      duration: num('seconds (default 3)'),
      font_size: num('pixels'),
      color: COLOR_ARG,
      bold: BOOL,
      x: num('pixels from the centre'),
      y: num('pixels from the centre, down is positive'),
    },
    required: ['text'],
  },
  move_clip: {
    ar: 'حرّك كليب',
    description: `Move a clip to another start time and / or track (it keeps its length). A row of clips is moved later from its last one on. ${TITLES_STAY}`,
    properties: { clip_id: CLIP_ARG, start: num('new timeline start, seconds'), track_id: str('track to move it to') },
    required: ['clip_id'],
    needsMore: true,
  },
  trim_clip: {
    ar: 'قصّر كليب',
    description: `Change where a clip starts and / or ends on the timeline by trimming its own edges (a video or sound then plays from a later or earlier point of its file). Cannot grow past the file, nor over the next clip: that is moved first. ${TITLES_STAY}`,
    properties: { clip_id: CLIP_ARG, start: num('new timeline start, seconds'), end: num('new timeline end, seconds') },
    required: ['clip_id'],
    needsMore: true,
  },
  split_clip: {
    ar: 'قسم كليب',
    description:
      'Cut clips in two at a timeline time: with clip_id only that clip, otherwise every unlocked clip under that time. Returns the ids of the new right-hand pieces.',
    properties: { time: num('timeline seconds'), clip_id: str('only this clip') },
    required: ['time'],
  },
  delete_clips: {
    ar: 'مسح كليبات',
    description: `Remove clips. The gap they leave stays, unless ripple closes it on their track, or all_tracks takes their time out of every unlocked track, so that everything after stays in step. With ripple, the later clips on that track move alone. ${TITLES_STAY}`,
    properties: { clip_ids: strList('clip ids'), ripple: BOOL, all_tracks: BOOL },
    required: ['clip_ids'],
  },
  cut_time: {
    ar: 'شال حتت من الفيديو',
    description:
      'Take time ranges out of the whole timeline at once (every unlocked track) and close the gaps, keeping picture, sound and captions in step. Good for removing pauses or mistakes found with get_speech, whose times can be used as they are: less than 0.2 s left between a range and a cut beside it goes too. Ranges in timeline seconds, not overlapping; give all at once, since later times move.',
    properties: {
      ranges: {
        type: 'array',
        items: { type: 'object', properties: { start: NUM, end: NUM }, required: ['start', 'end'] },
      },
    },
    required: ['ranges'],
  },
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
  edit_text: {
    ar: 'عدّل نص',
    description:
      'Change a text clip: its words, size, colour, boldness and alignment. The texts in clip_ids keep their words and get the rest of what is given. Of a motion-graphics piece it changes the title and the colour; for its other words and its number, delete it and add another.',
    properties: {
      clip_id: CLIP_ARG,
      text: STR,
      font_size: NUM,
      color: COLOR_ARG,
      bold: BOOL,
      align: choice(['left', 'center', 'right']),
      clip_ids: strList('more texts, such as all captions'),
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
  get_speech: {
    ar: 'سمع الكلام',
    description:
      'What is said on the timeline, word by word with timeline times (the files are listened to on this computer the first time, which can take a while). For finding pauses, repeated takes or a sentence to cut.',
    properties: {
      lang: choice(['ar', 'en', 'auto'], 'default ar'),
      media_ids: strList('only these files (default: every talking file on the timeline)'),
    },
    tellsTimes: true,
    isSlow: true,
  },
  add_marker: {
    ar: 'حط علامة',
    description: 'Put a marker on the timeline (or take away the one already at that time).',
    properties: { time: num('timeline seconds') },
    required: ['time'],
  },
  seek: {
    ar: 'راح لمكان',
    description: 'Move the playhead (and with clip_ids select those clips) so the person sees the place.',
    properties: {
      time: num('timeline seconds'),
      clip_ids: strList('clips to select'),
    },
    needsMore: true,
    onlyShows: true,
  },
  undo: {
    ar: 'رجع خطوة',
    description:
      'Undo your own last edits (every tool call that changed something is one step), also those of earlier questions. Edits of the person and of other applications stay: where one came later, change back what is yours with other tools.',
    properties: {
      steps: num('how many (default 1)'),
    },
  },
  redo: {
    ar: 'رجّع اللي اتلغى',
    description: 'Redo edits that were undone.',
    properties: { steps: num('how many (default 1)') },
  },
  export_video: {
    ar: 'صدّر فيديو',
    description:
      'Export the timeline (or a part of it) to a file. format: mp4 (H.264, the default), hevc, prores4444 (a .mov file with a transparent background) or png (a folder of transparent pictures). Returns the path written: a film that was exported there since the program was started is replaced, so give another path to keep both; any other file there stays, and the film gets another name. Can take a while: the same call made again waits for the film that is being made, and returns its path.',
    properties: {
      path: str('absolute path of the file (or folder for png) to write'),
      format: choice(['mp4', 'hevc', 'prores4444', 'png']),
      start: num('timeline seconds'),
      end: num('timeline seconds'),
      height: num('output short side in pixels (default: the project size)'),
    },
    required: ['path'],
    isSlow: true,
    onlyShows: true,
  },
} satisfies ToolRows;
