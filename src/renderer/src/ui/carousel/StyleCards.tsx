/** The ready styles of carousels, to pick from. */

import { useState } from 'react';
import { CAROUSEL_PRESETS, type CarouselPreset } from '#shared/layers/carouselPresets.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import css from './Carousel.module.css';
import { StylePreview } from './StylePreview.tsx';

type StyleCardsProps = {
  /** Null where none is marked. */
  chosen: string | null;
  /**
   * Gets the preset's id. What follows is up to the caller: the dialog just remembers it, the
   * settings apply it at once.
   */
  onPick: (style: string) => void;
};

/**
 * The choice lives with the caller, so a click marks a card when the new id comes back as chosen.
 */
export function StyleCards({ chosen, onPick }: StyleCardsProps) {
  return (
    <div className={css.styles}>
      {CAROUSEL_PRESETS.map((preset) => (
        <StyleCard key={preset.id} preset={preset} isChosen={preset.id === chosen} onPick={onPick} />
      ))}
    </div>
  );
}

type StyleCardProps = { preset: CarouselPreset; isChosen: boolean; onPick: (style: string) => void };

function StyleCard({ preset, isChosen, onPick }: StyleCardProps) {
  const t = useT();
  // Kept by each card for itself, so the preview under the pointer is live and the others aren't.
  const [live, setLive] = useState(false);
  // The id also builds the two translation keys below. Their casts silence the compiler, so a new
  // preset needs its car_ and carLine_ texts added by hand.
  const { id } = preset;
  return (
    <button
      type="button"
      aria-pressed={isChosen}
      onPointerEnter={() => setLive(true)}
      onPointerLeave={() => setLive(false)}
      onClick={() => onPick(id)}
    >
      <StylePreview preset={preset} live={live} />
      <b dir="auto">{t(`car_${id}` as TextKey)}</b>
      <small dir="auto">{t(`carLine_${id}` as TextKey)}</small>
    </button>
  );
}
