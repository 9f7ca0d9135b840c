/**
 * Colours to choose from, below the colour field that the pointer is on: the brand's, those picked lately, and a picker
 * for the reference that is shown. The colour fields themselves need no code for it.
 */

import { Pipette } from 'lucide-react';
import { useEffect, useState } from 'react';
import { clamp } from '#shared/numbers.ts';
import { useT } from '#window/i18n/index.ts';
import { fillColorBox } from '#window/jobs/color/refColors.ts';
import { loadBrands, pickFromRef, useBrand, useRefs, useStore } from '#window/state/store.ts';
import { tip } from '../parts/panels/Tooltip.tsx';
import css from './Refs.module.css';

const BOX = 'input[type="color"]:enabled:not([data-no-swatches])';
/** In milliseconds: the pointer may only pass over a field, and needs some time to reach the swatches. */
const OPENS_AFTER = 220;
const CLOSES_AFTER = 350;
/** In pixels. */
const GAP = 3;
const SWATCH = 22;
const FRAME = 10;
const EDGE = 6;
const ROOM_BELOW = 60;
const IN_A_ROW = 10;

/** The colour box that the pointer stays on, or on its swatches. */
function usePointedBox(): [HTMLInputElement | null, () => void] {
  const [box, setBox] = useState<HTMLInputElement | null>(null);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const over = ({ target }: PointerEvent) => {
      clearTimeout(timer);
      if (!(target instanceof Element) || target.closest(`.${css.swatches}`)) return;
      const next = target.closest<HTMLInputElement>(BOX);
      timer = setTimeout(() => setBox(next), next ? OPENS_AFTER : CLOSES_AFTER);
    };
    addEventListener('pointerover', over, { passive: true });
    return () => {
      clearTimeout(timer);
      removeEventListener('pointerover', over);
    };
  }, []);
  return [box, () => setBox(null)];
}

export function ColourSwatches() {
  const t = useT();
  const [box, close] = usePointedBox();
  const kit = useBrand(({ kits, active }) => kits.find(({ id }) => id === active));
  const picked = useBrand((state) => state.picked);
  const show = useRefs((state) => state.show);
  const hasRef = useStore(({ project }) => !!project.refs?.some(({ id }) => id === show));
  useEffect(() => {
    loadBrands();
  }, []);

  const brand = kit?.colors ?? [];
  const colors = [...new Set([...brand, ...picked])];
  const count = colors.length + (hasRef ? 1 : 0);
  if (!box?.isConnected || count === 0) return null;

  const { left, right, bottom } = box.getBoundingClientRect();
  const width = Math.min(count, IN_A_ROW) * SWATCH + FRAME;
  const place = {
    width,
    left: clamp((left + right - width) / 2, EDGE, innerWidth - width - EDGE),
    top: Math.min(bottom + GAP, innerHeight - ROOM_BELOW),
  };
  return (
    // The colour box keeps the focus.
    <div className={css.swatches} style={place} onMouseDown={(event) => event.preventDefault()}>
      {colors.map((color) => (
        <button
          key={color}
          type="button"
          data-brand={brand.includes(color)}
          {...tip(color)}
          style={{ background: color }}
          onClick={() => fillColorBox(box, color)}
        />
      ))}
      {hasRef && (
        <button
          type="button"
          {...tip(t('refPick'))}
          onClick={() => {
            pickFromRef(true, box);
            close();
          }}
        >
          <Pipette size={14} strokeWidth={1.75} />
        </button>
      )}
    </div>
  );
}
