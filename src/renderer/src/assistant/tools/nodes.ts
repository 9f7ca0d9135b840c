/** Colours as a chain of nodes: reading, building, arranging and copying it. */

import {
  BLEND_MODES,
  type ColorLayer,
  type ColorMask,
  type Grade,
  hasSelection,
  WHOLE_VIDEO,
} from '#shared/color/grade.ts';
import { keyFromSamples } from '#shared/color/keys.ts';
import { BASE_NODE, type ColorNode, colorNodes } from '#shared/color/nodes.ts';
import { hexRgb } from '#shared/color/rgb.ts';
import { isFootage } from '#shared/layers/kind.ts';
import { clamp } from '#shared/numbers.ts';
import {
  addColorNode,
  addOutsideNode,
  colorOf,
  duplicateColorNode,
  joinColorNodes,
  moveColorNode,
  otherClips,
  otherMatte,
  putGrade,
  removeColorNode,
  renameColorNode,
  seenColor,
  setColorGroup,
  setColorNodeAmount,
  setColorNodeOn,
  setColorOn,
  setNodeKeyFrom,
  ungroupColorNodes,
  updateColor,
  updateColorLayer,
} from '#window/state/store.ts';
import {
  applyGrade,
  applyLook,
  applySettings,
  askedLook,
  loadLook,
  settingsOf,
  targetLabel,
  targetName,
  targetOf,
} from '../grading.ts';
import { type Args, asText, expectUnlocked, fail, has, noneAsNull, numOr, project, r2, type Tools } from '../tool.ts';

const MAIN = 'main';
const BUILTIN = /^builtin:/;

function layersOf(target: string): ColorLayer[] {
  return colorOf(target)?.layers ?? [];
}

function nodeOf(target: string, value: unknown): string {
  if (value === MAIN || value === BASE_NODE) return BASE_NODE;
  const node = layersOf(target).find(({ id }) => id === value);
  return node?.id ?? fail(`no node ${asText(value)} there; read them with get_color_nodes ("main" is node 1)`);
}

function describeSelection(mask: ColorMask | null) {
  if (!mask) return { selection: 'whole picture (always)' };
  const { matte, key, shape, from, invert } = mask;
  const isShaped = shape.type !== 'none';
  if (!hasSelection(mask)) return {};
  return {
    selection: {
      ...(matte && { subject: invert && !key.on && !isShaped ? 'background' : matte.kind }),
      ...(key.on && { colour: true }),
      ...(isShaped && { shape: shape.type }),
      ...(from && { from: from.node, inverted: !!from.invert }),
    },
  };
}

function describeNode(node: ColorNode, groups: Grade['groups']) {
  const { lut } = node.grade;
  const group = groups?.[node.group ?? ''];
  return {
    node: node.id === BASE_NODE ? MAIN : node.id,
    number: node.number,
    name: node.name,
    on: node.enabled,
    strength: r2(node.amount),
    ...(lut && { look: lut.id.replace(BUILTIN, ''), look_strength: r2(lut.intensity) }),
    ...Object.fromEntries(settingsOf(node.grade).map(([name, value]) => [name, r2(value)])),
    ...(group && { group: node.group, group_kind: group.kind === 'layer' ? 'over' : 'beside' }),
    ...(group?.kind === 'layer' && { blend: group.blend ?? 'normal' }),
    ...describeSelection(node.mask),
  };
}

function describeNodes(target: string) {
  const grade = colorOf(target);
  return {
    target: targetName(target),
    all_on: grade?.enabled ?? true,
    nodes: colorNodes(grade).map((node) => describeNode(node, grade?.groups)),
  };
}

/** Fails when a selection was asked for that the target can't have. */
function expectSelectable(target: string, { select_subject: subject, select_colour: colour }: Args): void {
  const clip = project().clips[target];
  if ((subject === 'person' || subject === 'background') && !(clip && isFootage(clip)))
    fail(
      'the person / background can only be selected on a video or picture clip, not on an adjustment layer or the whole video',
    );
  if (colour !== undefined && !hexOf(colour)) fail('select_colour must be #rrggbb');
}

function hexOf(colour: unknown): string | undefined {
  return typeof colour === 'string' ? /^\s*#?([\da-f]{6})\s*$/i.exec(colour)?.[1] : undefined;
}

