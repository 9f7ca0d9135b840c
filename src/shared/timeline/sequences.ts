/**
 * A project's sequences. The open one lies at the project's top level, the others wait in `sequences`; opening another
 * swaps the two.
 */

import { nanoid } from 'nanoid';
import { listClips } from '../motion/clipTime.ts';
import {
  type Clip,
  newClip,
  type Project,
  projectDuration,
  type Sequence,
  type SequenceFields,
  type SequenceView,
  type Track,
} from '../project.ts';
import { mapValues } from '../shape.ts';
import { mapClipRefs } from './clipRefs.ts';

export type SequenceInfo = Pick<Sequence, 'id' | 'name' | 'width' | 'height' | 'fps'> & {
  /** The end of the last clip. */
  duration: number;
  /** How many. */
  clips: number;
  open: boolean;
};

/** Every sequence in the order in which they are listed. */
export function seqOrder(project: Project): string[] {
  const { seqId, sequences } = project;
  const listed = project.seqOrder.filter((id) => id === seqId || id in sequences);
  const first = listed.includes(seqId) ? [] : [seqId];
  return [...new Set([...first, ...listed, ...Object.keys(sequences)])];
}

/** The end of the last clip. */
export function seqDuration(clips: Record<string, Clip>): number {
  return projectDuration({ clips });
}

/** A sequence's clips, wherever they are kept. */
export function seqClips(project: Project, id: string): Record<string, Clip> | null {
  return id === project.seqId ? project.clips : (project.sequences[id]?.clips ?? null);
}

export function seqInfo(project: Project, id: string): SequenceInfo | null {
  const open = id === project.seqId;
  const sequence = open ? project : project.sequences[id];
  if (!sequence) return null;
  const { width, height, fps, clips } = sequence;
  return {
    id,
    name: open ? project.seqName : sequence.name,
    width,
    height,
    fps,
    duration: seqDuration(clips),
    clips: listClips(clips).length,
    open,
  };
}

function nestedSequences(project: Project, id: string): string[] {
  return Object.values(seqClips(project, id) ?? {}).flatMap((clip) => clip.nest?.seqId ?? []);
}

/** The sequence, and all that it shows directly or through others. */
function* reachedFrom(project: Project, from: string): Generator<string> {
  const reached = new Set([from]);
  for (const id of reached) {
    yield id;
    for (const nested of nestedSequences(project, id)) reached.add(nested);
  }
}

/** Whether `outer` is `inner` or shows it, directly or through other sequences. */
export function seqContains(project: Project, outer: string, inner: string): boolean {
  for (const id of reachedFrom(project, outer)) if (id === inner) return true;
  return false;
}

/** The clips of the open sequence and of each that it shows, by sequence. */
export function shownSequences(project: Project): Pick<SequenceFields, 'clips'>[] {
  return [...reachedFrom(project, project.seqId)].flatMap((id) => {
    const clips = seqClips(project, id);
    return clips ? [{ clips }] : [];
  });
}

/** The other sequences that clips show, directly or through each other. */
export function sequencesShownBy(project: Project, clips: readonly Clip[]): Sequence[] {
  const shown = clips.flatMap(({ nest }) => (nest ? [...reachedFrom(project, nest.seqId)] : []));
  return [...new Set(shown)].flatMap((id) => project.sequences[id] ?? []);
}

/** The other sequences that show this one directly. */
export function nestedIn(project: Project, id: string): string[] {
  return seqOrder(project).filter((other) => other !== id && nestedSequences(project, other).includes(id));
}

/** Whether the sequence can be shown inside the open one without showing itself. */
export function canNestSequence(project: Project, id: string): boolean {
  return id in project.sequences && !seqContains(project, id, project.seqId);
}

export function nestClipOf(
  id: string,
  seqId: string,
  name: string,
  trackId: string,
  start: number,
  duration: number,
): Clip {
  return newClip({ id, kind: 'video', name, trackId, start, duration, nest: { seqId } });
}

