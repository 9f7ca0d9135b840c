/** Copying grades from one clip to others, and saving them as the user's own looks for every project. */

import { nanoid } from 'nanoid';
import { create } from 'zustand';
import { type Grade, WHOLE_VIDEO } from '#shared/color/grade.ts';
import { colorNodes, gradeCopy } from '#shared/color/nodes.ts';
import { GRADE_SHAPE } from '#shared/color/records.ts';
import { isFootage } from '#shared/layers/kind.ts';
import { listClips } from '#shared/motion/clipTime.ts';
import { all, idOrName, number, record, text, uniqueList } from '#shared/shape.ts';
import { lockedTracks } from '#shared/timeline/tracks.ts';
import { fill, texts } from '#window/i18n/texts/index.ts';
import { get } from '../core.ts';
import { dataFile } from '../dataFile.ts';
import { inOneStep } from '../history.ts';
import { editWholes } from '../timeline/clips.ts';
import { canGrade, colorTargetId, dropColorKeys, editColorLayer, putColor, seenColor } from './grade.ts';

export type SavedLook = {
  id: string;
  name: string;
  /** Milliseconds since 1970. */
  createdAt: number;
  grade: Grade;
  /** How many nodes it has, with node 1. */
  nodes: number;
  /** What the viewer showed when it was saved, as a data URL. */
  thumb?: string;
};

type Chains = {
  /** The newest first. */
  items: SavedLook[];
  loaded: boolean;
  copied: Grade | null;
};

export const useChains = create<Chains>()(() => ({ items: [], loaded: false, copied: null }));

const LOOKS_SHAPE = uniqueList(
  record<SavedLook>(
    { id: idOrName, name: text, ...all(number, 'createdAt', 'nodes'), grade: GRADE_SHAPE },
    { thumb: text },
    { id: undefined, name: '', createdAt: 0, nodes: 1, grade: undefined },
  ),
);
const file = dataFile<SavedLook[]>('chains', LOOKS_SHAPE, [], (items) => useChains.setState({ items, loaded: true }));

export const loadChains = file.load;

const newId = () => nanoid(8);

/** Saves a grade as a look; returns its id. */
export function keepLook(name: string, grade: Grade, thumb?: string): string {
  const { lang } = get();
  const id = nanoid(10);
  const copy = gradeCopy(grade, newId);
  const look = { id, createdAt: Date.now(), grade: copy, nodes: colorNodes(copy).length, ...(thumb && { thumb }) };
  file.change((items) => [
    { ...look, name: name.trim() || fill(texts(lang)('chainUnnamed'), items.length + 1) },
    ...items,
  ]);
  return id;
}

export function renameChain(id: string, name: string): void {
  const trimmed = name.trim();
  if (trimmed) file.change((items) => items.map((look) => (look.id === id ? { ...look, name: trimmed } : look)));
}

export function removeChain(id: string): void {
  file.change((items) => items.filter((look) => look.id !== id));
}

/** The ids on which colours can be put: the whole video's, and those of clips on unlocked tracks. */
export function gradeTargets(ids: readonly string[], project = get().project): string[] {
  const locked = lockedTracks(project);
  return ids.filter((id) => {
    const clip = project.clips[id];
    return id === WHOLE_VIDEO || (canGrade(clip) && !locked.has(clip!.trackId));
  });
}

/** Replaces the grades of these ids, with their keyframes, by copies of a grade. Returns how many it has replaced. */
export function putGrade(grade: Grade, ids: readonly string[]): number {
  const { clips } = get().project;
  const targets = gradeTargets(ids);
  if (!targets.length) return 0;
  inOneStep(() => {
    if (targets.includes(WHOLE_VIDEO)) putColor(WHOLE_VIDEO, gradeCopy(grade, newId, true));
    editWholes(
      targets.flatMap((id) => clips[id] ?? []),
      (clip) => {
        clip.color = gradeCopy(grade, newId, clip.kind === 'adjust');
        dropColorKeys(clip);
      },
    );
  });
  editColorLayer(null);
  return targets.length;
}

/** Copies all nodes of a target; returns their number. */
export function copyNodes(from = colorTargetId()): number {
  const grade = seenColor(from);
  if (!grade) return 0;
  useChains.setState({ copied: grade });
  return colorNodes(grade).length;
}

/** The ids of the videos and pictures on which colours can be put, except one. */
export function otherClips(except: string | null, project = get().project): string[] {
  const footage = listClips(project.clips).filter((clip) => isFootage(clip) && clip.id !== except);
  return gradeTargets(
    footage.map(({ id }) => id),
    project,
  );
}

/** Puts the copied nodes on what the colour tools work on, on the picked clips or on all. Returns on how many. */
export function pasteNodes(where: 'target' | 'selected' | 'all' = 'target'): number {
  const { copied } = useChains.getState();
  if (!copied) return 0;
  if (where === 'all') return putGrade(copied, otherClips(null));
  if (where === 'selected') return putGrade(copied, get().selection);
  const target = colorTargetId();
  return target === null ? 0 : putGrade(copied, [target]);
}

/** Copies the grade that the colour tools work on to the other picked clips, or to all others. Returns to how many. */
export function spreadNodes(where: 'selected' | 'all'): number {
  const target = colorTargetId();
  const grade = seenColor(target);
  if (!grade) return 0;
  return putGrade(grade, where === 'all' ? otherClips(target) : get().selection.filter((id) => id !== target));
}

/** Puts a saved look on the picked clips, or on the whole video while that is open. Returns on how many. */
export function applyChain(id: string): number {
  const look = useChains.getState().items.find((one) => one.id === id);
  if (!look) return 0;
  const { colorScope, selection } = get();
  return putGrade(look.grade, colorScope === 'video' ? [WHOLE_VIDEO] : selection);
}