function applySelection(mask: ColorMask, args: Args): void {
  const { select_subject: subject, select_shape: shape } = args;
  if (args.clear_selection === true) {
    mask.key.on = false;
    mask.shape.type = 'none';
    mask.matte = null;
    mask.invert = false;
    delete mask.from;
  }
  if (subject === 'person' || subject === 'background') {
    mask.matte = otherMatte(mask.matte, 'person');
    mask.invert = subject === 'background';
  }
  const colour = hexOf(args.select_colour);
  if (colour) mask.key = keyFromSamples([hexRgb(colour)]);
  if (shape === 'ellipse' || shape === 'rect')
    mask.shape = {
      type: shape,
      rotation: 0,
      x: clamp(numOr(args.shape_x, 0), -1, 1),
      y: clamp(numOr(args.shape_y, 0), -1, 1),
      w: clamp(numOr(args.shape_w, 0.5), 0.02, 3),
      h: clamp(numOr(args.shape_h, 0.5), 0.02, 3),
      feather: numOr(args.shape_feather, 0.25),
    };
  if (args.selection_inverted !== undefined && args.selection_from === undefined && !mask.from)
    mask.invert = args.selection_inverted === true;
}

/** Changes a node's own correction. */
function changeNode(target: string, node: string, change: (grade: Grade) => void): void {
  if (node === BASE_NODE) updateColor(target, change);
  else updateColorLayer(target, node, ({ grade }) => change(grade));
}

/** The index at which a node stands right after another one, or after that one's whole group. */
function placeAfter(target: string, node: string, other: string): number {
  const others = layersOf(target).filter(({ id }) => id !== node);
  const group = others.find(({ id }) => id === other)?.group;
  return others.findLastIndex((layer) => layer.id === other || (group !== undefined && layer.group === group)) + 1;
}

type Arranging = { target: string; node: string; group: string | undefined; args: Args };

function groupOf({ group }: Arranging): string {
  return group ?? fail('that node is not in a group');
}

function join({ target, node, args }: Arranging, where: 'before' | 'after', kind: 'layer' | 'parallel'): void {
  const other = nodeOf(target, args.other);
  if (other === BASE_NODE) fail('the main node takes no neighbours');
  if (!joinColorNodes(target, node, other, where, kind)) fail('could not join those two nodes');
}

const ACTIONS = new Map<unknown, (arranging: Arranging) => void>([
  [
    'move_after',
    ({ target, node, args }) => {
      const other = nodeOf(target, args.other ?? MAIN);
      if (other === node) fail('a node cannot be moved after itself');
      moveColorNode(target, node, placeAfter(target, node, other));
    },
  ],
  ['beside', (arranging) => join(arranging, 'after', 'parallel')],
  ['over', (arranging) => join(arranging, 'before', 'layer')],
  [
    'take_out',
    (arranging) => {
      const { target, node } = arranging;
      const group = groupOf(arranging);
      const left = layersOf(target).find((layer) => layer.group === group && layer.id !== node);
      moveColorNode(target, node, placeAfter(target, node, left?.id ?? BASE_NODE));
    },
  ],
  ['duplicate', ({ target, node }) => void duplicateColorNode(target, node)],
  ['delete', ({ target, node }) => removeColorNode(target, node)],
  [
    'outside',
    ({ target, node }) =>
      addOutsideNode(target, node) ?? fail('that node has no selection, so there is no "outside" of it'),
  ],
  [
    'group',
    (arranging) => {
      const group = groupOf(arranging);
      const { kind, blend } = arranging.args;
      const change = {
        ...(kind === 'over' && { kind: 'layer' as const }),
        ...(kind === 'beside' && { kind: 'parallel' as const }),
        blend: BLEND_MODES.find((mode) => mode === blend),
      };
      if (!change.kind && !change.blend) fail('give kind ("beside" or "over") and / or blend');
      setColorGroup(arranging.target, group, change);
    },
  ],
  ['ungroup', (arranging) => ungroupColorNodes(arranging.target, groupOf(arranging))],
]);

