/** The tools that lay titles, motion graphics and layouts over the footage, and those that move clips. */

import { ICON_MOTIONS } from '../../layers/icon.ts';
import { FRAME_ENTERS, FRAME_STYLES } from '../../layers/photoFrame.ts';
import { MATERIALS_3D, MOTIONS_3D } from '../../layers/text3d.ts';
import { STRENGTHS } from '../../motion/motionPresets.ts';
import {
  CLIP,
  COLOR,
  choice,
  ids,
  NUM,
  num,
  type Schema,
  SHARE,
  STR,
  SWITCH,
  str,
  type ToolDef,
  tool,
} from '../schema.ts';

const ANIMATION: Schema = { type: ['string', 'null'], description: 'animation id, or null to take it off' };
const ANIMATION_LENGTH = num('seconds (default 0.5)');

const WHEN = {
  time: num('timeline seconds where it starts (default: the playhead)'),
  duration: num('seconds (default: its own length)'),
};
const AT = {
  x: num('pixels from the frame centre'),
  y: num('pixels from the frame centre, down is positive'),
  scale: num('1 = its own size'),
};

export const GRAPHICS_ROWS: readonly ToolDef[] = [
  tool(
    'add_text_template',
    "Add a text in one of the person's own saved text templates, with your words. The ids are in list_effects text_templates; there are no ready-made ones, so when that list is empty use add_text with its own settings instead.",
    { template: str('text template id'), text: str('the words'), ...WHEN, ...AT },
    ['template'],
  ),
  tool(
    'set_animation',
    'How a clip comes in and goes out (list_effects animations; text animations move lines, words or letters). Pass null to take one off.',
    {
      clip_id: CLIP,
      in: ANIMATION,
      out: ANIMATION,
      in_duration: ANIMATION_LENGTH,
      out_duration: ANIMATION_LENGTH,
    },
    ['clip_id'],
  ),
  tool(
    'apply_motion',
    'Put a ready motion on a clip as keyframes (list_effects motions: coming in, going out, or all through, e.g. a slow zoom or a shake).',
    { clip_id: CLIP, motion: str('motion id'), strength: choice(STRENGTHS, 'default medium') },
    ['clip_id', 'motion'],
  ),
  tool(
    'set_keyframes',
    'Animate one property of a clip with keyframes (replacing the ones it has): x, y (pixels from the centre), scale, rotation (degrees), opacity (0..1) or volume (0..4, 1 = as recorded). Each key has a timeline time, a value and the curve to the next one (list_effects eases). An empty list takes the animation off.',
    {
      clip_id: CLIP,
      prop: choice(['x', 'y', 'scale', 'rotation', 'opacity', 'volume']),
      keys: {
        type: 'array',
        items: { type: 'object', properties: { time: NUM, value: NUM, ease: STR }, required: ['time', 'value'] },
      },
    },
    ['clip_id', 'prop', 'keys'],
  ),
  tool(
    'add_icon',
    'Add an animated line icon (search_icons for names) with its own motion, colours, glow and a passing shine.',
    {
      name: str('icon name'),
      color: COLOR,
      accent: COLOR,
      motion: choice(ICON_MOTIONS),
      glow: SHARE,
      shine: SHARE,
      ...WHEN,
      ...AT,
    },
    ['name'],
  ),
  tool(
    'add_ui_piece',
    'Add a motion-graphics piece; list_effects ui has the kinds with their styles and the words that each one shows. App interface pieces: notify, follow, like, comment, chat, search, counter, progress, poll, rating, toggle, price. A lower third: kind lower: name in title, role in text. A counter in a style (roll, flip, ring, money, countdown, timer, slot…). Social screens: chatScreen: items are the messages, one per line, a line starting with ">" is the person\'s own; post: likes in number; notifs: items "title | words" per line; pinned: a pinned comment. An animated chart: items "label: value" per line, style bar/hbar/line/area/pie/donut. An article clipping: article: headline in title, items its lines, hl the line numbers to highlight from 0. A looping background under everything: bg, style flow/aurora/grid/dots/waves/bokeh/stripes/rays, loop in seconds. Sound waves that move with the sound: wave, style bars/mirror/line/circle/dots/spectrum, number = how many bars, source = the clip whose sound they follow, none for everything heard. Words that are left out are examples: give all that the kind shows.',
    {
      kind: str('ui kind'),
      style: str('a style of that kind'),
      title: str('main words'),
      text: str('second words (a poll: "A|B")'),
      extra: str('small words: a time, a handle, a source'),
      number: num("the piece's number"),
      items: str('lines, separated by \\n'),
      prefix: str('before the number'),
      suffix: str('after the number'),
      digits: choice(['en', 'ar'], 'Western or Arabic-Indic digits'),
      hl: { type: 'array', items: NUM, description: 'line numbers to highlight' },
      loop: num("seconds, a background's round"),
      source: str('sound waves: the clip id whose sound they follow'),
      theme: choice(['light', 'dark', 'glass']),
      accent: COLOR,
      accent2: str('#rrggbb second colour / highlighter'),
      sound: { ...SWITCH, description: "the piece's own sounds" },
      ...WHEN,
      ...AT,
    },
    ['kind'],
  ),
  tool(
    'set_photo_frame',
    'Put a frame round a picture or video clip, or take it off (style none): an instant photo with words under it, taped, pinned, a paper clip, a film strip, inside a phone, torn paper or a sticker; it can lean and drop onto the screen.',
    {
      clip_id: str('a picture or video clip'),
      style: choice(['none', ...FRAME_STYLES]),
      caption: str('words under an instant photo'),
      tilt: num('degrees, -15..15'),
      color: COLOR,
      enter: choice(FRAME_ENTERS),
    },
    ['clip_id', 'style'],
  ),
  tool(
    'add_carousel',
    'A 3D carousel of pictures and videos (media ids) turning round in a ready style (list_effects carousel), with a floor reflection, a glow, and optionally going round the person in the video under it.',
    {
      media_ids: ids('pictures and videos, in order (up to 12)'),
      style: str('carousel style id (default cylinder)'),
      speed: num('cards a second, 0..3'),
      reflect: SHARE,
      glow: SHARE,
      around_person: { ...SWITCH, description: 'go round the person in the video under it' },
      ...WHEN,
    },
    ['media_ids'],
  ),
  tool(
    'add_split_screen',
    'A split screen showing several pictures or videos at once (list_effects split layouts).',
    { layout: str('layout id'), media_ids: ids('one per cell, in order'), ...WHEN },
    ['media_ids'],
  ),
  tool(
    'add_glass',
    'A liquid-glass panel over the picture (list_effects glass), optionally with words on it.',
    { style: str('glass style id (default frosted)'), text: str('words on the panel'), ...WHEN, ...AT },
    [],
  ),
  tool(
    'add_text3d',
    'A 3D title in a material (gold, silver, chrome, rose, glass, holo, neon, clay) with a motion (none, sway, spin, turnIn, shine).',
    {
      text: str('the words'),
      material: choice(MATERIALS_3D, 'default gold'),
      motion: choice(MOTIONS_3D),
      color: str('#rrggbb (clay, neon, glass)'),
      ...WHEN,
      ...AT,
    },
    ['text'],
  ),
  tool(
    'add_adjustment_layer',
    'An adjustment layer: a colour look (list_looks) over everything under it for a stretch of time.',
    { look: str('look key'), ...WHEN },
    [],
  ),
];
