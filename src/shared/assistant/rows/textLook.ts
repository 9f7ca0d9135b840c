/** The tool for marks, decorations and other looks of texts. */

import { DECO_KINDS, MARK_KINDS } from '../../text/style.ts';
import { BOOL, COLOR_ARG, choice, STR, str, type ToolRows } from '../schema.ts';

export const TEXT_LOOK_ROWS = {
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
