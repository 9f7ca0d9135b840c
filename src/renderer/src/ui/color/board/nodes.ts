/** What colour nodes are called, the icons of what they use, and picking one. */

import {
  Circle,
  CircleDot,
  CircleUser,
  type LucideIcon,
  Pipette,
  Rainbow,
  SlidersHorizontal,
  Spline,
  SquareDashedMousePointer,
  SwatchBook,
} from 'lucide-react';
import { BASE_NODE, type ColorNode, type NodeUse } from '#shared/color/nodes.ts';
import type { Lookup, TextKey } from '#window/i18n/index.ts';
import { editColorLayer, layerIdOf, showColorTools } from '#window/state/store.ts';

export const NODE_USES: Record<NodeUse, { icon: LucideIcon; label: TextKey }> = {
  person: { icon: CircleUser, label: 'nodeUsePerson' },
  subject: { icon: SquareDashedMousePointer, label: 'nodeUseSubject' },
  key: { icon: Pipette, label: 'nodeUseKey' },
  shape: { icon: Circle, label: 'nodeUseShape' },
  lut: { icon: SwatchBook, label: 'nodeUseLut' },
  basic: { icon: SlidersHorizontal, label: 'basic' },
  hsl: { icon: Rainbow, label: 'nodeUseHsl' },
  curves: { icon: Spline, label: 'curves' },
  wheels: { icon: CircleDot, label: 'wheels' },
};

export function nodeLabel({ id, name, number }: ColorNode, t: Lookup): string {
  return name || (id === BASE_NODE ? t('nodeBase') : `${t('node')} ${number}`);
}

/** Makes it the node that is edited, with the colour tools in view. */
export function pickNode(id: string): void {
  showColorTools();
  editColorLayer(layerIdOf(id));
}
