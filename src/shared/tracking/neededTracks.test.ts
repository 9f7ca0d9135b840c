import { expect, test } from 'vitest';
import { newMask } from '../layers/mask.ts';
import { type Asset, type Clip, createProject, newClip, type Project } from '../project.ts';
import { richProject } from '../testing.ts';
import type { FollowLink } from './follow.ts';
import { neededTracks, trackCovers } from './neededTracks.ts';

const FACE = 'face@0.500,0.500,1.00';
const link = (clipId: string): FollowLink => ({ clipId, track: FACE, size: false, ref: 0, pending: true });

function film(id: string, start: number, more: Partial<Clip> = {}): Clip {
  const clip = { id, kind: 'video', name: id, trackId: 'v', assetId: 'a', start, offset: start, duration: 10 } as const;
  return newClip({ ...clip, ...more });
}

function projectOf(...clips: Clip[]): Project {
  return { ...createProject(), clips: Object.fromEntries(clips.map((clip) => [clip.id, clip])) };
}

function title(id: string, follow: FollowLink, more: Partial<Clip> = {}): Clip {
  return newClip({ id, kind: 'text', name: id, trackId: 't', start: 0, duration: 15, follow, ...more });
}

test('every tie of a clip names its track', () => {
  const names = neededTracks(richProject()).map(({ assetId, track }) => `${assetId}|${track}`);
  expect(names).toEqual(['film|face@0.500,0.500,1.00', 'film|camera@0', 'film|marks@1,1,1', 'film|quad@1']);
});

test('one track serves all who follow it, over every piece of the footage that they see', () => {
  const masked = film('first', 0, { masks: [{ ...newMask('m', 'rect', 1), follow: link('') }] });
  const project = projectOf(masked, film('second', 10), film('later', 400), title('a', link('first')));
  expect(neededTracks(project)).toEqual([
    { assetId: 'a', track: FACE, footage: [project.clips.first, project.clips.second] },
  ]);
  expect(neededTracks(projectOf(title('b', link('gone'))))).toEqual([]);
});

test.each([
  ['all of it', 0, 20.1, true],
  ['up to a frame less', 0.04, 19.95, true],
  ['only the first piece', 0, 12, false],
  ['none from the start', 2, 30, false],
])('a track that reaches %s', (_, start, end, covers) => {
  const asset = { duration: 600, tracks: { [FACE]: { path: '/t', start, end } } } as unknown as Asset;
  expect(trackCovers(asset, { assetId: 'a', track: FACE, footage: [film('1', 0), film('2', 10)] })).toBe(covers);
});
