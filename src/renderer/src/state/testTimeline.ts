/**
 * For tests of edits: opens a project in the store, and describes what lies on its tracks. The host is that of `testing.ts`.
 */

import { expect } from 'vitest';
import type { Project, SequenceFields } from '#shared/project.ts';
import { clipEnd, TOUCH, trackClips } from '#shared/timeline/tracks.ts';
import * as store from './store.ts';
import { asset, projectWith } from './testing.ts';

const { get, set } = store;

export function openForTest(project: Project): void {
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 0, magnet: true });
}

/** Opens a project whose media has a film of 10 seconds. */
export function openWithFilm(clips: Parameters<typeof projectWith>[0]): void {
  const project = projectWith(clips);
  project.assets.film = asset({ id: 'film' });
  openForTest(project);
}

/** Three clips on the main track: two that touch, and one after a gap. */
export function openThreeClips(): void {
  openWithFilm([
    { id: 'a', start: 0, duration: 4 },
    { id: 'b', start: 4, duration: 4 },
    { id: 'c', start: 10, duration: 2 },
  ]);
}

/** "start-end@offset" of a track's clips, in order. */
export function trackLayout(trackIndex = 0): string {
  const { project } = get();
  return trackClips(project, project.tracks[trackIndex]!.id)
    .map((clip) => `${+clip.start.toFixed(3)}-${+clipEnd(clip).toFixed(3)}@${+clip.offset.toFixed(3)}`)
    .join(' ');
}

/** An edit of the three clips, and the layout that it makes of them. */
export type EditCase = [what: string, act: () => void, expected: string];

export function expectEdit(act: () => void, expected: string): void {
  act();
  expect(trackLayout()).toBe(expected);
  store.undo();
  expect(trackLayout()).toBe('0-4@0 4-8@0 10-12@0');
}

/** The faults of a sequence that no edit may leave. No clip is shorter than a frame at the `fastest` rate. */
export function sequenceFaults(project: Project, sequence: SequenceFields, fastest: number): string[] {
  const found: string[] = [];
  const tracks = new Set(sequence.tracks.map((track) => track.id));
  for (const clip of Object.values(sequence.clips)) {
    if (clip.duration < 1 / fastest - TOUCH) found.push(`${clip.id} is ${clip.duration} s long`);
    if (clip.start < 0 || clip.offset < -TOUCH) found.push(`${clip.id} begins before 0`);
    if (!tracks.has(clip.trackId)) found.push(`${clip.id} lies on no track`);
    if (clip.assetId && !project.assets[clip.assetId]) found.push(`${clip.id} has no media`);
    if (clip.nest && clip.nest.seqId !== project.seqId && !project.sequences[clip.nest.seqId])
      found.push(`${clip.id} shows no sequence`);
  }
  for (const track of sequence.tracks) {
    const clips = trackClips(sequence, track.id);
    for (const [index, clip] of clips.entries()) {
      const next = clips[index + 1];
      if (next && clipEnd(clip) > next.start + 1e-5) found.push(`${clip.id} and ${next.id} overlap`);
    }
  }
  return found;
}

/** Random numbers from 0 to 1, the same for each seed. */
export function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
}
