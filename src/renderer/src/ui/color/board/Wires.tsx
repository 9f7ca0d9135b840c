/** What is between the boxes of the node board: wires, the joints of groups, and the gaps that take new nodes. */

import { Layers, Plus } from 'lucide-react';
import { useId } from 'react';
import type { Point } from '#shared/geometry.ts';
import { useT } from '#window/i18n/index.ts';
import { addColorNode, setNodeKeyFrom } from '#window/state/store.ts';
import { dropTarget } from '../../bin/dropTarget.ts';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { droppedLook, LOOK_MIME } from '../lookDrag.ts';
import css from './Chain.module.css';
import { keyLines } from './drops.ts';
import type { BoardPlan } from './plan.ts';

export function positionStyle({ x, y }: Point) {
  return { left: x, top: y };
}

export function Wires({ board, over }: { board: BoardPlan; over: string | null }) {
  return (
    <svg className={css.wires} aria-hidden>
      {board.lines.map((d) => (
        <path key={d} d={d} />
      ))}
      {board.gaps.map(({ d, after }) => (
        <path key={after} d={d} data-over={after === over} />
      ))}
    </svg>
  );
}

/** The lines that show which node takes its selection from which. */
export function KeyWires({ target, board, width }: { target: string; board: BoardPlan; width: number }) {
  const t = useT();
  const arrow = useId();
  const lines = keyLines(board, width);
  return (
    <>
      <svg className={css.wires} data-over aria-hidden>
        <marker id={arrow} viewBox="0 0 6 6" refX="5" refY="3" markerWidth="5" markerHeight="5" orient="auto">
          <path d="M0 0L6 3L0 6z" />
        </marker>
        {lines.map(({ id, d }) => (
          <path key={id} data-kind="key" d={d} markerEnd={`url(#${arrow})`} />
        ))}
      </svg>
      {lines.map(({ id, source, invert, tag }) => (
        <button
          key={id}
          type="button"
          className={css.tag}
          style={positionStyle(tag)}
          data-tip={t('keyLineHint')}
          onClick={() => setNodeKeyFrom(target, id, source, !invert)}
        >
          {t(invert ? 'keyLineInv' : 'keyLineSame')}
        </button>
      ))}
    </>
  );
}

/**
 * Returns the handlers that make an element a drop target for looks. A dropped look becomes a new node after the node
 * `after`.
 */
export function lookDropTarget(target: string, after: string) {
  const addLook = (data: DataTransfer) => {
    const lut = droppedLook(data);
    if (lut) addColorNode(target, after, { name: lut.name, lut });
  };
  return dropTarget({ [LOOK_MIME]: addLook });
}

type GapProps = {
  target: string;
  gap: BoardPlan['gaps'][number];
  /** What is dragged now would go here. */
  aim: boolean;
};

export function Gap({ target, gap: { mid, after }, aim }: GapProps) {
  const t = useT();
  return (
    <button
      type="button"
      className={css.plus}
      style={positionStyle(mid)}
      data-aim={aim}
      {...tip(t('nodeInsertHint'))}
      onClick={() => addColorNode(target, after)}
      {...lookDropTarget(target, after)}
    >
      <Plus size={12} strokeWidth={2.25} />
    </button>
  );
}

/** Where the nodes of a group come together. A press opens the group's settings. */
export function Joint({
  joint,
  open,
  onOpen,
}: {
  joint: BoardPlan['mixes'][number];
  open: boolean;
  onOpen: () => void;
}) {
  const t = useT();
  const isLayered = joint.kind === 'layer';
  const Icon = isLayered ? Layers : Plus;
  const name = t(isLayered ? 'nodeLayer' : 'nodeParallel');
  return (
    <button
      type="button"
      className={css.mix}
      style={positionStyle(joint)}
      aria-label={name}
      aria-pressed={open}
      data-tip={t('nodeMixHint')}
      onClick={onOpen}
    >
      <Icon size={15} strokeWidth={2} />
      <span data-label={joint.label} dir="auto">
        {name}
      </span>
    </button>
  );
}
