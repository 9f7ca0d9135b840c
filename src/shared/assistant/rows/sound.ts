/** The tools for sounds and music. */

import { BOOL, CLIP_ARG, num, numWithin, SHARE_ARG, str, type ToolRows, VOLUME_ARG } from '../schema.ts';

export const SOUND_ROWS = {
  add_sound_effect: {
    ar: 'ضاف مؤثر صوت',
    description:
      'Put a sound effect (list_effects sounds: whoosh, hit, pop, click, ding, riser, typing…) on the timeline at a time.',
    properties: {
      sound: str('a kind such as whoosh, or the id or name of one sound'),
      time: num('timeline seconds (default: the playhead)'),
      volume: VOLUME_ARG,
    },
    required: ['sound'],
    isSlow: true,
  },
  set_audio: {
    ar: 'ظبط الصوت',
    description:
      'Sound of a clip: clean_voice 0..3 (take out noise and hum, soften s sounds, even the level; 0 = off), enhance 0..1 (the on-device voice improver), duck_music true on a music clip (not on the talk) lowers it under the talking (false takes that off).',
    properties: {
      clip_id: CLIP_ARG,
      clean_voice: numWithin(0, 3),
      enhance: SHARE_ARG,
      duck_music: BOOL,
      duck_db: num('how far down, dB (default 12)'),
    },
    required: ['clip_id'],
    isSlow: true,
  },
  get_beats: {
    ar: 'سمع الإيقاع',
    description:
      'The beats of a music clip on the timeline (times in timeline seconds; strong ones marked), to cut or move things on the beat.',
    properties: { clip_id: str('music clip id') },
    required: ['clip_id'],
    isSlow: true,
  },
} satisfies ToolRows;
