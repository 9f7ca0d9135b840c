/**
 * Reads a project: whatever its file holds, the result is a project that all other code can trust. What can't be used
 * is left out and counted, so that the user can be told. `records.ts` knows the fields of every record.
 */

import { createProject, type Project, type SequenceFields } from './project.ts';
import { projectShape } from './records.ts';
import { countLoss, type Losses, type LossSubject, mapValues } from './shape.ts';
import { withListedFixes } from './speech/wordFixes.ts';
import { withOldTransitionsMarked } from './timeline/adjacentClips.ts';
import { withoutMissingRefs } from './timeline/clipRefs.ts';
import { withSequences } from './timeline/sequences.ts';
import { tieLinesToTalk } from './timeline/talk/oldLines.ts';
import { withMovedLinesMarked } from './timeline/talk/spokenLines.ts';
import { clipEnd, ensureTrack, kindOfTrack, trackClips } from './timeline/tracks.ts';
import type { Lang } from './ui.ts';

type Lanes = Pick<SequenceFields, 'tracks' | 'clips'>;

export type LeftOut = { what: LossSubject; count: number };

export function readProject(file: unknown, lang?: Lang): { project: Project; leftOut: LeftOut[] } {
  const lost: Losses = new Map();
  const fresh = createProject('', lang);
  const read = projectShape(fresh)(withListedFixes(file, lost), lost) ?? fresh;
  const sequences = mapValues(read.sequences, (sequence, id) => {
    if (id !== read.seqId) return { ...sequence, ...repairLanes(sequence, read.assets, lost) };
    countLoss(lost, 'sequences');
    return undefined;
  });
  const project = withSequences({
    ...read,
    ...repairLanes(read, read.assets, lost),
    assets: withoutLostFolders(read),
    sequences,
  });
  return { project, leftOut: [...lost].map(([what, count]) => ({ what, count })) };
}

/** A sequence's tracks and clips, without references to clips that are gone, and with a track for each clip. */
function repairLanes({ tracks, clips, fps }: SequenceFields, assets: Project['assets'], lost: Losses): Lanes {
  const lanes = {
    tracks: [...tracks],
    clips: mapValues(clips, (clip) => withoutMissingRefs(clip, (id) => id in clips)),
  };
  const known = new Set(tracks.map((track) => track.id));
  for (const id in clips) {
    const { kind, trackId } = clips[id]!;
    if (known.has(trackId)) continue;
    known.add(trackId);
    countLoss(lost, 'tracks');
    const row = kindOfTrack(kind);
    ensureTrack(lanes, row, row === 'visual' ? 'top' : 'bottom').id = trackId;
  }
  for (const kind of ['visual', 'audio'] as const) {
    if (!lanes.tracks.some((track) => track.kind === kind)) ensureTrack(lanes, kind, 'bottom');
  }
  lanes.clips = withMovedLinesMarked(tieLinesToTalk(lanes, assets));
  lanes.clips = withOldTransitionsMarked({ ...lanes, fps });
  return separateOverlaps(lanes, 1 / fps);
}

/** Moves clips that lie over an earlier clip of their track by a frame or more to a new track. */
function separateOverlaps({ tracks, clips }: Lanes, frame: number): Lanes {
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
    lanes.clips = mapValues(lanes.clips, (clip) => (over.has(clip.id) ? { ...clip, trackId: own.id } : clip));
  }
  return lanes;
}

/** The media, taken out of folders that are gone. */
function withoutLostFolders({ assets, mediaFolders = [] }: Project): Project['assets'] {
  const folders = new Set(mediaFolders.map((folder) => folder.id));
  return mapValues(assets, (asset) => {
    if (asset.folder === undefined || folders.has(asset.folder)) return asset;
    const { folder, ...loose } = asset;
    return loose;
  });
}
