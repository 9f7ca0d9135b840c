/** The tools for texts and how they look. */

import { DECO_KINDS, MARK_KINDS } from '../../text/style.ts';
import { BOOL, CLIP_ARG, COLOR_ARG, choice, NUM, num, STR, str, strList, type ToolRows } from '../schema.ts';

export const TEXT_ROWS = {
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
  set_text_look: {
    ar: 'زيّن نص',
    description:
      'Dress a text clip: mark some of its words (mark_words: the words themselves, or "auto" to pick the important ones; mark: marker, circle, underline or color; mark_color), a decoration that comes in after the text (deco: underline, circle, dust, stars, confetti, sparks, or "none"; deco_color), speech styles (karaoke: a colour or null; echo, wave, stack: true / false; accent_line: the 0-based line written in a handwriting font, or null), and sound effects with its motion (sound: true / false). Leave out what should stay as it is.',
    properties: {
      clip_id: str('a text clip'),
      mark_words: {
        anyOf: [{ type: 'array', items: STR }, STR],
        description: 'words to mark, as written in the text; "auto" picks them; [] takes the marks off',
      },
      mark: choice(MARK_KINDS),
      mark_color: COLOR_ARG,
      deco: choice(['none', ...DECO_KINDS]),
      deco_color: COLOR_ARG,
      karaoke: { type: ['string', 'null'], description: '#rrggbb the words turn, or null' },
      echo: BOOL,
      wave: BOOL,
      stack: BOOL,
      accent_line: { type: ['number', 'null'] },
      sound: BOOL,
    },
    required: ['clip_id'],
    needsMore: true,
    isSlow: true,
  },
} satisfies ToolRows;
