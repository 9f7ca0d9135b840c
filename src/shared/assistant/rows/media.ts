/** The tools for the project's files. */

import { BOOL, choice, num, str, strList, type ToolRows } from '../schema.ts';

export const MEDIA_ROWS = {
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
} satisfies ToolRows;
