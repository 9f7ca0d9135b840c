/**
 * Reading a project: whatever its file holds, what comes out is a project that everything else can trust. What can't be
 * used is left out and counted, so that it can be said.
 */

import { createProject, type Project, type SequenceFields } from './project.ts';
import { projectShape } from './records.ts';
import { type Lost, lose, mapped, type Subject } from './shape.ts';
import { withoutStrays } from './timeline/clipRefs.ts';
import { withCutsKnown } from './timeline/cuts.ts';
import { withSequences } from './timeline/sequences.ts';
import { tiedToTalk } from './timeline/talk/oldLines.ts';
import { withLinesTied } from './timeline/talk/spokenLines.ts';
import { clipEnd, ensureTrack, kindOfTrack, trackClips } from './timeline/tracks.ts';
import type { Lang } from './ui.ts';

type Lanes = Pick<SequenceFields, 'tracks' | 'clips'>;

export type LeftOut = { what: Subject; count: number };

export function readProject(file: unknown, lang?: Lang): { project: Project; leftOut: LeftOut[] } {
  const lost: Lost = new Map();
  const fresh = createProject('', lang);
  const read = projectShape(fresh)(file, lost) ?? fresh;
  const sequences = mapped(read.sequences, (sequence, id) => {
    if (id !== read.seqId) return { ...sequence, ...tied(sequence, read.assets, lost) };
    lose(lost, 'sequences');
    return undefined;
  });
  const project = withSequences({ ...read, ...tied(read, read.assets, lost), assets: filed(read), sequences });
  return { project, leftOut: [...lost].map(([what, count]) => ({ what, count })) };
}

/** A sequence's clips with ties to each other only, and a place on a track for each of them. */
function tied({ tracks, clips, fps }: SequenceFields, assets: Project['assets'], lost: Lost): Lanes {
  const lanes = { tracks: [...tracks], clips: mapped(clips, (clip) => withoutStrays(clip, (id) => id in clips)) };
  const known = new Set(tracks.map((track) => track.id));
  for (const id in clips) {
    const { kind, trackId } = clips[id]!;
    if (known.has(trackId)) continue;
    known.add(trackId);
    lose(lost, 'tracks');
    const row = kindOfTrack(kind);
    ensureTrack(lanes, row, row === 'visual' ? 'top' : 'bottom').id = trackId;
  }
  for (const kind of ['visual', 'audio'] as const) {
    if (!lanes.tracks.some((track) => track.kind === kind)) ensureTrack(lanes, kind, 'bottom');
  }
  lanes.clips = withLinesTied(tiedToTalk(lanes, assets));
  lanes.clips = withCutsKnown({ ...lanes, fps });
  return apart(lanes, 1 / fps);
}

/** Where clips of one track lie over each other by a frame or more, the later ones have a track of their own. */
function apart({ tracks, clips }: Lanes, frame: number): Lanes {
  const lanes = { tracks: [...tracks], clips };
  const rows = [...tracks];
  for (const { id, kind } of rows) {
    let end = 0;
    const over = new Set<string>();
    for (const clip of trackClips(lanes, id)) {
      if (end - clip.start >= frame) over.add(clip.id);
      else end = clipEnd(clip);
    }
    if (!over.size) continue;
    const own = ensureTrack(lanes, kind, kind === 'visual' ? 'top' : 'bottom');
    rows.push(own);
    lanes.clips = mapped(lanes.clips, (clip) => (over.has(clip.id) ? { ...clip, trackId: own.id } : clip));
  }
  return lanes;
}

/** The media, none of it in a folder that is gone. */
function filed({ assets, mediaFolders = [] }: Project): Project['assets'] {
  const folders = new Set(mediaFolders.map((folder) => folder.id));
  return mapped(assets, (asset) => {
    if (asset.folder === undefined || folders.has(asset.folder)) return asset;
    const { folder, ...loose } = asset;
    return loose;
  });
}
