/** The tools that read and build colours as a chain of nodes. */

import { BLEND_MODES } from '../../color/grade.ts';
import {
  BOOL,
  choice,
  num,
  numWithin,
  type Schema,
  SHARE_ARG,
  str,
  strList,
  TARGET_ARG,
  type ToolRows,
} from '../schema.ts';
import { COLOR_SETTINGS } from './clips.ts';

const GROUP_KINDS = ['beside', 'over'];

const NODE_SETTINGS = {
  ...COLOR_SETTINGS,
  look: str('a ready look (see list_looks)'),
  look_strength: SHARE_ARG,
  strength: numWithin(0, 1, ": how much of this node's correction is used"),
};

const SELECTION_FROM_ARG: Schema = {
  type: ['string', 'null'],
  description:
    'take the selection of this other node (it must come before this one, or share its group); null for its own',
};

const NODE_SELECTION = {
  select_subject: choice(
    ['person', 'background'],
    'work only on the person, or only on what is behind them (video and picture clips only)',
  ),
  select_colour: str('#rrggbb: work only on that colour of the picture'),
  select_shape: choice(['ellipse', 'rect'], 'work only inside a shape'),
  shape_x: num('centre, as a share of the width from the middle (-0.5 left edge … 0.5 right edge)'),
  shape_y: num('centre, as a share of the height from the middle (-0.5 top … 0.5 bottom)'),
  shape_w: num('width as a share of the picture (default 0.5)'),
  shape_h: num('height as a share of the picture (default 0.5)'),
  shape_feather: numWithin(0, 1, ' softness of its edge'),
  selection_from: SELECTION_FROM_ARG,
  selection_inverted: {
    type: 'boolean',
    description:
      "with selection_from: everything that node leaves out; alone: turn this node's own selection inside out",
  },
} as const;

export const NODE_ROWS = {
  get_color_nodes: {
    ar: 'شاف عقد الألوان',
    description:
      'Read the colour nodes of a clip (or of the whole video: target "video"). A clip\'s colour is a chain of nodes, each one a correction step with a strength and, except the first ("main", which always covers the whole picture), an optional selection of the part it works on. Nodes with the same `group` take the same incoming picture: "beside" adds their changes up, "over" stacks them (the first listed is on top).',
    properties: { target: str('a clip id, or "video" for the whole video') },
    required: ['target'],
  },
  add_color_node: {
    ar: 'ضاف عقدة ألوان',
    description:
      'Add a colour node. placement "after" (default) continues from the node `after` (default: the last one); "beside" makes it work on the same incoming picture as `after`, their changes added up (use it so one node\'s selection is not disturbed by another\'s work); "over" stacks it on top of `after`. Settings are -1..1 like set_color. Give it a selection to work on part of the picture: the person or the background, a colour, a shape, or another node\'s selection — inverted for "everything else".',
    properties: {
      target: TARGET_ARG,
      after: str('node id, or "main"'),
      placement: choice(['after', ...GROUP_KINDS]),
      name: str('a short name shown on the node'),
      ...NODE_SETTINGS,
      ...NODE_SELECTION,
    },
    required: ['target'],
  },
  set_color_node: {
    ar: 'عدّل عقدة ألوان',
    description:
      'Change one colour node: its settings (-1..1 like set_color), look, strength, name, on / off, and its selection. `node` is a node id or "main". clear_selection: true makes it work on the whole picture again. all_on switches the whole chain of that clip off or on.',
    properties: {
      target: TARGET_ARG,
      node: str('node id, or "main"'),
      name: str('new name'),
      on: BOOL,
      all_on: BOOL,
      clear_selection: BOOL,
      ...NODE_SETTINGS,
      ...NODE_SELECTION,
    },
    required: ['target', 'node'],
    needsMore: true,
  },
  arrange_color_nodes: {
    ar: 'رتّب عقد الألوان',
    description:
      'Arrange the colour nodes: move_after (put `node` in the chain after `other`, "main" for the start), beside / over (make `node` share the incoming picture with `other`), take_out (out of its group), duplicate, delete, outside (a new node after `node` that works on everything its selection leaves out), group (change its group: kind "beside" or "over", blend normal / add / multiply / screen / overlay / soft), ungroup.',
    properties: {
      target: TARGET_ARG,
      node: str('node id'),
      action: choice([
        'move_after',
        'beside',
        'over',
        'take_out',
        'duplicate',
        'delete',
        'outside',
        'group',
        'ungroup',
      ]),
      other: str('the other node (id, or "main")'),
      kind: choice(GROUP_KINDS),
      blend: choice(BLEND_MODES),
    },
    required: ['target', 'node', 'action'],
  },
  copy_color_nodes: {
    ar: 'نسخ عقد الألوان',
    description:
      'Copy all the colour nodes of a clip (or of the whole video) onto other clips, replacing their colour: `to` (clip ids), all_clips: true (every video and picture of the open sequence), and / or to_video: true (the whole video). One undo step.',
    properties: { from: TARGET_ARG, to: strList('clip ids'), all_clips: BOOL, to_video: BOOL },
    required: ['from'],
  },
} satisfies ToolRows;
