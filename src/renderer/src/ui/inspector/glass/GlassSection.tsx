/** A glass panel: its style, shape and size, how it stands in space, and what the glass does. */

import { GLASS_SHAPES } from '#shared/layers/glass.ts';
import { GLASS_PRESETS } from '#shared/layers/glassPresets.ts';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { applyGlassPreset, updateGlass } from '#window/state/store.ts';
import { Check } from '../../parts/controls/Check.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { ColorField } from '../../parts/controls/ColorField.tsx';
import { PropSlider } from '../../parts/controls/PropSlider.tsx';
import { ShareRow } from '../../parts/controls/rows.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { GlassLogoSection } from './GlassLogoSection.tsx';

/** Those that can't have keyframes. */
type PlainShare = 'radius' | 'depth' | 'edge' | 'shadow' | 'grain' | 'pad';

/**
 * Values reach the store in two ways. A `PropSlider` gets the clip and a property name such as
 * 'glass.blur', while the other controls send patches through `updateGlass`. What can be dragged,
 * the shares and the tint, passes `false` as the third argument there; shape and the check boxes
 * don't.
 */
export function GlassSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, glass } = clip;
  // Below the hook on purpose, as hooks must run on every render.
  if (!glass) return null;
  const { shape, showText, fit, tint } = glass;
  // Fitting counts only while the text is shown. If `fit` is on and the text is then hidden, `fit`
  // stays stored, but the size sliders come back and the padding goes away.
  const fitted = fit && showText;
  // A circle has a single measure. It uses 'glass.w' under the label for size, and the height is
  // left out.
  const isCircle = shape === 'circle';
  // A function that returns a row, and not a component, so it is called within the markup and must
  // not use hooks. A field that isn't set shows as 0. The limit is 100 unless given, and the
  // padding alone goes up to 300.
  const share = (field: PlainShare, label: TextKey, max = 100) => (
    <ShareRow
      label={label}
      max={max}
      value={glass[field] ?? 0}
      onChange={(value) => updateGlass(id, { [field]: value }, false)}
    />
  );
  // The styles never show a chosen chip, because `value` is fixed at `null`: a style is applied
  // once, and this section doesn't track which one it was. Their labels are cast to `TextKey`, so
  // the compiler doesn't notice a preset without a text, and a new one needs a text under 'glass_'
  // and its id. The corner radius is offered for 'rect' and no other shape.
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
        {!fitted && <PropSlider clip={clip} prop="glass.w" label={isCircle ? 'glassSize' : 'glassWidth'} />}
        {!fitted && !isCircle && <PropSlider clip={clip} prop="glass.h" />}
        {shape === 'rect' && share('radius', 'glassRadius')}
      </Section>
      <Section title={t('glass3d')}>
        {share('depth', 'glassDepth')}
        <PropSlider clip={clip} prop="glass.tiltY" />
        <PropSlider clip={clip} prop="glass.tiltX" />
        <Note>{t('glass3dHint')}</Note>
      </Section>
      <Section title={t('glassLook')}>
        <PropSlider clip={clip} prop="glass.blur" />
        <PropSlider clip={clip} prop="glass.refract" label="glassRefract" />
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
        <PropSlider clip={clip} prop="glass.tintAmount" label="glassTintAmount" />
        <PropSlider clip={clip} prop="glass.light" label="glassLight" unit="" />
        {share('edge', 'glassEdge')}
        {share('shadow', 'glassShadow')}
        {share('grain', 'glassGrain')}
      </Section>
      <Section title={t('glassText')}>
        <Check label={t('glassShowText')} checked={showText} onChange={(on) => updateGlass(id, { showText: on })} />
        {showText && <Check label={t('glassFit')} checked={fit} onChange={(on) => updateGlass(id, { fit: on })} />}
        {fitted && share('pad', 'glassPad', 300)}
      </Section>
      <GlassLogoSection clip={clip} glass={glass} />
      <Note>{t('glassHint')}</Note>
    </>
  );
}
