import { describe, expect, test } from 'vitest';
import { type ColorLayer, defaultGrade, type Grade, type NodeGroup, newColorLayer } from './grade.ts';
import { colorPasses, colorStages, gradeAtNode } from './passes.ts';

function node(id: string, change: Partial<ColorLayer> & { from?: string; invert?: boolean } = {}): ColorLayer {
  const { from, invert, ...rest } = change;
  const layer = { ...newColorLayer(id, ''), ...rest };
  layer.grade.exposure = 0.5;
  if (from) layer.mask.from = { node: from, ...(invert && { invert }) };
  return layer;
}

function graded(layers: ColorLayer[], group?: NodeGroup): Grade {
  return { ...defaultGrade(), layers, ...(group && { groups: { g: group } }) };
}

/** Each pass as its node, with "key" for a selection pass, the source of its selection, and its mix. */
function steps(grade: Grade): string[] {
  return colorPasses(grade).map((pass) => {
    const id = grade.layers?.find(({ mask }) => mask === pass.mask)?.id ?? 'base';
    const source = pass.keyIn ? `<${pass.keyIn.invert ? '!' : ''}${pass.keyIn.id}` : '';
    return `${pass.keyOut ? 'key ' : ''}${id}${source} ${pass.mix}${pass.first ? ' first' : ''}`;
  });
}

const g = { group: 'g' };

describe('the passes of a grade', () => {
  test.each<[string, Grade, string[]]>([
    ['node 1 comes first', { ...graded([node('a')]), exposure: 1 }, ['base 0', 'a 0']],
    ['node 1 switched off', { ...graded([node('a')]), exposure: 1, baseOff: true }, ['a 0']],
    [
      'a parallel group adds its changes up',
      graded([node('a', g), node('b', g)], { kind: 'parallel' }),
      ['a 1 first', 'b 1'],
    ],
    [
      'a group with one active node is no group',
      graded([node('a', g), node('b', { ...g, enabled: false })], { kind: 'parallel' }),
      ['a 0'],
    ],
    [
      'a layer group is stacked from the bottom',
      graded([node('a', g), node('b', g), node('c', g)], { kind: 'layer', blend: 'screen' }),
      ['c 2 first', 'b 5', 'a 5'],
    ],
    [
      'selections are kept for the nodes that take them, also through a node that is off',
      graded([node('b'), node('a', { enabled: false, from: 'b' }), node('c', { from: 'a', invert: true })]),
      ['key b 0', 'b 0', 'key a<b 0', 'c<!a 0'],
    ],
    [
      'a source that nobody active needs is not made',
      graded([node('a'), node('b', { from: 'a', amount: 0 })]),
      ['a 0'],
    ],
    [
      'within a group a chain of sources is made from its far end, whatever the order of the nodes',
      graded([node('a', { ...g, from: 'b' }), node('b', { ...g, from: 'c' }), node('c', g)], { kind: 'parallel' }),
      ['key c 0', 'key b<c 0', 'a<b 1 first', 'b<c 1', 'c 1'],
    ],
  ])('%s', (_, grade, expected) => expect(steps(grade)).toEqual(expected));

  test('a damaged file with a loop of sources still draws', () => {
    expect(steps(graded([node('a', { from: 'b' }), node('b', { from: 'a' })]))).toEqual([
      'key a 0',
      'a 0',
      'key b<a 0',
      'b<a 0',
    ]);
  });
});

test('the board shows groups of two or more, and members of an unknown group singly', () => {
  const layers = [node('a', g), node('b', g), node('c', { group: 'x' }), node('d', { group: 'x' })];
  const stages = colorStages(graded(layers, { kind: 'parallel' }));
  expect(stages.map((stage) => (stage.kind === 'node' ? stage.node.id : stage.nodes.map(({ id }) => id)))).toEqual([
    'base',
    ['a', 'b'],
    'c',
    'd',
  ]);
});

describe('looking at one node', () => {
  const layers = [node('a'), node('b', g), node('c', { ...g, from: 'b', enabled: false }), node('d')];
  const grade = { ...graded(layers, { kind: 'parallel' }), exposure: 1, baseOff: true };

  test('as the picture leaves it: what comes before, without its neighbours in the group', () => {
    expect(steps(gradeAtNode(grade, 'd', 'upto'))).toEqual(['a 0', 'b 0', 'd 0']);
    expect(gradeAtNode(grade, 'c', 'upto').layers).toMatchObject([
      { id: 'a', enabled: true },
      { id: 'b', enabled: false },
      { id: 'c', enabled: false },
    ]);
    expect(steps(gradeAtNode(grade, 'base', 'upto'))).toEqual([]);
  });

  test('alone: switched on, with the selection it takes', () => {
    expect(steps(gradeAtNode(grade, 'c', 'solo'))).toEqual(['key b 0', 'c<b 0']);
    expect(steps(gradeAtNode(grade, 'base', 'solo'))).toEqual(['base 0']);
  });

  test('an unknown node leaves the grade as it is', () => {
    expect(gradeAtNode(grade, 'x', 'solo')).toBe(grade);
  });
});
