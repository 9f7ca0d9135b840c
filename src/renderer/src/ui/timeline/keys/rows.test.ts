import { expect, it } from 'vitest';
import { DEFAULT_CHROMA } from '#shared/color/chroma.ts';
import { newMask } from '#shared/layers/mask.ts';
import type { Clip } from '#shared/project.ts';
import { CLIP_STATE, get, set } from '#window/state/store.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { sectionsFor } from './rows.ts';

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
});
