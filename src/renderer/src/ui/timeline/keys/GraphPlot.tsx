/** The plot of the value graph, whose keyframes and handles are dragged, or moved by keys. */

import { type MouseEvent, type PointerEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { handlesOf, type Keyframe } from '#shared/motion/keyframes.ts';
import { listOf } from '#shared/motion/keyPaths.ts';
import { timeOfSecond } from '#shared/motion/ramp.ts';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { get, pickedIn, seek, selectKeys, set, useStore } from '#window/state/store.ts';
import { twoDecimals } from '../../parts/controls/numbers.ts';
import { usePress } from '../../parts/input/gestures.ts';
import { prepareCanvas, usePixelRatio } from '../../parts/pictures/canvas.ts';
import { drawnFrom, drawnWidth, timeAtClientX, useTimelineView } from '../view.ts';
import { GraphGrips } from './GraphGrips.tsx';
import { GRAPH_HEIGHT, type Grip, partAt, partsIn, sameGrip, scales, type ValueRange } from './graph.ts';
import { gripMove } from './graphMove.ts';
import { paintPlot } from './graphPaint.ts';
import css from './KeyGraph.module.css';
import { openKeyMenu } from './keyMenu.ts';

/** A press becomes a drag after this many pixels. */
const DRAG = 3;

export type PlotProps = {
  clip: Clip;
  prop: string;
  list: Keyframe[];
  range: ValueRange;
  fps: number;
  /** Keeps the graph's range as it is, until it is called with null. */
  onHold: (range: ValueRange | null) => void;
};

/** A keyframe's value, or how much of its stretch a handle reaches over. */
function partText(list: Keyframe[], { side, index }: Grip): string {
  if (side === 'key') return twoDecimals(list[index]!.v);
  const [out, into] = handlesOf(list, side === 'out' ? index : index - 1)!;
  return `${Math.round(100 * (side === 'out' ? out[0] : 1 - into[0]))}%`;
}

export function GraphPlot({ clip, prop, list, range, fps, onHold }: PlotProps) {
  const t = useT();
  const box = useRef<HTMLCanvasElement>(null);
  const press = usePress();
  const pps = useStore((state) => state.pps);
  const keySel = useStore((state) => state.keySel);
  const from = useTimelineView(drawnFrom);
  const width = useTimelineView(drawnWidth);
  /** What the pointer or the focus is on, or what is being dragged. */
  const [over, setOver] = useState<Grip | null>(null);
  usePixelRatio();

  const scale = scales(pps, range);
  const stretch = [from, from + width] as const;
  const parts = partsIn(clip, list, range, scale, stretch);
  const picked = useMemo(() => {
    const refs = keySel?.clipId === clip.id ? keySel.keys.filter((ref) => ref.prop === prop) : [];
    return new Set(pickedIn(clip, refs, fps).get(prop));
  }, [keySel, clip, prop, fps]);

  const pointed = parts.find((part) => sameGrip(part, over));
  useLayoutEffect(() => {
    const canvas = box.current && prepareCanvas(box.current, width, GRAPH_HEIGHT);
    if (canvas) paintPlot(canvas, { clip, list, scale, stretch, parts, picked, over: pointed });
  });

  const partUnder = ({ nativeEvent }: MouseEvent) => partAt(parts, from + nativeEvent.offsetX, nativeEvent.offsetY);

  const onPointerDown = (event: PointerEvent) => {
    if (event.button !== 0) return;
    event.preventDefault();
    const part = partUnder(event);
    if (!part) {
      set({ keySel: null });
      seek(timeAtClientX(event.clientX));
      return;
    }
    const { side, index } = part;
    const pickAgain = () => {
      const key = listOf(get().project.clips[clip.id], prop)?.[index];
      if (key) selectKeys(clip.id, [{ prop, t: key.t }]);
    };
    if (side === 'key' && event.shiftKey) selectKeys(clip.id, [{ prop, t: list[index]!.t }], true);
    else if (side === 'key' && !picked.has(index)) pickAgain();

    const move = gripMove(clip, prop, part, range);
    const pressed = timeAtClientX(event.clientX);
    const perPixel = scale.value(0) - scale.value(1);
    onHold(range);
    setOver(part);
    press(event, {
      slack: DRAG,
      onMove: (moved, _, dy) => {
        const seconds = timeAtClientX(moved.clientX) - pressed;
        // Shift holds it to the axis that the pointer has moved along more.
        const sideways = Math.abs(seconds) * pps > Math.abs(dy);
        move(moved.shiftKey && !sideways ? 0 : seconds, moved.shiftKey && sideways ? 0 : -dy * perPixel);
      },
      onEnd: (_, dragged) => {
        onHold(null);
        // The keyframe may be back where it was.
        if (dragged && side === 'key') pickAgain();
      },
    });
  };

  return (
    <>
      <canvas
        ref={box}
        className={css.plot}
        style={{ left: from, width, height: GRAPH_HEIGHT }}
        data-over={over !== null}
        onPointerDown={onPointerDown}
        onPointerMove={(event) => {
          const part = event.buttons ? over : partUnder(event);
          if (!sameGrip(part, over)) setOver(part);
        }}
        onPointerLeave={(event) => event.buttons || setOver(null)}
        onDoubleClick={(event) => {
          const part = partUnder(event);
          if (part?.side === 'key') seek(timeOfSecond(clip, list[part.index]!.t));
        }}
        onContextMenu={(event) => {
          const part = partUnder(event);
          if (part?.side === 'key') openKeyMenu(event, clip, { prop, t: list[part.index]!.t }, t);
        }}
      />
      {pointed && (
        <span className={`${css.value} ltr`} style={{ left: pointed.x, top: pointed.y }}>
          {partText(list, pointed)}
        </span>
      )}
      <GraphGrips {...{ clip, prop, list, range, fps, onHold, scale, parts }} picked={picked} onPoint={setOver} />
    </>
  );
}
