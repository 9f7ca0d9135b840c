/** What a clip is called on its block, and the icon of its kind. */

import { CircleSlash2, Image, Layers, type LucideIcon, Music2, Type, Video } from 'lucide-react';
import type { Clip, ClipKind } from '#shared/project.ts';
import type { Lookup } from '#window/i18n/index.ts';

const ICONS: Record<ClipKind, LucideIcon> = {
  video: Video,
  image: Image,
  audio: Music2,
  text: Type,
  adjust: CircleSlash2,
};

export function clipIcon(clip: Clip): LucideIcon {
  return clip.nest ? Layers : ICONS[clip.kind];
}

/** The name of a clip that isn't nested; a nested one is called like its sequence. */
export function clipLabel(clip: Clip, t: Lookup): string {
  const { kind, name, text, text3d, carousel, glass, color } = clip;
  const firstLine = text?.content.trim().split('\n')[0];
  const joined = (...parts: (string | number | undefined)[]) => parts.filter(Boolean).join(' · ');
  if (text3d) return joined(name, firstLine);
  if (carousel) return joined(name, carousel.items.length);
  if (glass) return joined(name, glass.showText ? firstLine : undefined);
  if (kind === 'text') return firstLine || name;
  if (kind === 'adjust') return joined(t('adjustment'), color?.lut?.name);
  return name;
}

/** "1.5x" for a clip at another speed, "ramp" for one that changes it. */
export function speedLabel({ ramp, speed }: Clip): string | null {
  if (ramp?.length) return 'ramp';
  return speed === 1 ? null : `${Number(speed.toFixed(2))}x`;
}
