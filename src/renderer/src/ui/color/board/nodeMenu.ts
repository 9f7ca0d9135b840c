/** The context menu of a colour node. It also has what can be done by dragging on the board. */

import type { MouseEvent } from 'react';
import type { Grade } from '#shared/color/grade.ts';
import type { ColorNode } from '#shared/color/nodes.ts';
import type { MenuItem } from '#shared/ui.ts';
import type { Lookup } from '#window/i18n/index.ts';
import * as store from '#window/state/store.ts';
import { nodeLabel } from './nodes.ts';

/**
 * `nodes` is the list that holds `node` itself, so the node before it and the end of the chain are
 * found by number, counted from 1. `grade` may be undefined, in which case no group is looked up.
 */
type Menu = { target: string; grade: Partial<Grade> | undefined; nodes: ColorNode[]; node: ColorNode; t: Lookup };

export function openNodeMenu(event: MouseEvent, rename: () => void, { target, grade, nodes, node, t }: Menu): void {
  event.preventDefault();
  event.stopPropagation();
  const { id, layer, enabled, number } = node;
  // Node 1 has no layer, so node 2 finds nothing here and both join entries are off for it.
  const before = nodes.find((other) => other.layer && other.number === number - 1);
  // Set when the node before is already in a group. Joining then means entering that group, so the
  // entry of the other kind is off, and both are off for a node that is already a member.
  const joined = before?.group === undefined ? undefined : grade?.groups?.[before.group];
  const join = (kind: 'parallel' | 'layer'): MenuItem => ({
    label: t(kind === 'parallel' ? 'nodeParallel' : 'nodeLayer'),
    tag: before && nodeLabel(before, t),
    disabled: !layer || !before || (joined && (joined.kind !== kind || layer.group === before.group)),
    run: () => before && store.joinColorNodes(target, id, before.id, 'after', kind),
  });
  const items: MenuItem[] = [
    { label: t('libRename'), shortcut: 'F2', run: rename },
    { label: t(enabled ? 'nodeTurnOff' : 'nodeTurnOn'), run: () => store.setColorNodeOn(target, id, !enabled) },
    { label: t('nodeCopy'), run: () => store.duplicateColorNode(target, id) },
    'separator',
    {
      label: t('moveEarlier'),
      shortcut: 'Alt ←',
      disabled: !layer || number === 2,
      // Node 1 keeps its place, so number 2 is the earliest a layer can have.
      run: () => store.moveColorLayer(target, id, -1),
    },
    {
      label: t('moveLater'),
      shortcut: 'Alt →',
      disabled: !layer || number === nodes.length,
      run: () => store.moveColorLayer(target, id, 1),
    },
    join('parallel'),
    join('layer'),
    'separator',
    { label: t('nodeReset'), run: () => store.resetColorNode(target, id) },
    { label: t('nodeDelete'), shortcut: 'Delete', disabled: !layer, run: () => store.removeColorNode(target, id) },
  ];
  store.openMenu(event.clientX, event.clientY, items);
}
