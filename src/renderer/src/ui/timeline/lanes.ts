/** The clips of the open sequence by track, as the timeline shows them. */

import type { Clip, SequenceFields } from '#shared/project.ts';

type Clips = SequenceFields['clips'];
type Lanes = ReadonlyMap<string, readonly Clip[]>;

const EMPTY: readonly Clip[] = [];

let known: Clips = {};
let lanes: Lanes = new Map();

function same(a: readonly Clip[], b: readonly Clip[]): boolean {
  return a.length === b.length && a.every((clip, i) => clip === b[i]);
}

function sorted(clips: Clips): Lanes {
  const byTrack = new Map<string, Clip[]>();
  for (const id in clips) {
    const clip = clips[id]!;
    const list = byTrack.get(clip.trackId);
    if (list) list.push(clip);
    else byTrack.set(clip.trackId, [clip]);
  }
  for (const list of byTrack.values()) list.sort((a, b) => a.start - b.start);
  return byTrack;
}

/** A track's clips in order of start: the same value until one of them changes. */
export function laneClips(clips: Clips, trackId: string): readonly Clip[] {
  if (clips !== known) {
    const before = lanes;
    const kept = [...sorted(clips)].map(([id, list]): [string, readonly Clip[]] => {
      const old = before.get(id) ?? EMPTY;
      return [id, same(old, list) ? old : list];
    });
    lanes = new Map(kept);
    known = clips;
  }
  return lanes.get(trackId) ?? EMPTY;
}
