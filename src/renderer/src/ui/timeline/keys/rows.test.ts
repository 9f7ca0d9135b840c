import { expect, it } from 'vitest';
import { DEFAULT_CHROMA } from '#shared/color/chroma.ts';
import { newMask } from '#shared/layers/mask.ts';
import { EXTRA_PROPS } from '#shared/motion/extraProps.ts';
import type { Clip } from '#shared/project.ts';
import { dict } from '#window/i18n/texts/index.ts';
import { CLIP_STATE, get, set } from '#window/state/store.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { ROWS, sectionsFor, setShown, shownValue } from './rows.ts';

function show(given: Partial<Clip>): Clip {
  const project = projectWith([{ id: 'a', start: 0, duration: 5, assetId: 'film', ...given }]);
  project.assets = { film: asset({ id: 'film' }), mute: asset({ id: 'mute', hasAudio: false }) };
  set({ ...CLIP_STATE, project, playhead: 1 });
  return project.clips.a!;
}

const PLACE = 'x y scale rotation opacity ax ay';

it.each<[string, Partial<Clip>, string]>([
  ['a video', {}, `${PLACE} volume`],
  ['a video that is silent for now', { disabled: true, ramp: [{ x: 0, v: 1 }] }, `${PLACE} volume`],
  ['a video without its sound', { detached: true }, PLACE],
  ['a nested sequence', { assetId: undefined, nest: { seqId: 'b' } }, `${PLACE} volume`],
  ['a sound', { kind: 'audio' }, 'volume'],
  ['a silent sound', { kind: 'audio', assetId: 'mute' }, ''],
  ['an adjustment', { kind: 'adjust', assetId: undefined }, 'opacity'],
  [
    'a width that was keyed',
    { keys: { scaleW: [{ t: 0, v: 1, ease: 'hold' }] } },
    'x y scale scaleW rotation opacity ax ay volume',
  ],
])('%s has the rows that it can use', (_, given, props) => {
  const [motion] = sectionsFor(show(given), get().project);
  expect(motion?.rows.map(({ prop }) => prop).join(' ')).toBe(props);
});

it('has a section for each kind of setting and for each mask', () => {
  const masks = ['m', 'n'].map((id) => newMask(id, 'rect', 1));
  const sections = sectionsFor(show({ masks, chroma: DEFAULT_CHROMA }), get().project);
  expect(sections.map(({ id, rows }) => [id, rows.length])).toEqual([
    ['motion', 8],
    ['color', 8],
    ['chroma', 3],
    ['mask:m', 6],
    ['mask:n', 6],
  ]);
  expect(EXTRA_PROPS.filter(({ label }) => !(label in dict))).toEqual([]);
});

it('takes back a value as it shows it, within what the property can have', () => {
  const rows = sectionsFor(show({}), get().project).flatMap((section) => section.rows);
  const now = (prop: string, shown?: number) => {
    const row = rows.find((one) => one.prop === prop)!;
    const { project } = get();
    if (shown !== undefined) setShown(row, project.clips.a!, shown);
    return shownValue(row, get().project, get().project.clips.a!, 1);
  };
  for (const { prop } of ROWS.filter((row) => row.prop !== 'scaleW')) expect(now(prop, 40), prop).toBeCloseTo(40);
  expect(now('x')).toBe(40);
  expect(get().project.clips.a!.transform.x).toBe(40 - get().project.width / 2);
  expect(now('grade.exposure', 250)).toBe(100);
});
