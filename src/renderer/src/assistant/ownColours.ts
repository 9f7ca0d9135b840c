/** Colours that a model gives to 3D titles: most materials have one of their own. */

import { TINTED_3D } from '#shared/layers/text3d.ts';
import type { Clip } from '#shared/project.ts';

/** Why 3D titles don't show a colour that they are given. */
export function ownColours(clips: readonly Clip[]): string[] {
  const materials = clips.flatMap(({ text3d }) => text3d?.material ?? []);
  const solid = new Set(materials.filter((material) => !TINTED_3D.includes(material)));
  return Array.from(solid, (material) => `${material} has its own colour; ${TINTED_3D.join(', ')} take another`);
}
