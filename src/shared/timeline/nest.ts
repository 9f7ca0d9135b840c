/**
 * Nesting: sequences shown inside the open one. Drawing, sound and export read the flattened project, in which the
 * nested clips lie on the open sequence's clock like any others. There, the `group` of a clip is the nest clip that it lies
 * in, and its `owners` are all nest clips around it. `nestFitting.ts` fits nest clips to a sequence that was edited.
 */

import { fadeGain, isActive, listClips } from '../motion/clipTime.ts';
import { volumeAt } from '../motion/keyframes.ts';
import type { Clip, Project, Track } from '../project.ts';
import { mapClipRefs, tiesOf } from './clipRefs.ts';
import { clipEnd } from './tracks.ts';

/** Nests are laid out and drawn up to this many levels deep. */
const MAX_DEPTH = 8;

const idInNest = (nest: Clip, id: string) => `${nest.id}~${id}`;

/** A nested clip as an ordinary one on the open sequence's clock. */
function nestedClip(clip: Clip, nest: Clip): Clip {
  const copy = mapClipRefs(clip, (id) => idInNest(nest, id));
  copy.id = idInNest(nest, clip.id);
  copy.trackId = idInNest(nest, clip.trackId);
  copy.start = clip.start + (nest.start - nest.offset);
  copy.group = nest.id;
  return copy;
}

/** Whether a clip, or the transition at its start, shows between two times. */
function reaches({ start, duration, transitionIn }: Clip, from: number, to: number): boolean {
  const half = (transitionIn?.duration ?? 0) / 2;
  return start - half < to && start + Math.max(duration, half) > from;
}

function withNestsLaidOut(project: Project, nests: Clip[]): Project {
  const tracks = [...project.tracks];
  const clips = { ...project.clips };

  /** Adds what a nest shows between two times. `around` names the sequences it sits in: none is shown inside itself. */
  function add(nest: Clip, from: number, to: number, around: string[]): void {
    const id = nest.nest?.seqId ?? '';
    const sequence = project.sequences[id];
    if (!sequence || around.includes(id) || around.length > MAX_DEPTH) return;
    for (const track of sequence.tracks) tracks.push({ ...track, id: idInNest(nest, track.id) });

    const shift = nest.start - nest.offset;
    const first = Math.max(from, nest.start);
    const last = Math.min(to, clipEnd(nest));
    const shown = new Set(listClips(sequence.clips).filter((clip) => reaches(clip, first - shift, last - shift)));
    for (const clip of shown) {
      const copy = nestedClip(clip, nest);
      clips[copy.id] = copy;
      if (copy.nest) add(copy, first, last, [...around, id]);
      // What a clip is tied to is read even where it can't be seen itself: another piece of it may be.
      for (const id of tiesOf(clip)) {
        const footage = sequence.clips[id];
        if (footage) shown.add(footage);
      }
    }
  }

  for (const nest of nests) add(nest, Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY, [project.seqId]);
  return { ...project, tracks, clips };
}

/** Only the last one is kept: undoing holds on to hundreds of earlier projects, and their copies would pile up. */
let last: { project: Project; flat: Project } | null = null;

/**
 * The open sequence with the contents of its nests, as far as they can be seen or heard; the project itself where
 * nothing is nested.
 */
export function flatten(project: Project): Project {
  if (last?.project !== project) {
    const nests = listClips(project.clips).filter((clip) => clip.nest);
    last = { project, flat: nests.length ? withNestsLaidOut(project, nests) : project };
  }
  return last.flat;
}

/** The project with the frame, rate and grade of the sequence that a nest clip shows. */
export function nestView(project: Project, nest: Clip): Project | null {
  const sequence = nest.nest && project.sequences[nest.nest.seqId];
  if (!sequence) return null;
  const { width, height, fps, grade } = sequence;
  return { ...project, width, height, fps, grade };
}

/** The project as the sequence that a clip of the flattened project lies in sees it. */
export function ownView(project: Project, clip: Clip): Project {
  const nest = clip.group && project.clips[clip.group];
  return (nest && nestView(project, nest)) || project;
}

/** The nest clips around a clip of the flattened project, innermost first. */
export function owners(project: Project, clip: Clip): Clip[] {
  const nest = clip.group && project.clips[clip.group];
  return nest ? [nest, ...owners(project, nest)] : [];
}

function trackOf(project: Project, clip: Clip): Track | undefined {
  return project.tracks.find((track) => track.id === clip.trackId);
}

/** Whether every nest around a clip is on screen at `t`. */
export function groupActive(project: Project, clip: Clip, t: number): boolean {
  return owners(project, clip).every((nest) => !nest.disabled && isActive(nest, t) && !trackOf(project, nest)?.hidden);
}

/** The span in which every nest around a clip plays. */
export function groupWindow(project: Project, clip: Clip): [from: number, to: number] {
  const nests = owners(project, clip);
  return [Math.max(...nests.map((nest) => nest.start)), Math.min(...nests.map(clipEnd))];
}

/** How loud the nests around a clip let it be at `t`. */
export function groupGain(project: Project, clip: Clip, t: number): number {
  let gain = 1;
  for (const nest of owners(project, clip)) {
    if (nest.disabled || nest.muted || trackOf(project, nest)?.muted) return 0;
    gain *= volumeAt(nest, t) * fadeGain(nest, t);
  }
  return gain;
}

/** Whether that gain changes over time. */
export function groupGainVaries(project: Project, clip: Clip): boolean {
  return owners(project, clip).some((nest) => nest.fadeIn > 0 || nest.fadeOut > 0 || !!nest.keys?.volume?.length);
}
