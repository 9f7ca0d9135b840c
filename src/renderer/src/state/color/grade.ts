/** The grades of clips and of the whole video: which one the colour tools work on, and changing it. */

import { type ColorLayer, defaultGrade, type Grade, WHOLE_VIDEO } from '#shared/color/grade.ts';
import { traitsOf } from '#shared/layers/kind.ts';
import { EXTRA_PROPS } from '#shared/motion/extraProps.ts';
import { edit, get, set } from '../core.ts';
import { editClip } from '../timeline/clips.ts';
import { keyAtPlayhead } from '../timeline/values.ts';

/** `id` is a clip's, or `WHOLE_VIDEO`. */
export function colorOf(id: string, { clips, grade } = get().project): Grade | undefined {
  return id === WHOLE_VIDEO ? grade : clips[id]?.color;
}

/** What the colour tools work on: the whole video, or the one picked clip; null when that has no colours. */
export function colorTargetId({ colorScope, selection, project } = get()): string | null {
  if (colorScope === 'video') return WHOLE_VIDEO;
  const clip = selection.length === 1 ? project.clips[selection[0]!] : undefined;
  return clip && traitsOf(clip).graded ? clip.id : null;
}

const KEYED = EXTRA_PROPS.filter(({ group }) => group === 'color');
const UNCHANGED = 1e-9;

/** Changes a grade, which begins neutral. What has keyframes gets one at the playhead, and keeps its plain value. */
export function updateColor(id: string, change: (grade: Grade) => void, history = true): void {
  if (id === WHOLE_VIDEO) {
    edit((draft) => {
      draft.grade ??= defaultGrade();
      change(draft.grade);
    }, history);
    return;
  }
  editClip(
    id,
    (clip) => {
      if (!traitsOf(clip).graded) return;
      clip.color ??= defaultGrade();
      const keyed = KEYED.filter((prop) => clip.keys?.[prop.id]?.length).map((prop) => ({ prop, was: prop.get(clip) }));
      change(clip.color);
      for (const { prop, was } of keyed) {
        const wanted = prop.get(clip);
        if (Math.abs(wanted - was) < UNCHANGED) continue;
        prop.set(clip, was);
        keyAtPlayhead(clip, prop.id, wanted);
      }
    },
    history,
  );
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

/** Makes it the node that is edited; null is the first one. */
export function editColorLayer(layerId: string | null): void {
  set({ colorLayerId: layerId, maskView: false, pickingKey: false, pickingObject: null });
}
