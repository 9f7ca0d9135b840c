/** The tools that read and cut the timeline. */

import { BOOL, CLIP_ARG, NUM, num, str, strList, TITLES_STAY, type ToolRows } from '../schema.ts';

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
  close_gaps: {
    ar: 'قفل الفراغات',
    description: `Close empty stretches on a track: the one at time, or, without time, every gap on the track, so its clips follow one another. Other tracks stay as they are. ${TITLES_STAY}`,
    properties: { track_id: str('track id'), time: num('a moment inside the gap to close') },
    required: ['track_id'],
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
} satisfies ToolRows;
