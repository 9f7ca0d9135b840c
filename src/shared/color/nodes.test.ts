/*
 * Checks the repair, selection, numbering and copying of colour nodes on grades written as short
 * text: `b:g<a` is node b in group g, taking its selection from a. `chain` builds a grade from
 * such text, the function under test works on it or on a copy, and `chainText` turns the outcome
 * back into text to compare. What the text doesn't show, such as mattes, keys and shapes, is set
 * on the layers by hand and checked by field.
 */
import { produce } from 'immer';
import { describe, expect, test } from 'vitest';
import type { MatteKind } from '../tracking/mattes.ts';
import type { Grade } from './grade.ts';
import { colorNodes, gradeCopy, keyHolders, keySources, nodeUses, tidyGroups } from './nodes.ts';
import { chain, chainText } from './testing.ts';

describe('tidying', () => {
  test.each([
    ['a second run of the same group loses it', 'a:g b:g c d:g e:g', ['g'], 'a:g b:g c d e', ['g']],
    ['a lone member loses its group', 'a:g b', ['g'], 'a b', undefined],
    ['an unknown group goes, and a known one that nobody uses', 'a:x b:x c', ['g'], 'a b c', undefined],
    ['in a loop nothing is selected', 'a:g<b b:g<a', ['g'], 'a:g b:g', ['g']],
    ['a later source stays only within the group', 'a<b b c:g<d d:g', ['g'], 'a b c:g<d d:g', ['g']],
    ['a missing source and the node itself are no sources', 'a<x b<b', [], 'a b', undefined],
  ])('%s', (_, before, groups, after, kept) => {
    // `tidyGroups` repairs in place and returns nothing, so it can run directly as an immer recipe
    // on a draft. In the loop row, a loses its source first; b's link would then be valid, but a
    // is left without a selection, and switching it off also takes b's source away.
    const grade = produce(chain(before, groups), tidyGroups);
    expect(chainText(grade)).toBe(after);
    // With no group left, `groups` itself is deleted, hence undefined instead of an empty list.
    expect(grade.groups && Object.keys(grade.groups)).toEqual(kept);
  });
});

test('a node may take its selection from earlier nodes and its group, but not from its own takers', () => {
  const grade = chain('a b:g<c c:g d:g<b e', ['g']);
  // b takes from c, and d from c through b, so both would close a loop; e comes later and is
  // outside the group.
  expect(keySources(grade, 'c').map(({ id }) => id)).toEqual(['a']);
  expect(keySources(grade, 'b').map(({ id }) => id)).toEqual(['a', 'c']);
  expect(keySources(grade, 'base')).toEqual([]);
});

test('the sources within a group are held from the farthest to the nearest, switched off', () => {
  const { layers = [] } = chain('a b:g<a c:g<b d:g<c', ['g']);
  // The walk from d finds c, b, a. It is cut at a, which is outside the group, and then reversed.
  expect(keyHolders(layers, 3)).toMatchObject([
    { id: 'b', enabled: false, group: undefined },
    { id: 'c', enabled: false, group: undefined },
  ]);
  expect(keyHolders(layers, 0)).toEqual([]);
});

test('nodes are numbered from node 1, and show what they use', () => {
  const grade = { ...chain('a b'), exposure: 0.2, baseName: 'Balance', baseAmount: 0 };
  const [node] = grade.layers!;
  node!.mask.matte = { kind: 'subject', shrink: 0, feather: 0 };
  node!.mask.key.on = true;
  node!.grade.curves.r.push([0.5, 0.6]);
  const nodes = colorNodes(grade);
  expect(nodes.map(({ id, number, name, amount }) => [id, number, name, amount])).toEqual([
    ['base', 1, 'Balance', 0],
    ['a', 2, '', 1],
    ['b', 3, '', 1],
  ]);
  // The order within a list is the order of the checks in `nodeUses`, not that of the edits above.
  expect(nodes.map(nodeUses)).toEqual([['basic'], ['subject', 'key', 'curves'], []]);
  expect(colorNodes()).toHaveLength(1);
});

describe('a copy for another clip', () => {
  const copied = (grade: Grade, flat?: boolean) => {
    // Counting starts again with each copy, so every copy's first layer is n1.
    let next = 1;
    return gradeCopy(grade, () => `n${next++}`, flat);
  };
  const withMatte = (text: string, kind: MatteKind) => {
    const grade = chain(text);
    const [first] = grade.layers!;
    first!.mask.matte = { kind, shrink: 0, feather: 0 };
    first!.beauty = { smooth: 1, bright: 1 };
    return grade;
  };
  const switches = ({ layers = [] }: Grade) => layers.map(({ enabled }) => enabled);

  test('has fresh ids that the sources follow, and nothing tied to its clip: a shape stays where it began to follow', () => {
    const grade = chain('a b<a');
    const [first] = grade.layers!;
    first!.view = true;
    first!.mask.shape = {
      ...first!.mask.shape,
      type: 'rect',
      x: 0.02,
      y: -0.01,
      follow: { track: 'face@0.700,0.400,2.00', size: true, ref: 1, pending: false },
    };
    const copy = copied(grade);
    expect(chainText(copy)).toBe('n1 n2<n1');
    expect(copy.layers![0]).not.toHaveProperty('view');
    const { shape } = copy.layers![0]!.mask;
    expect(shape).not.toHaveProperty('follow');
    // The followed place replaces the stored offset: 0.7 − 0.5 = 0.2 and 0.4 − 0.5 = −0.1, inexact
    // in floating point.
    expect([shape.x, shape.y]).toEqual([expect.closeTo(0.2), expect.closeTo(-0.1)]);
    expect(chainText(grade)).toBe('a b<a');
  });

  test('keeps a person matte, except where no subject can be cut out', () => {
    const grade = withMatte('a', 'person');
    expect(copied(grade).layers).toMatchObject([
      { enabled: true, beauty: { smooth: 1 }, mask: { matte: { kind: 'person' } } },
    ]);
    const [flat] = copied(grade, true).layers!;
    expect(flat).toMatchObject({ enabled: false, mask: { matte: null } });
    expect(flat).not.toHaveProperty('beauty');
  });

  test('switches off every node that lost its selection, also through others', () => {
    const grade = withMatte('a b<a c<b d', 'object');
    // d stays on because it had no selection to lose.
    expect(switches(copied(grade))).toEqual([false, false, false, true]);
    expect(chainText(copied(grade))).toBe('n1 n2 n3 n4');

    // With a key of its own, b still loses its link to a but keeps a selection, so it stays on and
    // c can go on taking from it.
    grade.layers![1]!.mask.key.on = true;
    expect(switches(copied(grade))).toEqual([false, true, true, true]);
    expect(chainText(copied(grade))).toBe('n1 n2 n3<n2 n4');
  });
});
