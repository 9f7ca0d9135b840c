/** Selecting what has a certain colour, which is picked on the picture. */

import { Pipette } from 'lucide-react';
import type { ColorKey } from '#shared/color/grade.ts';
import { useT } from '#window/i18n/index.ts';
import { get, set, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import { GradeSlider } from '../GradeSlider.tsx';
import css from './Select.module.css';
import type { SelectProps } from './SelectTab.tsx';

/**
 * The narrowest range of hues that a key can have, and the one that takes them all: half of the circle to each side.
 */
const NARROWEST = 0.005;
/**
 * Hues run from 0 to 1 around the circle, and a width counts to each side of the hue, so 0.5 on
 * both sides covers it whole.
 */
const EVERY_HUE = 0.5;

/**
 * `pickingKey` is in the store, not in this component, so other sections can end the picking too:
 * choosing an object or another node's selection sets it to false.
 */
export function ByColor({ layer, change }: SelectProps) {
  const t = useT();
  const isPicking = useStore((state) => state.pickingKey);
  const { key } = layer.mask;
  // Merges the patch into the mask's key, so fields that aren't named keep their values. Removing
  // only turns `on` off: the hue and the ranges stay in the key. The sliders pass false for
  // `history`, the button leaves it out.
  const setKey = (patch: Partial<ColorKey>, history?: boolean) =>
    change((mask) => Object.assign(mask.key, patch), history);
  return (
    <Section
      title={t('selectByColor')}
      tools={
        key.on && (
          <Button look="quiet" onClick={() => setKey({ on: false })}>
            {t('remove')}
          </Button>
        )
      }
    >
      <div className={css.pick}>
        <Button
          icon={Pipette}
          aria-pressed={isPicking}
          onClick={() => set({ pickingKey: !get().pickingKey, maskView: false, playing: false })}
        >
          {t('pickColor')}
        </Button>
        {key.on && <i style={{ background: swatch(key) }} />}
      </div>
      <Note>{t(isPicking ? 'pickHintActive' : 'pickHint')}</Note>
      {key.on && <Range colorKey={key} onChange={(patch) => setKey(patch, false)} />}
    </Section>
  );
}

/**
 * A key that takes every hue has no colour of its own to show, so it gets a neutral grey.
 * Otherwise the hue becomes degrees: 0.25 gives 90.
 */
function swatch({ hue, hueWidth }: ColorKey): string {
  return hueWidth >= EVERY_HUE ? '#888' : `hsl(${Math.round(hue * 360)} 90% 52%)`;
}

type RangeProps = { colorKey: ColorKey; onChange: (patch: Partial<ColorKey>) => void };

/**
 * The hue slider shows the whole width, which is twice what the key stores: a `hueWidth` of 0.1
 * stands at 0.2, and a slider at 0 still stores 0.005. The lower and upper limits can meet but not
 * cross, as each is held by the other: with `satMax` at 0.6, dragging `satMin` to 0.7 stores 0.6.
 * The limit that isn't dragged never moves.
 */
function Range({ colorKey, onChange }: RangeProps) {
  const t = useT();
  const { hueWidth, satMin, satMax, lumMin, lumMax, soft } = colorKey;
  return (
    <div className={css.range}>
      <GradeSlider
        unipolar
        label={t('hueRange')}
        track="hue"
        value={hueWidth * 2}
        onChange={(v) => onChange({ hueWidth: Math.max(NARROWEST, v / 2) })}
      />
      <GradeSlider
        unipolar
        label={t('satMin')}
        track="sat"
        value={satMin}
        onChange={(v) => onChange({ satMin: Math.min(v, satMax) })}
      />
      <GradeSlider
        unipolar
        label={t('satMax')}
        track="sat"
        value={satMax}
        onChange={(v) => onChange({ satMax: Math.max(v, satMin) })}
      />
      <GradeSlider
        unipolar
        label={t('lumMin')}
        value={lumMin}
        onChange={(v) => onChange({ lumMin: Math.min(v, lumMax) })}
      />
      <GradeSlider
        unipolar
        label={t('lumMax')}
        value={lumMax}
        onChange={(v) => onChange({ lumMax: Math.max(v, lumMin) })}
      />
      <GradeSlider unipolar label={t('softness')} value={soft} onChange={(v) => onChange({ soft: v })} />
    </div>
  );
}
