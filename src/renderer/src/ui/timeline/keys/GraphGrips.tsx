/** The value graph by keyboard: the picked keyframe and its handles can be focused, and the arrow keys move them. */

import { type KeyboardEvent, useLayoutEffect, useRef } from 'react';
import type { Keyframe } from '#shared/motion/keyframes.ts';
import { timeOfSecond } from '#shared/motion/ramp.ts';
import { useT } from '#window/i18n/index.ts';
import { selectKeys } from '#window/state/store.ts';
import { useTyping } from '../../parts/input/gestures.ts';
import type { PlotProps } from './GraphPlot.tsx';
import type { GraphPart, Grip, Scales } from './graph.ts';
import { gripMove } from './graphMove.ts';
import css from './KeyGraph.module.css';

const ARROWS: Record<string, [frames: number, steps: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, 1],
  ArrowDown: [0, -1],
};
/** How many times further an arrow moves with Shift. */
const FAST = 10;

const NAMES = { key: 'cvKey', in: 'cvHandleIn', out: 'cvHandleOut' } as const;

/**
 * Whether a place is in the lane, and not before the timeline's start. A keyframe at the very start may lie a hair
 * before it.
 */
function isInLane(x: number): boolean {
  return x > -1;
}

type GraphGripsProps = PlotProps & {
  scale: Scales;
  parts: readonly GraphPart[];
  picked: ReadonlySet<number>;
  onPoint: (grip: Grip | null) => void;
};

export function GraphGrips({ clip, prop, list, range, fps, onHold, scale, parts, picked, onPoint }: GraphGripsProps) {
  const t = useT();
  const { change, stop } = useTyping();
  const button = useRef<HTMLButtonElement>(null);
  const placeOf = (key: Keyframe) => scale.x(timeOfSecond(clip, key.t));
  const isSeen = (key: Keyframe) => isInLane(placeOf(key));
  const first = list.findIndex(isSeen);
  const firstPicked = list.findIndex((key, at) => picked.has(at) && isSeen(key));
  const index = Math.max(first, firstPicked);
  const key = list[index];
  const x = key ? placeOf(key) : 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is followed wherever it goes
  useLayoutEffect(() => {
    if (document.activeElement === button.current)
      button.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }, [x]);

  const pick = (at: number, side: Grip['side']) => {
    const other = list[at];
    if (!other || at < first) return;
    stop();
    selectKeys(clip.id, [{ prop, t: other.t }]);
    onPoint({ side, index: at });
  };
  const move = (event: KeyboardEvent, grip: Grip) => {
    if (event.key === 'PageUp') pick(index - 1, grip.side);
    if (event.key === 'PageDown') pick(index + 1, grip.side);
    const arrow = ARROWS[event.key];
    if (!arrow) return;
    event.preventDefault();
    onHold(range);
    const pace = event.shiftKey ? FAST : 1;
    // A fiftieth of the shown range, rounded down to 1, 0.1, 0.01 …
    const step = 10 ** Math.floor(Math.log10((range.high - range.low) / 50));
    change(() => gripMove(clip, prop, grip, range)((arrow[0] * pace) / fps, arrow[1] * pace * step));
  };
  const rest = () => onHold(null);

  if (!key) return null;
  const handles = parts.filter((part) => part.index === index && part.side !== 'key' && isInLane(part.x));
  return [{ side: 'key' as const, index, x, y: scale.y(key.v) }, ...handles].map((part) => (
    <button
      key={part.side}
      ref={part.side === 'key' ? button : undefined}
      type="button"
      className={css.grip}
      style={{ left: part.x, top: part.y }}
      aria-label={`${t(NAMES[part.side])} ${index + 1}`}
      onFocus={() => (picked.has(index) ? onPoint(part) : pick(index, part.side))}
      onKeyDown={(event) => move(event, part)}
      onKeyUp={rest}
      onBlur={() => {
        stop();
        rest();
        onPoint(null);
      }}
    />
  ));
}