/** All fields of a sequence: one that is left out here doesn't compile. It would stay when another sequence is opened. */
const EACH_FIELD: Record<keyof SequenceFields, true> = {
  width: true,
  height: true,
  fps: true,
  tracks: true,
  clips: true,
  markers: true,
  rangeIn: true,
  rangeOut: true,
  fixedSize: true,
  grade: true,
  unsaid: true,
};
const SEQ_FIELDS = Object.keys(EACH_FIELD) as (keyof SequenceFields)[];

function copyField<K extends keyof SequenceFields>(to: SequenceFields, from: SequenceFields, field: K): void {
  if (from[field] === undefined) delete to[field];
  else to[field] = from[field];
}

/** The open sequence as it is put aside. */
export function stashOf(project: Project, view?: SequenceView): Sequence {
  const { width, height, fps, tracks, clips } = project;
  const stash: Sequence = { id: project.seqId, name: project.seqName, width, height, fps, tracks, clips };
  for (const field of SEQ_FIELDS) copyField(stash, project, field);
  if (view) stash.view = view;
  return stash;
}

/** Puts a sequence at the project's top level, where the open one was before it was put aside. */
function loadInto(draft: Project, sequence: Sequence): void {
  for (const field of SEQ_FIELDS) copyField(draft, sequence, field);
  draft.seqId = sequence.id;
  draft.seqName = sequence.name;
}

/** Opens another sequence and puts the open one aside with its view. */
export function swapIn(draft: Project, id: string, view?: SequenceView): void {
  const { [id]: next, ...others } = draft.sequences;
  if (!next || id === draft.seqId) return;
  draft.sequences = { ...others, [draft.seqId]: stashOf(draft, view) };
  loadInto(draft, next);
  if (!draft.openTabs.includes(id)) draft.openTabs = [...draft.openTabs, id];
}

/** Changes the clips of the open sequence and of all others. */
export function inEverySequence(
  draft: SequenceFields & Pick<Project, 'sequences'>,
  change: (sequence: SequenceFields) => void,
): void {
  change(draft);
  draft.sequences = mapValues(draft.sequences, (sequence) => {
    const changed = { ...sequence };
    change(changed);
    return SEQ_FIELDS.every((field) => changed[field] === sequence[field]) ? sequence : changed;
  });
}

/** The project with every sequence listed once, and tabs for those that there are. */
export function withSequences(project: Project): Project {
  const order = seqOrder(project);
  const tabs = new Set(project.openTabs.filter((id) => order.includes(id)));
  return {
    ...project,
    seqOrder: order,
    openTabs: tabs.has(project.seqId) ? [...tabs] : [project.seqId, ...tabs],
  };
}

/** Copies of a sequence's tracks and clips under fresh ids; what points at a copied clip points at its copy. */
export function copyContent(
  tracks: Track[],
  clips: Record<string, Clip>,
  newId: (length: number) => string = nanoid,
  unsaid?: readonly Clip[],
): Pick<SequenceFields, 'tracks' | 'clips' | 'unsaid'> {
  const trackIds = new Map(tracks.map((track) => [track.id, newId(8)]));
  const clipIds = new Map(Object.keys(clips).map((id) => [id, newId(10)]));
  const copies = [...clipIds].map(([old, id]): [string, Clip] => {
    const clip = mapClipRefs(clips[old]!, (other) => clipIds.get(other));
    return [id, { ...clip, id, trackId: trackIds.get(clip.trackId) ?? clip.trackId }];
  });
  return {
    tracks: tracks.map((track) => ({ ...track, id: trackIds.get(track.id)! })),
    clips: Object.fromEntries(copies),
    ...(unsaid && {
      unsaid: unsaid.map((line) => ({ ...mapClipRefs(line, (other) => clipIds.get(other)), id: newId(10) })),
    }),
  };
}
