/** The settings of the mask whose handles are on the viewer. */

import { MASK_OPS, type Mask, type MaskKeyProp } from '#shared/layers/mask.ts';
import { maskPath } from '#shared/motion/keyPaths.ts';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { hasFootage, toggleMaskKey, updateMask } from '#window/state/store.ts';
import { Check } from '../../parts/Check.tsx';
import { Chips } from '../../parts/Chips.tsx';
import { Diamonds } from '../../parts/KeyButton.tsx';
import { usePropNow } from '../../parts/now.ts';
import { Slider } from '../../parts/Scrub.tsx';
import { Note, Row } from '../../parts/Section.tsx';
import css from './Mask.module.css';
import { MaskFollow } from './MaskFollow.tsx';

type MaskProps = { clip: Clip; mask: Mask };

function MaskKey({ clip, mask, props }: MaskProps & { props: readonly MaskKeyProp[] }) {
  const paths = props.map((prop) => maskPath(mask.id, prop));
  return <Diamonds clip={clip} props={paths} onToggle={() => toggleMaskKey(clip.id, mask.id, props)} />;
}

type KeyedSliderProps = MaskProps & {
  prop: MaskKeyProp;
  label: TextKey;
  /** From the stored value to the shown one. */
  times: number;
  min: number;
  max: number;
  unit: string;
};

function KeyedSlider({ clip, mask, prop, label, times, ...range }: KeyedSliderProps) {
  const t = useT();
  const now = usePropNow(clip, maskPath(mask.id, prop));
  return (
    <Row end={<MaskKey clip={clip} mask={mask} props={[prop]} />}>
      <Slider
        label={t(label)}
        value={Math.round(now * times)}
        onChange={(v) => updateMask(clip.id, mask.id, { [prop]: v / times }, false)}
        {...range}
      />
    </Row>
  );
}

export function MaskSettings({ clip, mask, isFirst }: MaskProps & { isFirst: boolean }) {
  const t = useT();
  const change = (patch: Partial<Mask>) => updateMask(clip.id, mask.id, patch);
  const share = (field: 'expand' | 'round', label: TextKey, min: number) => (
    <Row>
      <Slider
        label={t(label)}
        min={min}
        max={100}
        unit="%"
        value={Math.round(mask[field] * 100)}
        onChange={(v) => change({ [field]: v / 100 })}
      />
    </Row>
  );
  return (
    <>
      {!isFirst && (
        <Chips
          joined
          label={t('masks')}
          chips={MASK_OPS.map((value) => ({ value, label: t(`maskOp_${value}`) }))}
          value={mask.op}
          onChange={(op) => change({ op })}
        />
      )}
      <Check label={t('maskInvert')} checked={mask.invert} onChange={(invert) => change({ invert })} />
      <KeyedSlider clip={clip} mask={mask} prop="feather" label="maskFeather" times={100} min={0} max={100} unit="%" />
      {share('expand', 'maskExpand', -100)}
      {mask.kind === 'rect' && share('round', 'glassRadius', 0)}
      <KeyedSlider clip={clip} mask={mask} prop="rotation" label="rotation" times={1} min={-180} max={180} unit="°" />
      <div className={css.places}>
        <span>{t('maskKeysPlace')}</span>
        <MaskKey clip={clip} mask={mask} props={['x', 'y']} />
        <span>{t('maskKeysSize')}</span>
        <MaskKey clip={clip} mask={mask} props={['w', 'h']} />
      </div>
      <Note>{t('maskHandlesHint')}</Note>
      {hasFootage(clip) && <MaskFollow clip={clip} mask={mask} />}
    </>
  );
}
