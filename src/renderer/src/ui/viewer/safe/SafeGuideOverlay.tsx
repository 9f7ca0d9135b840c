/** Lines that a film's words should keep within. They are never exported. */

import { useStore } from '#window/state/store.ts';
import type { OverlayProps } from '../clipOnScreen.ts';
import css from './SafeGuide.module.css';
import { type Rect, safeArea } from './safeAreas.ts';

/** Formats this close to 9:16 count as it. */
const TOLERANCE = 0.02;
/** What other formats keep free on every side. */
const INSET = 0.05;

export function SafeGuideOverlay({ frame }: OverlayProps) {
  const guide = useStore((state) => state.safeGuide);
  const mirror = useStore((state) => state.safeMirror);
  // 1080 by 1920 is exactly 9:16. 4:5 is 0.8, about 0.24 away, and gets the plain inset below.
  const isVertical = useStore(({ project }) => Math.abs(project.width / project.height - 9 / 16) < TOLERANCE);
  const { width, height } = frame;
  // Nothing is drawn in a frame without a size. Ruling out `off` here also leaves only guides that
  // `safeArea` has a layout for.
  if (guide === 'off' || !width || !height) return null;

  if (!isVertical) {
    // In a frame of 1000 by 500 this starts at 50, 25 and measures 900 by 450.
    const free = {
      x: INSET * width,
      y: INSET * height,
      width: (1 - 2 * INSET) * width,
      height: (1 - 2 * INSET) * height,
    };
    return (
      <svg className={css.guide} aria-hidden="true">
        <rect className={css.safe} {...free} />
      </svg>
    );
  }
  const { safe, covered, buttons, caption } = safeArea(guide, frame);
  // Two of the covered areas start at x 0, so x alone would not tell them apart.
  const keyOf = ({ x, y }: Pick<Rect, 'x' | 'y'>) => `${x} ${y}`;
  // The mirror maps x to width - x: in a frame 400 wide, 100 lands on 300. The safe area comes
  // last, so its outline lies over the rest.
  return (
    <svg className={css.guide} aria-hidden="true">
      <g transform={mirror ? `translate(${width}) scale(-1 1)` : undefined}>
        {covered.map((rect) => (
          <rect key={keyOf(rect)} {...rect} />
        ))}
        {buttons.map(({ x, y, r }) => (
          <circle key={y} className={css.app} cx={x} cy={y} r={r} />
        ))}
        {caption.map((rect) => (
          <rect key={rect.y} className={css.app} {...rect} rx={rect.height / 2} />
        ))}
        <rect className={css.safe} {...safe} />
      </g>
    </svg>
  );
}
