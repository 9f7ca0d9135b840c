/** The tools that lay titles, icons, motion graphics and glass over the footage. */

import { ICON_MOTIONS } from '../../layers/icon.ts';
import { MATERIALS_3D, MOTIONS_3D } from '../../layers/text3d.ts';
import {
  BOOL,
  COLOR_ARG,
  choice,
  NUM,
  num,
  numWithin,
  PLACE_ARGS,
  SHARE_ARG,
  str,
  TIME_ARGS,
  type ToolRows,
} from '../schema.ts';

/** For models that would show a price in the sale badge. */
export const PRICE_HINT =
  'A price in money is kind counter in style money: the amount in number, its currency in prefix or suffix, what it is for in title.';

export const PIECE_ROWS = {
  add_text_template: {
    ar: 'ضاف عنوان جاهز',
    description:
      "Add a text in one of the person's own saved text templates, with your words. The ids are in list_effects text_templates; there are no ready-made ones, so when that list is empty use add_text with its own settings instead.",
    properties: { template: str('text template id'), text: str('the words'), ...TIME_ARGS, ...PLACE_ARGS },
    required: ['template'],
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
  add_glass: {
    ar: 'ضاف زجاج',
    description: 'A liquid-glass panel over the picture (list_effects glass), optionally with words on it.',
    properties: {
      style: str('glass style id (default frosted)'),
      text: str('words on the panel'),
      ...TIME_ARGS,
      ...PLACE_ARGS,
    },
    required: [],
  },
  add_text3d: {
    ar: 'ضاف عنوان مجسّم',
    description:
      'A 3D title in a material (gold, silver, chrome, rose, glass, holo, neon, clay) with a motion (none, sway, spin, turnIn, shine).',
    properties: {
      text: str('the words'),
      material: choice(MATERIALS_3D, 'default gold'),
      motion: choice(MOTIONS_3D),
      color: str('#rrggbb (clay, neon, glass)'),
      ...TIME_ARGS,
      ...PLACE_ARGS,
    },
    required: ['text'],
  },
} satisfies ToolRows;
