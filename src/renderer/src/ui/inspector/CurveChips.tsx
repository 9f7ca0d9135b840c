/** Ready shapes to choose from, each drawn as a small curve. */

import css from './CurveChips.module.css';

/** A curve is drawn in a box this big, with the room that overshooting ones need. */
const WIDE = 36;
const HIGH = 20;
const SAMPLES = 32;

/** The line of a function from share 0 to 1; its values lie mostly between 0 and 1. */
export function curvePath(at: (share: number) => number): string {
  const points = Array.from({ length: SAMPLES + 1 }, (_, i) => {
    const share = i / SAMPLES;
    return `${(share * WIDE).toFixed(1)} ${((1 - at(share)) * HIGH).toFixed(1)}`;
  });
  return `M${points.join('L')}`;
}

type Curve<T> = { value: T; name: string; path: string };

type CurveChipsProps<T> = {
  label: string;
  curves: readonly Curve<T>[];
  /** null when none of them holds. */
  value: T | null;
  onChange: (value: T) => void;
};

export function CurveChips<T extends string>({ label, curves, value, onChange }: CurveChipsProps<T>) {
  return (
    <div className={css.curves} role="radiogroup" aria-label={label}>
      {curves.map((curve) => (
        // biome-ignore lint/a11y/useSemanticElements: a chip is pressed like a button, also when it is already chosen
        <button
          key={curve.value}
          type="button"
          role="radio"
          aria-checked={curve.value === value}
          onClick={() => onChange(curve.value)}
        >
          <svg viewBox={`-2 -6 ${WIDE + 4} ${HIGH + 12}`} aria-hidden="true">
            <path d={curve.path} />
          </svg>
          <span>{curve.name}</span>
        </button>
      ))}
    </div>
  );
}
