/** The tools that work from what is said and heard, and those that shape a sound. */

import { WORD_ZOOM_STYLES } from '../../sound/wordZoom.ts';
import { CLIP, choice, ids, NUM, num, SWITCH, str, type ToolDef, tool } from '../schema.ts';

const LANG = choice(['ar', 'en', 'auto'], 'the spoken language (default ar)');

export const SPEECH_ROWS: readonly ToolDef[] = [
  tool(
    'add_captions',
    'Automatic captions: listens to the talking clips on the timeline and puts what is said on the picture, line by line in time. as: caption (moving word-by-word captions in a look from list_effects captions) or text (plain titles in a text template). Replaces the captions made this way before unless replace is false.',
    {
      lang: LANG,
      as: choice(['caption', 'text']),
      look: str('caption look id'),
      text_template: str('text template id (as: text)'),
      words_per_line: num('1..8'),
      punctuation: SWITCH,
      skip_fillers: { type: 'boolean', description: 'leave out "um", "ااه"… (default true)' },
      replace: SWITCH,
      media_ids: ids('only these talking files'),
    },
  ),
  tool(
    'clean_cut',
    'Clean a talking clip in one go: cut out pauses, filler sounds ("um", "ااه", "يعني"), repeated takes (keeping the last) and noises, and close the gaps. Returns how many cuts, how much time and which words went. Check these: what is said twice on purpose can look like a repeated take; then undo, and call it with repeats false.',
    {
      clip_id: str('a talking video or sound clip'),
      lang: LANG,
      pauses: SWITCH,
      fillers: SWITCH,
      repeats: SWITCH,
      noises: SWITCH,
      min_silence: num('only pauses at least this long, seconds (default 0.5)'),
      padding: num('sound kept round each cut, seconds (default 0.12)'),
    },
    ['clip_id'],
  ),
  tool(
    'zoom_on_words',
    'Zoom the picture in on the face at chosen spoken words of a video clip (its speech is heard first), as keyframes: a quick punch, a smooth push, or a punch with a shake; words given as they are said, or "auto" to pick the important ones; "none" takes the zoom off.',
    {
      clip_id: str('a video clip with speech'),
      words: ids('the words to zoom on'),
      auto: { type: 'boolean', description: 'pick the important words' },
      none: { type: 'boolean', description: 'take the zoom off' },
      style: choice(WORD_ZOOM_STYLES),
      amount: num('percent closer, 5..60'),
      sound: { type: 'boolean', description: 'a sound at each zoom' },
    },
    ['clip_id'],
  ),
  tool(
    'add_sound_effect',
    'Put a sound effect (list_effects sounds: whoosh, hit, pop, click, ding, riser, typing…) on the timeline at a time.',
    {
      sound: str('sound id'),
      time: num('timeline seconds (default: the playhead)'),
      volume: num('1 = as made'),
    },
    ['sound'],
  ),
  tool(
    'set_audio',
    'Sound of a clip: clean_voice 0..3 (take out noise and hum, soften s sounds, even the level; 0 = off), enhance 0..1 (the on-device voice improver), duck_music true on a music clip lowers it under the talking (false takes that off).',
    {
      clip_id: CLIP,
      clean_voice: NUM,
      enhance: NUM,
      duck_music: SWITCH,
      duck_db: num('how far down, dB (default 12)'),
    },
    ['clip_id'],
  ),
  tool(
    'get_beats',
    'The beats of a music clip on the timeline (times in timeline seconds; strong ones marked), to cut or move things on the beat.',
    { clip_id: str('music clip id') },
    ['clip_id'],
  ),
];
