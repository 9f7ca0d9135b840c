import { expect, test } from 'vitest';
import { type ColorLayer, defaultGrade, type Grade, newColorLayer, WHOLE_VIDEO } from '#shared/color/grade.ts';
import { newClip } from '#shared/project.ts';
import { newMatte, PERSON_MATTE } from '#shared/tracking/mattes.ts';
import { type ColorTools, clipGrade, inspected, type NodeView, videoGrades, withReadyMattes } from './shownGrade.ts';

const node = (id: string, more: Partial<ColorLayer> = {}): ColorLayer => ({ ...newColorLayer(id, ''), ...more });
const fromB = { ...newColorLayer('', '').mask, from: { node: 'b' } };
const CHAIN: Grade = {
  ...defaultGrade(),
  layers: [node('a'), node('b', { group: 'g' }), node('c', { group: 'g', enabled: false, mask: fromB }), node('d')],
};

/** The nodes of a grade: in brackets when they are off, with a star when they show their selection. */
function written(grade: Grade | undefined): string | undefined {
  return grade?.layers?.map(({ id, enabled, view }) => (enabled ? id : `(${id})`) + (view ? '*' : '')).join(' ');
}

test.each<[view: NodeView, nodeId: string, nodes: string]>([
  ['input', 'c', 'a (b)'],
  ['mask', 'c', 'a (b) c*'],
  ['solo', 'd', '(a) (b) (c) d'],
  ['upto', 'a', 'a'],
  ['mask', 'gone', 'a b (c) d'],
])('a look at the %s of node %s draws the nodes %s', (view, nodeId, nodes) => {
  expect(written(inspected(CHAIN, nodeId, view))).toBe(nodes);
});

const LUT = { id: 'new', name: '', intensity: 0.5, first: false };
const OLD = { id: 'old', name: '', intensity: 0.7, first: true };
const GRADE: Grade = {
  ...defaultGrade(),
  enabled: false,
  baseOff: true,
  lut: OLD,
  layers: [node('a', { enabled: false }), node('b')],
};

/** The LUTs that are switched on, with their nodes. */
function luts(grade: Grade | undefined): string[] {
  if (!grade?.enabled) return [];
  const base = grade.lut && !grade.baseOff ? [`${grade.lut.id} ${grade.lut.intensity}`] : [];
  const nodes = (grade.layers ?? []).filter((layer) => layer.enabled && layer.grade.lut);
  return [...base, ...nodes.map(({ id, grade: { lut } }) => `${id}: ${lut?.id} ${lut?.intensity}`)];
}

test('a LUT on trial replaces the one in the node that is edited', () => {
  const clip = newClip({ id: 'clip', kind: 'video', name: '', trackId: '', start: 0, duration: 1, color: GRADE });
  const tried = (clipIds: string[], nodeId?: string) =>
    luts(clipGrade({ tryLut: { lut: LUT, clipIds, nodeId } }, clip));
  expect(tried(['clip'])).toEqual(['new 0.7']);
  expect(tried(['clip'], 'a')).toEqual(['a: new 1']);
  expect(tried(['clip', 'other'], 'a')).toEqual(['new 0.7']);
  expect(tried(['other'])).toEqual([]);
});

test('the grade of the video is applied to everything, and so is a LUT on trial without clips', () => {
  const over = (tools: ColorTools, grade?: Grade) => videoGrades(tools, grade).map(luts);
  const trial = (clipIds: string[]) => ({ tryLut: { lut: LUT, clipIds } });
  expect(over({})).toEqual([]);
  expect(over(trial([WHOLE_VIDEO]))).toEqual([['new 1']]);
  expect(over(trial([]), { ...GRADE, enabled: true, baseOff: false })).toEqual([['old 0.7'], ['new 1']]);
  expect(over({ ...trial([]), bypassColor: true }, GRADE)).toEqual([]);
});

test('a node is left out while its matte is loading, and so are nodes that use its selection', () => {
  const from = (id: string) => ({ mask: { ...newColorLayer('', '').mask, from: { node: id } } });
  const limited = { mask: { ...newColorLayer('', '').mask, matte: newMatte('person') } };
  const layers = [node('a'), node('last', from('next')), node('next', from('who')), node('who', limited), node('z')];
  const grade = { ...defaultGrade(), layers };
  expect(written(withReadyMattes(grade))).toBe('a z');
  expect(withReadyMattes(grade, { [PERSON_MATTE]: 'texture' })).toBe(grade);
});
