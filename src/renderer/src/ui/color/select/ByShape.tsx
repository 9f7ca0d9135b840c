/** Selecting what lies in a shape, whose handles are on the picture. */

import type { ColorShape } from '#shared/color/grade.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { ShapeFollow } from '../../inspector/track/ShapeFollow.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import { GradeSlider } from '../GradeSlider.tsx';
import type { SelectProps } from './SelectTab.tsx';

/**
 * Holds text keys and not texts, since `t` exists only inside a component. 'none' is a choice like
 * the others, so picking it is how a shape is taken away.
 */
const SHAPES: readonly { value: ColorShape['type']; label: TextKey }[] = [
  { value: 'none', label: 'shapeNone' },
  { value: 'ellipse', label: 'shapeEllipse' },
  { value: 'rect', label: 'shapeRect' },
  { value: 'linear', label: 'shapeLinear' },
];

/**
 * The feather, the following and the hint are shown only while there is a shape to apply them to.
 */
export function ByShape({ clip, layer, change }: SelectProps) {
  const t = useT();
  const { type, feather } = layer.mask.shape;
  // Merges into the mask's shape. Choosing a type patches nothing but `type`, so the feather is
  // kept from one shape to the next, even by way of 'none'. Only the feather's slider passes false
  // for `history`.
  const setShape = (patch: Partial<ColorShape>, history?: boolean) =>
    change((mask) => Object.assign(mask.shape, patch), history);
  return (
    <Section title={t('selectByShape')}>
      <Chips
        joined
        label={t('selectByShape')}
        chips={SHAPES.map(({ value, label }) => ({ value, label: t(label) }))}
        value={type}
        onChange={(chosen) => setShape({ type: chosen })}
      />
      {type !== 'none' && (
        <>
          <GradeSlider
            unipolar
            label={t('feather')}
            value={feather}
            onChange={(v) => setShape({ feather: v }, false)}
          />
          <ShapeFollow clip={clip} layer={layer} />
          <Note>{t('shapeHint')}</Note>
        </>
      )}
    </Section>
  );
}
