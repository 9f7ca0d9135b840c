import { describe, expect, test } from 'vitest';
import {
  addNode,
  addOutside,
  duplicateNode,
  joinNodes,
  placeNode,
  removeNode,
  resetNode,
  stepNode,
  takeSelection,
  ungroupNodes,
  withLut,
} from './changeNodes.ts';
import { defaultGrade, type Grade } from './grade.ts';
import { chain, chainText } from './testing.ts';

/** The chain with "new" for the ids that a change made. */
function after(grade: Grade): string {
  return chainText(grade)
    .replace(/[\w-]{8}/g, 'new')
    .replace(/:[\w-]{6}/g, ':new');
}

describe('the chain', () => {
  test.each<[string, string, (grade: Grade) => unknown, string]>([
    ['a node comes first after node 1', 'a b', (grade) => addNode(grade, 'base', {}), 'new a b'],
    ['after a group, not into it', 'a:g b:g c', (grade) => addNode(grade, 'a', {}), 'a:g b:g new c'],
    ['last, after a node that is gone', 'a b', (grade) => addNode(grade, 'x', {}), 'a b new'],
    ['beside a single node', 'a b', (grade) => addNode(grade, 'a', { beside: 'parallel' }), 'a:new new:new b'],
    ['above one, as a layer', 'a b', (grade) => addNode(grade, 'b', { beside: 'layer' }), 'a new:new b:new'],
    ['in the way of its group', 'a:g b:g', (grade) => addNode(grade, 'a', { beside: 'layer' }), 'a:g new:g b:g'],
    ['a copy follows in the group', 'a:g b:g', (grade) => duplicateNode(grade, 'a'), 'a:g new:g b:g'],
    ['a plain node steps over a pair', 'a b:g c:g d', (grade) => stepNode(grade, 'a', 1), 'b:g c:g a d'],
    ['and back', 'a b:g c:g d', (grade) => stepNode(grade, 'd', -1), 'a d b:g c:g'],
    ['a member leaves at the border', 'a:g b:g c:g d', (grade) => stepNode(grade, 'c', 1), 'a:g b:g d c'],
    ['over the next group', 'a:g b:g x:g c:h d:h', (grade) => stepNode(grade, 'x', 1), 'a:g b:g c:h d:h x'],
    ['within its group it stays', 'a:g b:g c:g', (grade) => stepNode(grade, 'a', 1), 'b:g a:g c:g'],
    ['a moved node leaves its group', 'a:g b:g c:g d', (grade) => placeNode(grade, 'a', 9), 'b:g c:g d a'],
    ['joined before another', 'a b c', (grade) => joinNodes(grade, 'c', 'a', 'before', 'layer'), 'c:new a:new b'],
    ['joined to a group', 'a b:g c:g', (grade) => joinNodes(grade, 'a', 'b', 'after', 'layer'), 'b:g a:g c:g'],
    ['taken apart', 'a:g b:g c:h d:h', (grade) => ungroupNodes(grade, 'g'), 'a b c:h d:h'],
    ['a selection from an earlier node', 'a b', (grade) => takeSelection(grade, 'b', 'a'), 'a b<a'],
    ['its own selection again', 'a b<a', (grade) => takeSelection(grade, 'b', null), 'a b'],
  ])('%s', (_, before, change, expected) => {
    const grade = chain(before, ['g', 'h']);
    expect(change(grade)).toBeTruthy();
    expect(after(grade)).toBe(expected);
  });

  test.each<[string, (grade: Grade) => unknown]>([
    ['a neighbour of node 1', (grade) => addNode(grade, 'base', { beside: 'parallel' })],
    ['a node before the first', (grade) => stepNode(grade, 'a', -1)],
    ['node 1 moved', (grade) => placeNode(grade, 'base', 1)],
    ['node 1 joined', (grade) => joinNodes(grade, 'b', 'base', 'after', 'parallel')],
    ['a node joined to itself', (grade) => joinNodes(grade, 'b', 'b', 'after', 'parallel')],
    ['a selection from a later node', (grade) => takeSelection(grade, 'a', 'c')],
    ['the outside of no selection', (grade) => addOutside(grade, 'a', '')],
    ['a copy of a node that is gone', (grade) => duplicateNode(grade, 'x')],
  ])('there is no %s', (_, change) => {
    const grade = chain('a b c<b');
    expect(change(grade)).toBeFalsy();
    expect(grade).toEqual(chain('a b c<b'));
  });
});

test.each<[string, (grade: Grade) => unknown]>([
  ['goes', (grade) => removeNode(grade, 'a')],
  ['comes after them', (grade) => placeNode(grade, 'a', 3)],
])('nodes that selected nothing of their own are switched off when their source %s', (_, change) => {
  const grade = chain('a b<a c<b d<a');
  grade.layers![3]!.mask.key.on = true;
  change(grade);
  expect(grade.layers!.filter(({ enabled }) => !enabled).map(({ id }) => id)).toEqual(['b', 'c']);
});

test('node 1 is copied without its chain, and reset without losing it', () => {
  const own = { exposure: 0.3, soften: 0.2, baseAmount: 0.5, baseOff: true, baseName: 'Balance' };
  const grade: Grade = { ...chain('a:g b:g', ['g']), ...own, enabled: false };
  duplicateNode(grade, 'base');
  const [copy] = grade.layers!;
  expect(copy).toMatchObject({ name: 'Balance', amount: 0.5, enabled: true });
  expect(copy!.grade).toEqual({ ...defaultGrade(), exposure: 0.3, soften: 0.2 });

  resetNode(grade, 'base');
  const { layers, groups, ...rest } = grade;
  expect(rest).toEqual({ ...defaultGrade(), enabled: false, baseName: 'Balance' });
  expect([layers?.length, groups]).toEqual([3, { g: { kind: 'parallel' } }]);
});

test('a LUT takes over the strength of the one before it, and is seen', () => {
  const lut = { id: 'builtin:new', name: 'New', intensity: 1, first: true };
  const old = { id: 'builtin:old', name: 'Old', intensity: 0.4, first: false };
  const grade: Grade = { ...chain('a b'), lut: old, enabled: false, baseOff: true };
  grade.layers![0]!.enabled = false;
  expect(withLut(grade, lut)).toMatchObject({
    enabled: true,
    lut: { id: 'builtin:new', intensity: 0.4, first: false },
  });
  expect(withLut(grade, lut)).not.toHaveProperty('baseOff');
  expect(withLut(grade, lut, 'a')).toMatchObject({
    enabled: true,
    lut: old,
    layers: [{ enabled: true, grade: { lut: { id: 'builtin:new', intensity: 1, first: false } } }, { id: 'b' }],
  });

  const matched = chain('a b c');
  matched.layers![1]!.match = { ref: 'sunset', what: 'both' };
  expect(withLut(matched, lut)).toMatchObject({ lut: null, layers: [{}, { grade: { lut: { name: 'New' } } }, {}] });
  expect(withLut({ ...matched, lut: old }, lut).lut?.name).toBe('New');
});
