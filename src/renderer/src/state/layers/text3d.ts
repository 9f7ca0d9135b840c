/** 3D titles: adding them, and what they are made of. */

import { DEFAULT_TEXT3D, MATERIAL_COLORS, type Material3D, type Text3D } from '#shared/layers/text3d.ts';
import { texts } from '#window/i18n/texts/index.ts';
import { get } from '../core.ts';
import { addOverlay, newText } from '../text/texts.ts';
import { editRecord } from '../timeline/editRecord.ts';

/** Seconds. */
const NEW_LENGTH = 4;
/** Font size, as a share of the frame's height. */
const NEW_SIZE = 0.13;

/** Adds a 3D title; returns its clip's id. */
export function addText3DClip(material: Material3D = 'gold'): string {
  const t = texts(get().lang);
  return addOverlay((frame) => ({
    name: t('text3d'),
    duration: NEW_LENGTH,
    text: { ...newText(frame, t('newText3d')), fontSize: Math.round(frame.height * NEW_SIZE), bold: true },
    text3d: { ...DEFAULT_TEXT3D, material, color: MATERIAL_COLORS[material] },
  }));
}

/** Changes a 3D title; what has keyframes gets one at the playhead. Another material brings its own colour. */
export function updateText3D(id: string, patch: Partial<Text3D>, history = true): void {
  const color = patch.color ?? (patch.material && MATERIAL_COLORS[patch.material]);
  editRecord(id, 'text3d', { ...patch, ...(color && { color }) }, history);
}
