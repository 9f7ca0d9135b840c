/** The grades of clips and of the whole video: which one the colour tools work on, and changing it. */

import { type ColorLayer, defaultGrade, type Grade, WHOLE_VIDEO } from '#shared/color/grade.ts';
import { traitsOf } from '#shared/layers/kind.ts';
import { seenAt } from '#shared/motion/clipTime.ts';
import { EXTRA_PROPS } from '#shared/motion/extraProps.ts';
import { putList } from '#shared/motion/keyPaths.ts';
import { clamp } from '#shared/numbers.ts';
import { type Clip, newClip, type Project } from '#shared/project.ts';
import { get, set } from '../core.ts';
import { CLIP_SCOPE, NO_NODE } from '../fields/color.ts';
import { edit } from '../history.ts';
import { editWhole } from '../timeline/clips.ts';
import { keyAtPlayhead, seenTime, seenValue } from '../timeline/propValues.ts';
import { pickedClip } from '../timeline/selection.ts';

export function canGrade(clip: Clip | undefined): boolean {
  return !!clip && !!traitsOf(clip).graded;
}

/** `id` is a clip's, or `WHOLE_VIDEO`; so it is in all of the colour actions. */
export function canGradeId(id: string | null): boolean {
  return id === WHOLE_VIDEO || canGrade(get().project.clips[id ?? '']);
}

export function colorOf(id: string | null, { clips, grade } = get().project): Grade | undefined {
  return id === WHOLE_VIDEO ? grade : clips[id ?? '']?.color;
}

/** The grade as it is at the playhead, with its keyframes. */
export function seenColor(id: string | null): Grade | undefined {
  const { project, playhead } = get();
  const clip = project.clips[id ?? ''];
  return clip ? seenAt(clip, seenTime(clip, playhead)).color : colorOf(id, project);
}

/** What the colour tools work on: the whole video, or the one picked clip; null when that has no colours. */
export function colorTargetId(state = get()): string | null {
  if (state.colorScope === 'video') return WHOLE_VIDEO;
  const clip = pickedClip(state);
  return clip && canGrade(clip) ? clip.id : null;
}

const NEUTRAL = defaultGrade();
const standIns = new WeakMap<Grade, Clip>();

/**
 * A clip that stands for the whole video, for panels that are made for clips. The same grade always gets the same
 * record, so that nothing is drawn again.
 */
export function wholeVideoClip({ grade = NEUTRAL }: Pick<Project, 'grade'>): Clip {
  const known = standIns.get(grade);
  if (known) return known;
  const span = { start: 0, duration: Number.MAX_SAFE_INTEGER };
  const clip: Clip = { ...newClip({ kind: 'adjust', name: '', trackId: '', ...span }), id: WHOLE_VIDEO, color: grade };
  standIns.set(grade, clip);
  return clip;
}

const KEYED = EXTRA_PROPS.filter(({ group }) => group === 'color');
const UNCHANGED = 1e-9;

/** Removes the keyframes of a clip's colours. */
export function dropColorKeys(clip: Clip): void {
  for (const { id } of KEYED) if (clip.keys?.[id]?.length) putList(clip, id, []);
}

/**
 * Changes a clip's grade as it is seen at the playhead. What has keyframes gets one there, and keeps its plain value.
 */
function changeSeen(clip: Clip, change: (grade: Grade) => void): void {
  const keyed = KEYED.filter((prop) => clip.keys?.[prop.id]?.length && prop.has(clip)).map((prop) => {
    const plain = prop.get(clip);
    prop.set(clip, seenValue(clip, prop.id));
    return { prop, plain, seen: prop.get(clip) };
  });
  clip.color ??= defaultGrade();
  change(clip.color);
  for (const { prop, plain, seen } of keyed) {
    if (!prop.has(clip)) continue;
    const wanted = prop.get(clip);
    prop.set(clip, plain);
    if (Math.abs(wanted - seen) >= UNCHANGED && !keyAtPlayhead(clip, prop.id, wanted)) prop.set(clip, wanted);
  }
}

/** Changes a grade; without one, a neutral grade. */
export function updateColor(id: string, change: (grade: Grade) => void, history = true): void {
  if (id === WHOLE_VIDEO) {
    edit((draft) => {
      draft.grade ??= defaultGrade();
      change(draft.grade);
    }, history);
    return;
  }
  if (canGradeId(id)) editWhole(id, (clip) => changeSeen(clip, change), history);
}

/** Changes one of the nodes after the first; nothing happens when it is gone. */
export function updateColorLayer(
  id: string,
  layerId: string,
  change: (layer: ColorLayer) => void,
  history = true,
): void {
  const at = colorOf(id)?.layers?.findIndex((layer) => layer.id === layerId) ?? -1;
  if (at >= 0) updateColor(id, ({ layers }) => change(layers![at]!), history);
}

/** Puts a whole grade in place of the one that is there. Keyframes stay. */
export function putColor(id: string, grade: Grade): void {
  if (id === WHOLE_VIDEO)
    edit((draft) => {
      draft.grade = grade;
    });
  else if (canGradeId(id))
    editWhole(id, (clip) => {
      clip.color = grade;
    });
}

/** Removes all colours, with every node. Keyframes stay. */
export function resetColor(id: string): void {
  if (id === WHOLE_VIDEO)
    edit((draft) => {
      delete draft.grade;
    });
  else if (colorOf(id)) putColor(id, defaultGrade());
}

/** Switches the whole chain on or off. */
export function setColorOn(id: string, on: boolean): void {
  updateColor(id, (grade) => {
    grade.enabled = on;
  });
}

export function setColorScope(scope: 'clip' | 'video'): void {
  if (scope !== get().colorScope) set({ ...CLIP_SCOPE, colorScope: scope });
}

/** Sets the node that is edited; null is the first one. */
export function editColorLayer(layerId: string | null): void {
  set({ ...NO_NODE, colorLayerId: layerId });
}

/** Brings the colour tools to the front. */
export function showColorTools(): void {
  set({ colorFocus: get().colorFocus + 1 });
}

const SPLIT_EDGE = 0.02;

/** Puts the line between before and after at a share of the viewer's width; null removes it. */
export function setColorSplit(at: number | null): void {
  set({ colorSplit: at === null ? null : clamp(at, SPLIT_EDGE, 1 - SPLIT_EDGE) });
}

/** Shows the result of the edited node alone. */
export function setNodeSolo(on: boolean): void {
  set({ nodeSolo: on, ...(on && { maskView: false, pickingKey: false }) });
}
