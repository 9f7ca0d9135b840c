/** Ready shapes to choose from, each drawn as a small curve. */

import css from './CurveChips.module.css';

/** `path` is what `curvePath` returns. */
type Curve<T> = { value: T; name: string; path: string };

type CurveChipsProps<T> = {
  label: string;
  curves: readonly Curve<T>[];
  /** Null when none is chosen. */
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
          <svg viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden="true">
            <path d={curve.path} />
          </svg>
          <span>{curve.name}</span>
        </button>
      ))}
    </div>
  );
}
