import { expect, test } from 'vitest';
import { DEFAULT_CAROUSEL } from '../layers/carousel.ts';
import { DEFAULT_GLASS, DEFAULT_LOGO } from '../layers/glass.ts';
import { EMPTY_CELL, newSplit } from '../layers/split.ts';
import { newClip } from '../project.ts';
import { mediaOf, withoutMedia } from './mediaRefs.ts';

const showing = (clip: Parameters<typeof withoutMedia>[0]) => ({ names: mediaOf(clip), left: withoutMedia(clip, 'a') });
const clip = newClip({ kind: 'text', name: '', trackId: 't', start: 0, duration: 1 });

test('a media item that is gone takes the clips with it that show nothing else, and leaves the others without it', () => {
  const cell = (asset: string) => ({ ...EMPTY_CELL, asset });
  const carousel = { ...DEFAULT_CAROUSEL, items: ['a', 'b'] };
  const split = { ...newSplit(), cells: [cell('a'), cell('b')] };
  const glass = { ...DEFAULT_GLASS, logo: { ...DEFAULT_LOGO, asset: 'a' } };

  expect(showing({ ...clip, kind: 'video', assetId: 'a' })).toEqual({ names: ['a'], left: null });
  expect(showing({ ...clip, carousel: { ...carousel, items: ['a'] } })).toEqual({ names: ['a'], left: null });
  expect(showing({ ...clip, carousel }).left).toMatchObject({ carousel: { items: ['b'] } });
  expect(showing({ ...clip, split }).left?.split?.cells.map(({ asset }) => asset)).toEqual([null, 'b']);
  expect(showing({ ...clip, glass }).left).toMatchObject({ glass: { logo: null } });
  expect(withoutMedia(clip, 'a')).toBe(clip);
});