export const NODE_TOOLS = {
  get_color_nodes(args) {
    const target = targetOf(args.target);
    return { result: describeNodes(target), line: `read the colour nodes of ${targetLabel(target)}` };
  },

  async add_color_node(args, call) {
    const target = targetOf(args.target);
    const last = layersOf(target).at(-1)?.id ?? BASE_NODE;
    const after = args.after === undefined ? last : nodeOf(target, args.after);
    const beside = args.placement === 'beside' ? 'parallel' : args.placement === 'over' ? 'layer' : undefined;
    if (beside && after === BASE_NODE)
      fail('the main node stands alone: a node can only go beside / over another node');
    const source = typeof args.selection_from === 'string' ? nodeOf(target, args.selection_from) : null;
    expectSelectable(target, args);
    // Fails for an unknown one.
    askedLook(args);
    await loadLook(args, call);

    const node = call.change(() => {
      const name = typeof args.name === 'string' ? args.name : '';
      const made = addColorNode(target, after, { name, ...(beside && { beside }) });
      if (made === null) return fail('could not add a node there');
      updateColorLayer(target, made, ({ mask, grade }) => {
        applySelection(mask, args);
        applyGrade(grade, args);
      });
      if (has(args.strength)) setColorNodeAmount(target, made, args.strength);
      return made;
    });
    const inverted = args.selection_inverted === true;
    if (source !== null && !call.change(() => setNodeKeyFrom(target, node, source, inverted)))
      fail('that node cannot hand its selection to the new one (it must come before it, or share its group)');
    return { result: describeNodes(target), line: `added a colour node to ${targetLabel(target)}` };
  },

  async set_color_node(args, call) {
    const target = targetOf(args.target);
    const node = nodeOf(target, args.node);
    const { name, on, strength, all_on: allOn, selection_inverted: inverted } = args;
    const from = noneAsNull(args.selection_from);
    const asked = [args.select_subject, args.select_colour, args.select_shape, from];
    if (node === BASE_NODE && (args.clear_selection === true || asked.some((value) => value !== undefined)))
      fail('the main node always works on the whole picture; add a node for a selection');
    const source = typeof from === 'string' ? nodeOf(target, from) : null;
    expectSelectable(target, args);
    await loadLook(args, call);

    call.change(() => {
      updateColorLayer(target, node, ({ mask }) => applySelection(mask, args));
      changeNode(target, node, (grade) => applySettings(grade, args));
    });
    call.change(() => {
      // Where this fails, the settings stay.
      changeNode(target, node, (grade) => applyLook(grade, args));
      if (typeof name === 'string') renameColorNode(target, node, name);
      if (typeof on === 'boolean') setColorNodeOn(target, node, on);
      if (has(strength)) setColorNodeAmount(target, node, strength);
      if (typeof allOn === 'boolean') setColorOn(target, allOn);
      const taken = layersOf(target).find(({ id }) => id === node)?.mask.from;
      if (from === null) setNodeKeyFrom(target, node, null);
      else if (source === null && taken && typeof inverted === 'boolean')
        setNodeKeyFrom(target, node, taken.node, inverted);
    });
    if (source !== null && !call.change(() => setNodeKeyFrom(target, node, source, inverted === true)))
      fail('that node cannot hand its selection to this one (it must come before it, or share its group)');
    return { result: describeNodes(target), line: `changed a colour node of ${targetLabel(target)}` };
  },

  arrange_color_nodes(args, call) {
    const target = targetOf(args.target);
    const node = nodeOf(target, args.node);
    if (node === BASE_NODE && args.action !== 'duplicate')
      fail('the main node stays first and alone; it can only be duplicated, emptied or switched off');
    const arrange = ACTIONS.get(args.action) ?? fail(`action must be one of: ${[...ACTIONS.keys()].join(', ')}`);
    const group = layersOf(target).find(({ id }) => id === node)?.group;
    call.change(() => arrange({ target, node, group, args }));
    return {
      result: describeNodes(target),
      line: `arranged the colour nodes of ${targetLabel(target)} (${args.action})`,
    };
  },

  copy_color_nodes({ from, to, all_clips, to_video }, call) {
    const source = targetOf(from);
    const grade = seenColor(source) ?? fail('there are no colour nodes there to copy');
    const listed = Array.isArray(to) ? to.map(targetOf) : [];
    for (const id of listed) if (id !== WHOLE_VIDEO) expectUnlocked(project().clips[id]!.trackId);
    const all = [
      ...(to_video === true ? [WHOLE_VIDEO] : []),
      ...(all_clips === true ? otherClips(source) : []),
      ...listed,
    ];
    const targets = [...new Set(all)].filter((id) => id !== source);
    if (!targets.length) fail('say where to: `to` (clip ids), all_clips: true, or to_video: true');
    const count = call.change(() => putGrade(grade, targets));
    const note = 'their earlier colour was replaced; one undo brings it back';
    return {
      result: { copied_to: targets.map(targetName), count, note },
      line: `copied the colour nodes of ${targetLabel(source)} to ${count} target(s)`,
    };
  },
} satisfies Tools;
