/** The tool that dresses texts. */

import { DECO_KINDS, MARK_KINDS } from '../../text/style.ts';
import { COLOR, choice, STR, SWITCH, str, type ToolRows } from '../schema.ts';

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
      mark_color: COLOR,
      deco: choice(['none', ...DECO_KINDS]),
      deco_color: COLOR,
      karaoke: { type: ['string', 'null'], description: '#rrggbb the words turn, or null' },
      echo: SWITCH,
      wave: SWITCH,
      stack: SWITCH,
      accent_line: { type: ['number', 'null'] },
      sound: SWITCH,
    },
    required: ['clip_id'],
    needsMore: true,
    isSlow: true,
  },
} satisfies ToolRows;
