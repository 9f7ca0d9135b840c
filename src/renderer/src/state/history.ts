/**
 * Changes of the project, and taking them back.
 *
 * A step is the project as it was before a change: undoing shows it again. Every `edit` makes one.
 * A gesture is a change that goes on over several events, such as a drag: it makes one step of all its edits.
 * A change without history (`edit(change, false)`) makes no step: undoing the step before it takes it back too, and it
 * stays when a gesture that runs at the same time is taken back. Jobs add what they have measured in this way.
 */

import { isSame } from '#shared/isSame.ts';
import { withCaptionsInFront } from '#shared/layers/inFront.ts';
import { listClips } from '#shared/motion/clipTime.ts';
import type { Project, SequenceFields } from '#shared/project.ts';
import { mapValues } from '#shared/shape.ts';
import { withNestsFitted } from '#shared/timeline/nestFitting.ts';
import { cleanupTracks } from '#shared/timeline/tracks.ts';
import { type EditorState, get, set } from './core.ts';
import { type Change, changedProject } from './draft.ts';
import { restoreView, select } from './view.ts';

const UNDO_STEPS = 200;

/** The undo steps that language models have made, and whose each is: the assistant's, or another application's. */
const modelSteps = new WeakMap<Project, string>();

export function noteModelStep(step: Project, model: string): void {
  modelSteps.set(step, model);
}

export function isStepOf(model: string, step: Project): boolean {
  return modelSteps.get(step) === model;
}

/** The projects from which a model has gone back by undoing. */
const leftByModel = new WeakSet<Project>();

/** Undoes the last step for a model. */
export function undoAsModel(): void {
  undo();
  const left = get().future[0];
  if (left) leftByModel.add(left);
}

/** How many of a model's last steps the person has undone, since the last edit or the model's own undoing. */
export function modelStepsUndone(model: string): number {
  const { project, future } = get();
  const own = future.findIndex((left) => leftByModel.has(left));
  const byPerson = own < 0 ? future.length : own;
  return [project, ...future].slice(0, byPerson).filter((step) => isStepOf(model, step)).length;
}

/** What is known of a snapshot is true of its copy too. */
function keepMarks(copy: Project, snapshot: Project): Project {
  const model = modelSteps.get(snapshot);
  if (model) modelSteps.set(copy, model);
  if (leftByModel.has(snapshot)) leftByModel.add(copy);
  return copy;
}

/** The undo steps without the last one, if that begins with `before`: it is being continued. */
function stepsBefore(before: Project): Project[] {
  const { past } = get();
  return past.at(-1) === before ? past.slice(0, -1) : past;
}

/** Makes one undo step of what has changed since `before`; if nothing has, `before` stays. Ends the gesture. */
function recordStep(before: Project, after: Project): void {
  const project = withCaptionsInFront(withNestsFitted(after, before), before);
  // Lists of clips are much faster to walk than their maps.
  const content = (of: Project) => ({ ...of, updatedAt: 0, clips: listClips(of.clips), unsaid: of.unsaid ?? [] });
  const past = stepsBefore(before);
  if (!isSame(content(project), content(before))) {
    modelSteps.delete(before);
    set({ project, past: [...past.slice(-UNDO_STEPS), before], future: [], gesture: null });
  } else if (get().gesture || get().project !== before) set({ project: before, past, gesture: null });
}

/**
 * Adds media that has just arrived to all steps, if something was undone: it then stays, whether the user goes on to
 * undo or to redo. Otherwise it goes away with the step before it.
 */
function stepsWithMedia({ assets }: Project, before: Project): Partial<Pick<EditorState, 'past' | 'future'>> {
  const { past, future } = get();
  const come = future.length ? Object.values(assets).filter(({ id }) => !(id in before.assets)) : [];
  if (!come.length) return {};
  const withThem = (snapshot: Project): Project => {
    const known = new Set(Object.values(snapshot.assets).map(({ path }) => path));
    const added = come.filter(({ path }) => !known.has(path)).map((asset) => [asset.id, asset]);
    return keepMarks(
      Object.freeze({ ...snapshot, assets: { ...snapshot.assets, ...Object.fromEntries(added) } }),
      snapshot,
    );
  };
  return { past: past.map(withThem), future: future.map(withThem) };
}

/** Whether the code that runs now belongs to the running gesture. */
let isWithinGesture = false;

type Lanes = Pick<SequenceFields, 'tracks' | 'clips' | 'unsaid'>;

/**
 * Replaces the open sequence by `after`, which was made from `earlier`, and not from the sequence as it is now.
 * Every event of a drag does this: clips that have made way are whole again once the drag has passed them.
 */
export function editFrom(earlier: Lanes, after: Lanes): void {
  if (!isWithinGesture) endGesture();
  const { project, gesture } = get();
  const { tracks, clips, unsaid } = earlier;
  const next = changedProject({ ...project, tracks, clips, unsaid }, (draft) => {
    draft.tracks = after.tracks;
    draft.clips = after.clips;
    draft.unsaid = after.unsaid;
  });
  if (gesture) set({ project: next });
  else recordStep(project, next);
}

