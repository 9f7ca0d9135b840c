/** Glass panels: adding them, their looks and their logos. */

import { shorterSide } from '#shared/geometry.ts';
import { DEFAULT_GLASS, DEFAULT_LOGO, type Glass, type GlassLogo } from '#shared/layers/glass.ts';
import { type GlassPreset, glassPreset } from '#shared/layers/glassPresets.ts';
import { type Clip, DEFAULT_TRANSFORM, type SequenceFields } from '#shared/project.ts';
import { texts } from '#window/i18n/texts/index.ts';
import { get } from '../core.ts';
import { addOverlay, newText } from '../text/texts.ts';
import { editWhole } from '../timeline/clips.ts';
import { editRecord } from '../timeline/editRecord.ts';

/** Seconds. */
const NEW_LENGTH = 5;
const LEAST_FONT = 12;

type Frame = Pick<SequenceFields, 'width' | 'height'>;

/** Adds a panel in a ready style, with words to type over. Returns its id. */
export function addGlassClip(style = 'frosted'): string {
  const t = texts(get().lang);
  return addOverlay((frame) => {
    const text = newText(frame, t('newGlassText'));
    const look = { text, glass: { ...DEFAULT_GLASS }, transform: { ...DEFAULT_TRANSFORM } };
    putGlassPreset(look, frame, style);
    look.transform.y = Math.round((glassPreset(style)?.y ?? 0) * frame.height);
    return { name: t('newGlass'), duration: NEW_LENGTH, ...look };
  });
}

/** Puts a ready style on a clip that is being edited. Its words and its place stay. */
export function putGlassPreset(clip: Pick<Clip, 'glass' | 'text'>, frame: Frame, style: string): void {
  const preset = glassPreset(style);
  if (!preset) return;
  clip.glass = { ...DEFAULT_GLASS, logo: null, ...structuredClone(preset.glass), ...sizeIn(frame, preset) };
  if (!clip.text) return;
  Object.assign(clip.text, { color: '#ffffff', bgColor: null });
  if (preset.textSize)
    clip.text.fontSize = Math.max(LEAST_FONT, Math.round(preset.textSize * textScale(frame, preset)));
}

/** A heart is as wide as it is high, whatever the frame's shape. */
function sizeIn({ width, height }: Frame, { side }: GlassPreset): Partial<Glass> {
  const pixels = (side ?? 0) * shorterSide({ width, height });
  return pixels > 0 ? { w: pixels / width, h: pixels / height } : {};
}

/** In a wide frame, letters are larger than its height alone would make them. On a heart, they are as large as it is. */
function textScale({ width, height }: Frame, { side }: GlassPreset): number {
  return side ? shorterSide({ width, height }) : Math.max(height, Math.sqrt(width * height));
}

export function applyGlassPreset(id: string, style: string): void {
  const { project } = get();
  editWhole(id, (clip) => putGlassPreset(clip, project, style));
}

/** Changes a panel; what has keyframes gets one at the playhead. */
export function updateGlass(id: string, patch: Partial<Glass>, history = true): void {
  editRecord(id, 'glass', patch, history);
}

/** Changes or adds a panel's logo; null removes it. A picture replaces an icon, and an icon a picture. */
export function setGlassLogo(id: string, patch: Partial<GlassLogo> | null, history = true): void {
  editWhole(
    id,
    ({ glass }) => {
      if (!glass) return;
      const other = patch?.asset ? { icon: null } : patch?.icon ? { asset: null } : {};
      glass.logo = patch && { ...DEFAULT_LOGO, ...glass.logo, ...patch, ...other };
    },
    history,
  );
}
