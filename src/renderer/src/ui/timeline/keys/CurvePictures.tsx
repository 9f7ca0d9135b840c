/** How a curve moves: as a small picture with a running dot, and as a square on a track. */

import { memo, useEffect, useRef } from 'react';
import { curveAt } from '#shared/motion/curves.ts';
import type { CurveShape } from '#shared/motion/easing.ts';
import { curvePath } from '../../parts/pictures/curvePath.ts';
import css from './CurveLibrary.module.css';

const STEPS = 40;
const SHARES = Array.from({ length: STEPS + 1 }, (_, i) => i / STEPS);

/** Where the curve lies in its picture, in pixels. */
const LEFT = 8;
const TOP = 16;
const WIDE = 68;
const HIGH = 28;
/** The share of the time at which the dot stands still. */
const STILL = 0.62;
const THUMB_ROUND = 1500;

function dotAt(curve: CurveShape, share: number): string {
  return `translate(${LEFT + share * WIDE}px, ${TOP + (1 - curveAt(curve, share)) * HIGH}px)`;
}

type ThumbProps = {
  curve: CurveShape;
  /** Whether its dot runs. */
  live: boolean;
};

export const Thumb = memo(function Thumb({ curve, live }: ThumbProps) {
  const dot = useRef<SVGCircleElement>(null);
  useEffect(() => {
    if (!live) return;
    // It rests a moment at the end.
    const transform = [...SHARES, 1, 1].map((share) => dotAt(curve, share));
    const run = dot.current?.animate({ transform }, { duration: THUMB_ROUND, iterations: Number.POSITIVE_INFINITY });
    return () => run?.cancel();
  }, [curve, live]);
  return (
    <svg className={css.thumb} viewBox="0 0 84 58" aria-hidden="true">
      <path d={`M${LEFT} ${TOP + HIGH}h${WIDE}`} />
      <path d={`M${LEFT} ${TOP}h${WIDE}`} strokeDasharray="3 3" />
      <path
        className={css.curve}
        d={curvePath((share) => curveAt(curve, share))}
        transform={`translate(${LEFT} ${TOP}) scale(${WIDE / 100} ${HIGH / 100})`}
      />
      <circle ref={dot} r={3.2} style={{ transform: dotAt(curve, STILL) }} />
    </svg>
  );
});

const TRY_ROUND = 1900;
/** The square crosses the track in this share of a round, and rests for what is left. */
const CROSSING = 0.72;
/** Room at the track's ends, in pixels. */
const ENDS = 8;

export function TryStrip({ curve }: { curve: CurveShape }) {
  const square = useRef<HTMLElement>(null);
  useEffect(() => {
    const moved = square.current;
    const track = moved?.parentElement;
    if (!moved || !track) return;
    const way = track.clientWidth - moved.offsetWidth - ENDS;
    const distance = getComputedStyle(track).direction === 'rtl' ? -way : way;
    const steps = SHARES.map((share) => ({
      offset: share * CROSSING,
      transform: `translateX(${curveAt(curve, share) * distance}px)`,
    }));
    const run = moved.animate([...steps, { ...steps.at(-1), offset: 1 }], {
      duration: TRY_ROUND,
      iterations: Number.POSITIVE_INFINITY,
    });
    return () => run.cancel();
  }, [curve]);
  return (
    <div className={css.strip}>
      <i ref={square} />
    </div>
  );
}