/**
 * Changes the project, as one undo step unless `history` is false or the change belongs to the running gesture. A
 * change from elsewhere ends the gesture first, as a release does. Without history it leaves the gesture running, and
 * stays when the gesture is cancelled.
 */
export function edit(change: Change, history = true): void {
  if (history && !isWithinGesture) endGesture();
  const { project, gesture } = get();
  const next = changedProject(project, change);
  if (next === project) return;
  if (history && !gesture) recordStep(project, next);
  else if (!gesture || isWithinGesture) set({ project: next, ...stepsWithMedia(next, project) });
  else if (next.seqId === project.seqId)
    set({
      project: next,
      gesture: gesture === project ? next : changedProject(gesture, change),
      ...stepsWithMedia(next, project),
    });
  else {
    // What the gesture changes is no longer shown.
    endGesture();
    edit(change, false);
  }
}

/** Changes the project and all undo steps alike, so that undoing doesn't bring the old state back. */
export function editEveryStep(change: Change): void {
  edit(change, false);
  const { past, future } = get();
  const step = (project: Project) => keepMarks(changedProject(project, change), project);
  set({ past: past.map(step), future: future.map(step) });
}

/**
 * Makes one undo step of all changes until `endGesture`; returns the project as the step keeps it. An earlier `step` is
 * continued if it is still the last one.
 */
export function beginGesture(step: Project | null = null): Project {
  const running = get().gesture;
  if (running && isWithinGesture) return running;
  endGesture();
  isWithinGesture = true;
  const { project, past } = get();
  const begun = step !== null && past.at(-1) === step ? step : project;
  set({ gesture: begun });
  return begun;
}

/**
 * Runs one event of a gesture that lasts over several. Other code can run between the events, and ends the gesture when
 * it changes the project: so each event leaves the project in a state that can stay.
 */
export function duringGesture(part: () => void): void {
  isWithinGesture = true;
  try {
    part();
  } finally {
    isWithinGesture = false;
  }
}

/** The project as it was when the running gesture began, with what background jobs have changed since. */
export function beforeGesture(): Project {
  const { gesture, project } = get();
  return gesture ?? project;
}

export function endGesture(): void {
  isWithinGesture = false;
  const { gesture, project } = get();
  if (!gesture) return;
  recordStep(gesture, project === gesture ? project : changedProject(project, cleanupTracks));
  // A drag splits the clips that it passes over. Such parts may be selected, and gone by now.
  const { selection, project: now } = get();
  const left = selection.filter((id) => id in now.clips);
  if (left.length < selection.length) select(left);
}

/**
 * Makes one undo step of what `work` changes, or continues an earlier one, as `beginGesture` does. Returns the step;
 * null when nothing has changed.
 */
export function inOneStep(work: () => void, step: Project | null = null): Project | null {
  if (isWithinGesture && get().gesture) {
    work();
    return step;
  }
  const begun = beginGesture(step);
  try {
    work();
  } finally {
    endGesture();
  }
  return get().past.at(-1) === begun ? begun : null;
}

/** A snapshot with its media items as they are known now. Undoing changes only their folders. */
function withMediaNow(snapshot: Project, { assets }: Project): Project {
  const known = mapValues(snapshot.assets, (asset) => {
    const now = assets[asset.id];
    if (!now || now === asset) return asset;
    return now.folder === asset.folder ? now : { ...now, folder: asset.folder };
  });
  return known === snapshot.assets ? snapshot : keepMarks(Object.freeze({ ...snapshot, assets: known }), snapshot);
}

/** Shows a snapshot. If it has another sequence open, that one gets its own playhead and zoom back. */
function restore(snapshot: Project, steps: Partial<Pick<EditorState, 'past' | 'future'>>): void {
  const { project, selection } = get();
  if (snapshot.seqId !== project.seqId) restoreView(project.sequences[snapshot.seqId]?.view);
  const left = selection.filter((id) => id in snapshot.clips);
  // A new list would say that clips have been picked, and Delete would take them.
  const picked = left.length < selection.length ? left : selection;
  set({ ...steps, project: withMediaNow(snapshot, project), gesture: null, selection: picked });
}

/** Puts the project back as it was when the running gesture began; false when none is running. */
export function cancelGesture(): boolean {
  const { gesture } = get();
  if (gesture) restore(gesture, { past: stepsBefore(gesture) });
  return gesture !== null;
}

/** Undoes the last step, or only the running gesture. */
export function undo(): void {
  if (cancelGesture()) return;
  const { project, past, future } = get();
  const last = past.at(-1);
  leftByModel.delete(project);
  if (last) restore(last, { past: past.slice(0, -1), future: [project, ...future] });
}

export function redo(): void {
  endGesture();
  const { project, past, future } = get();
  const next = future[0];
  if (next) restore(next, { past: [...past, project], future: future.slice(1) });
}
