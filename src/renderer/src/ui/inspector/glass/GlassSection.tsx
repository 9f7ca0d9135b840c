/** A glass panel: its style, shape and size, how it stands in space, and what the glass does. */

import { GLASS_SHAPES, type Glass } from '#shared/layers/glass.ts';
import { GLASS_PRESETS } from '#shared/layers/glassPresets.ts';
import { EXTRA } from '#shared/motion/extraProps.ts';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { applyGlassPreset, updateGlass } from '#window/state/store.ts';
import { Check } from '../../parts/Check.tsx';
import { Chips } from '../../parts/Chips.tsx';
import { ColorField } from '../../parts/ColorField.tsx';
import { KeyButton } from '../../parts/KeyButton.tsx';
import { usePropNow } from '../../parts/now.ts';
import { Slider } from '../../parts/Scrub.tsx';
import { Note, Row, Section } from '../../parts/Section.tsx';
import { GlassLogoSection } from './GlassLogoSection.tsx';

export function GlassSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, glass } = clip;
  if (!glass) return null;
  const { shape, showText, fit, tint } = glass;
  const fitted = fit && showText;
  const isCircle = shape === 'circle';
  return (
    <>
      <Section title={t('glassStyles')}>
        <Chips
          label={t('glassStyles')}
          chips={GLASS_PRESETS.map(({ id: value }) => ({ value, label: t(`glass_${value}` as TextKey) }))}
          value={null}
          onChange={(style) => applyGlassPreset(id, style)}
        />
      </Section>
      <Section title={t('glassShape')}>
        <Chips
          label={t('glassShape')}
          chips={GLASS_SHAPES.map((value) => ({ value, label: t(`glassShape_${value}`) }))}
          value={shape}
          onChange={(value) => updateGlass(id, { shape: value })}
        />
        {!fitted && <Amount clip={clip} field="w" label={isCircle ? 'glassSize' : 'glassWidth'} min={5} />}
        {!fitted && !isCircle && <Amount clip={clip} field="h" label="glassHeight" min={3} />}
        {shape === 'rect' && <Amount clip={clip} field="radius" label="glassRadius" />}
      </Section>
      <Section title={t('glass3d')}>
        <Amount clip={clip} field="depth" label="glassDepth" />
        <Amount clip={clip} field="tiltY" label="glassTiltY" {...DEGREES} />
        <Amount clip={clip} field="tiltX" label="glassTiltX" {...DEGREES} />
        <Note>{t('glass3dHint')}</Note>
      </Section>
      <Section title={t('glassLook')}>
        <Amount clip={clip} field="blur" label="glassBlur" />
        <Amount clip={clip} field="refract" label="glassRefract" />
        <Row
          label={t('glassTint')}
          end={
            <ColorField
              label={t('glassTint')}
              value={tint}
              onChange={(color) => updateGlass(id, { tint: color }, false)}
            />
          }
        />
        <Amount clip={clip} field="tintAmount" label="glassTintAmount" />
        <Amount clip={clip} field="light" label="glassLight" min={-100} unit="" />
        <Amount clip={clip} field="edge" label="glassEdge" />
        <Amount clip={clip} field="shadow" label="glassShadow" />
        <Amount clip={clip} field="grain" label="glassGrain" />
      </Section>
      <Section title={t('glassText')}>
        <Check label={t('glassShowText')} checked={showText} onChange={(on) => updateGlass(id, { showText: on })} />
        {showText && <Check label={t('glassFit')} checked={fit} onChange={(on) => updateGlass(id, { fit: on })} />}
        {fitted && <Amount clip={clip} field="pad" label="glassPad" max={300} />}
      </Section>
      <GlassLogoSection clip={clip} glass={glass} />
      <Note>{t('glassHint')}</Note>
    </>
  );
}

const DEGREES = { min: -60, max: 60, unit: '°', times: 1 };

type NumberField = { [K in keyof Glass]-?: NonNullable<Glass[K]> extends number ? K : never }[keyof Glass];

type AmountProps = {
  clip: Clip;
  field: NumberField;
  label: TextKey;
  min?: number;
  max?: number;
  unit?: string;
  /** From the stored value to the shown one. */
  times?: number;
};

/** One number of the glass. What can have keyframes shows its value at the playhead. */
function Amount({ clip, field, label, min = 0, max = 100, unit = '%', times = 100 }: AmountProps) {
  const t = useT();
  const prop = `glass.${field}`;
  const now = usePropNow(clip, prop);
  const isKeyable = prop in EXTRA;
  const value = isKeyable ? now : (clip.glass?.[field] ?? 0);
  return (
    <Row end={isKeyable && <KeyButton clip={clip} prop={prop} />}>
      <Slider
        label={t(label)}
        min={min}
        max={max}
        unit={unit}
        value={Math.round(value * times)}
        onChange={(v) => updateGlass(clip.id, { [field]: v / times }, false)}
      />
    </Row>
  );
}
