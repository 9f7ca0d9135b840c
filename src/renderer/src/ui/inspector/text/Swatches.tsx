/** Bright colours for what is drawn round a text, one press away, and any other colour. */

import { ColorField } from '../../parts/controls/ColorField.tsx';
import { hexOf } from './colours.ts';
import css from './Swatches.module.css';

const READY = ['#ffd400', '#ff5fa2', '#3fd0ff', '#7cff6b', '#ffa31a', '#ffffff'];

type SwatchesProps = { label: string; ready?: readonly string[]; value: string; onPick: (color: string) => void };

export function Swatches({ label, ready = READY, value, onPick }: SwatchesProps) {
  return (
    <div className={css.swatches}>
      {ready.map((color) => (
        <button
          key={color}
          type="button"
          aria-label={`${label}: ${color}`}
          aria-pressed={color === value.toLowerCase()}
          onClick={() => onPick(color)}
        >
          <i style={{ background: color }} />
        </button>
      ))}
      <ColorField label={label} value={hexOf(value, READY[0])} onChange={onPick} />
    </div>
  );
}
