/** The tools that lay titles and motion graphics over the footage, and those that move clips. */

import { ICON_MOTIONS } from '../../layers/icon.ts';
import { STRENGTHS } from '../../motion/motionPresets.ts';
import {
  BOOL,
  CLIP_ARG,
  COLOR_ARG,
  choice,
  NUM,
  num,
  numWithin,
  PLACE_ARGS,
  type Schema,
  SHARE_ARG,
  STR,
  str,
  TIME_ARGS,
  type ToolRows,
} from '../schema.ts';

/** For models that would show a price in the sale badge. */
export const PRICE_HINT =
  'A price in money is kind counter in style money: the amount in number, its currency in prefix or suffix, what it is for in title.';

const ANIMATION_ARG: Schema = { type: ['string', 'null'], description: 'animation id, or null to take it off' };

const ANIMATION_LENGTH_ARG = numWithin(0.1, 5, ' seconds (default 0.5)');

export const GRAPHICS_ROWS = {
  add_text_template: {
    ar: 'ضاف عنوان جاهز',
    description:
      "Add a text in one of the person's own saved text templates, with your words. The ids are in list_effects text_templates; there are no ready-made ones, so when that list is empty use add_text with its own settings instead.",
    properties: { template: str('text template id'), text: str('the words'), ...TIME_ARGS, ...PLACE_ARGS },
    required: ['template'],
  },
  set_animation: {
    ar: 'حط حركة دخول وخروج',
    description:
      'How a clip comes in and goes out (list_effects animations; text animations move lines, words or letters). Pass null to take one off.',
    properties: {
      clip_id: CLIP_ARG,
      in: ANIMATION_ARG,
      out: ANIMATION_ARG,
      in_duration: ANIMATION_LENGTH_ARG,
      out_duration: ANIMATION_LENGTH_ARG,
    },
    required: ['clip_id'],
    needsMore: true,
  },
  apply_motion: {
    ar: 'حط حركة جاهزة',
    description:
      'Put a ready motion on a clip as keyframes (list_effects motions: coming in, going out, or all through, e.g. a slow zoom or a shake).',
    properties: { clip_id: CLIP_ARG, motion: str('motion id'), strength: choice(STRENGTHS, 'default medium') },
    required: ['clip_id', 'motion'],
  },
  set_keyframes: {
    ar: 'حط كي فريمز',
    description:
      'Animate one property of a clip with keyframes (replacing the ones it has): x, y (pixels from the centre), scale, rotation (degrees), opacity (0..1) or volume (0..4, 1 = as recorded). Each key has a timeline time, a value and the curve to the next one (list_effects eases). An empty list takes the animation off.',
    properties: {
      clip_id: CLIP_ARG,
      prop: choice(['x', 'y', 'scale', 'rotation', 'opacity', 'volume']),
      keys: {
        type: 'array',
        items: { type: 'object', properties: { time: NUM, value: NUM, ease: STR }, required: ['time', 'value'] },
      },
    },
    required: ['clip_id', 'prop', 'keys'],
  },
  add_icon: {
    ar: 'ضاف أيقونة',
    description:
      'Add an animated line icon (search_icons for names) with its own motion, colours, glow and a passing shine.',
    properties: {
      name: str('icon name'),
      color: COLOR_ARG,
      accent: COLOR_ARG,
      motion: choice(ICON_MOTIONS),
      glow: SHARE_ARG,
      shine: SHARE_ARG,
      ...TIME_ARGS,
      ...PLACE_ARGS,
    },
    required: ['name'],
  },
  add_ui_piece: {
    ar: 'ضاف قطعة متحركة',
    description: `Add a motion-graphics piece; list_effects ui has the kinds with their styles and the words that each one shows. App interface pieces: notify, follow, like, comment, chat, search, counter, progress, poll, rating, toggle, price (a sale badge: number is the percent off). ${PRICE_HINT} A lower third: kind lower: name in title, role in text. A counter in a style (roll, flip, ring, money, countdown, timer, slot…). Social screens: chatScreen: items are the messages, one per line, a line starting with ">" is the person's own; post: likes in number; notifs: items "title | words" per line; pinned: a pinned comment. An animated chart: items "label: value" per line, style bar/hbar/line/area/pie/donut. An article clipping: article: headline in title, items its lines, hl the line numbers to highlight from 0. A looping background under everything: bg, style flow/aurora/grid/dots/waves/bokeh/stripes/rays, loop in seconds. Sound waves that move with the sound: wave, style bars/mirror/line/circle/dots/spectrum, number = how many bars, source = the clip whose sound they follow, none for everything heard. Words that are left out are examples: give all that the kind shows.`,
    properties: {
      kind: str('ui kind'),
      style: str('a style of that kind'),
      title: str('main words'),
      text: str('second words (a poll: "A|B")'),
      extra: str('small words: a time, a handle, a source'),
      number: num("the piece's number"),
      items: str('lines, separated by \\n'),
      prefix: str('before the number'),
      suffix: str('after the number; a word begins with a space'),
      digits: choice(['en', 'ar'], 'Western or Arabic-Indic digits'),
      hl: { type: 'array', items: NUM, description: 'line numbers to highlight' },
      loop: numWithin(2, 20, " seconds, a background's round"),
      source: str('sound waves: the clip id whose sound they follow'),
      theme: choice(['light', 'dark', 'glass']),
      accent: COLOR_ARG,
      accent2: str('#rrggbb second colour / highlighter'),
      sound: { ...BOOL, description: "the piece's own sounds" },
      ...TIME_ARGS,
      ...PLACE_ARGS,
    },
    required: ['kind'],
    isSlow: true,
  },
} satisfies ToolRows;
