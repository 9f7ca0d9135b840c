/** The field that a colour node is renamed in. */

import type { ColorNode } from '#shared/color/nodes.ts';
import { useT } from '#window/i18n/index.ts';
import { renameColorNode } from '#window/state/store.ts';
import { NameBox } from '../../parts/controls/NameBox.tsx';
import { nodeLabel } from './nodes.ts';

type NodeNameProps = { target: string; node: ColorNode; onDone: () => void };

export function NodeName({ target, node, onDone }: NodeNameProps) {
  const label = nodeLabel(node, useT());
  const rename = (typed: string | null) => {
    onDone();
    if (typed !== null && typed.trim() !== label) renameColorNode(target, node.id, typed);
  };
  return <NameBox label={label} name={label} onDone={rename} />;
}
