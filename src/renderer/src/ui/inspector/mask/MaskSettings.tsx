/** The settings of the mask whose handles are on the viewer. */

import { MASK_OPS, type Mask, type MaskKeyProp } from '#shared/layers/mask.ts';
import { maskPath } from '#shared/motion/keyPaths.ts';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { hasFootage, toggleMaskKey, updateMask } from '#window/state/store.ts';
import { Check } from '../../parts/controls/Check.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Diamonds } from '../../parts/controls/KeyButton.tsx';
import { PropSlider } from '../../parts/controls/PropSlider.tsx';
import { ShareRow } from '../../parts/controls/rows.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import css from './Mask.module.css';
import { MaskFollow } from './MaskFollow.tsx';

type MaskProps = { clip: Clip; mask: Mask };

function MaskKey({ clip, mask, props }: MaskProps & { props: readonly MaskKeyProp[] }) {
  const paths = props.map((prop) => maskPath(mask.id, prop));
  return <Diamonds clip={clip} props={paths} onToggle={() => toggleMaskKey(clip.id, mask.id, props)} />;
}

export function MaskSettings({ clip, mask, isFirst }: MaskProps & { isFirst: boolean }) {
  const t = useT();
  const change = (patch: Partial<Mask>) => updateMask(clip.id, mask.id, patch);
  const share = (field: 'expand' | 'round', label: TextKey, min: number) => (
    <ShareRow label={label} min={min} value={mask[field]} onChange={(value) => change({ [field]: value })} />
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
      <PropSlider clip={clip} prop={maskPath(mask.id, 'feather')} />
      {share('expand', 'maskExpand', -100)}
      {mask.kind === 'rect' && share('round', 'glassRadius', 0)}
      <PropSlider clip={clip} prop={maskPath(mask.id, 'rotation')} />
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
