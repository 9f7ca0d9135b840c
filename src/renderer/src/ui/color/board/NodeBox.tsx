/** One colour node on the board, with the picture as it leaves the node. */

import { Power, Share2 } from 'lucide-react';
import { type KeyboardEvent, type MouseEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import { hasSelection, type LutRef } from '#shared/color/grade.ts';
import { nodeUses } from '#shared/color/nodes.ts';
import type { Point } from '#shared/geometry.ts';
import { useT } from '#window/i18n/index.ts';
import { setColorNodeLut, setColorNodeOn } from '#window/state/store.ts';
import { dropTarget } from '../../bin/dropTarget.ts';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { droppedLook, LOOK_MIME } from '../lookDrag.ts';
import css from './NodeBox.module.css';
import { NodeName } from './NodeName.tsx';
import { NODE_USES, nodeLabel } from './nodes.ts';
import { PIN_Y, type PlacedNode } from './plan.ts';
import { paintShot, type Shot } from './shots.ts';

const MOST_USES = 3;

type NodeBoxProps = {
  target: string;
  box: PlacedNode;
  shot: Shot | undefined;
  picked: boolean;
  /** It, or the whole chain, is switched off. */
  dimmed: boolean;
  /** How far it has been dragged. */
  offset: Point | undefined;
  /** What a drag would do to it: put a node before or after it, or hand it something. */
  over: 'before' | 'after' | 'take' | undefined;
  onPick: () => void;
  onPress: (event: PointerEvent) => void;
  onPull: (event: PointerEvent) => void;
  onCarry: (event: PointerEvent) => void;
  onKey: (event: KeyboardEvent) => void;
  onMenu: (event: MouseEvent, rename: () => void) => void;
};

export function NodeBox({ target, box, shot, picked, dimmed, offset, over, ...on }: NodeBoxProps) {
  const t = useT();
  const { node, x, y, side } = box;
  const [naming, setNaming] = useState(false);
  const label = nodeLabel(node, t);
  const uses = nodeUses(node).map((use) => t(NODE_USES[use].label));

  const applyLook = (look: LutRef | null) => {
    if (!look) return;
    on.onPick();
    setColorNodeLut(target, node.id, look);
  };
  return (
    <div
      className={css.box}
      style={{ left: x, top: y, translate: offset && `${offset.x}px ${offset.y}px` }}
      data-low={box.low}
      data-picked={picked}
      data-off={dimmed}
      data-moved={!!offset}
      data-take={over}
      onContextMenu={(event) => on.onMenu(event, () => setNaming(true))}
      {...dropTarget({ [LOOK_MIME]: (data) => applyLook(droppedLook(data)) })}
    >
      <button
        type="button"
        className={css.face}
        aria-label={[node.number, label, ...uses].join(' · ')}
        aria-current={picked}
        onPointerDown={on.onPress}
        onClick={({ detail }) => detail === 0 && on.onPick()}
        onDoubleClick={() => setNaming(true)}
        onKeyDown={(event) => {
          if (event.key === 'F2') setNaming(true);
          else on.onKey(event);
        }}
      >
        {!box.low && <Picture shot={shot} />}
        <i className="ltr">{node.number}</i>
        {!box.low && <Marks box={box} />}
        {!naming && (
          <span className={css.name} dir="auto">
            {label}
          </span>
        )}
      </button>
      {naming && (
        <div className={css.naming}>
          <NodeName target={target} node={node} onDone={() => setNaming(false)} />
        </div>
      )}
      <button
        type="button"
        className={css.power}
        aria-pressed={node.enabled}
        {...tip(t(node.enabled ? 'nodeTurnOff' : 'nodeTurnOn'))}
        onClick={() => setColorNodeOn(target, node.id, !node.enabled)}
      >
        <Power size={11} strokeWidth={2.25} />
      </button>
      {node.mask && (
        <span
          className={css.pin}
          style={side ? { left: 0, top: PIN_Y } : { left: '50%', top: 0 }}
          data-tip={t('nodePinHint')}
          onPointerDown={on.onPull}
        />
      )}
      {node.mask && hasSelection(node.mask) && (
        <span className={css.key} data-tip={t('nodeKeyHint')} onPointerDown={on.onCarry}>
          <Share2 size={11} strokeWidth={2.25} />
        </span>
      )}
    </div>
  );
}

function Picture({ shot }: { shot: Shot | undefined }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  useEffect(() => {
    if (canvas.current && shot) paintShot(canvas.current, shot);
  }, [shot]);
  return <canvas ref={canvas} width={208} height={116} />;
}

/** What the node works with. */
function Marks({ box: { node } }: { box: PlacedNode }) {
  const t = useT();
  const uses = nodeUses(node).slice(0, MOST_USES);
  if (uses.length === 0) return null;
  return (
    <span className={css.marks}>
      {uses.map((use) => {
        const { icon: Icon, label } = NODE_USES[use];
        return (
          <span key={use} data-tip={t(label)}>
            <Icon size={11} strokeWidth={2} />
          </span>
        );
      })}
    </span>
  );
}
