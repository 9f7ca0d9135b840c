/** A 3D title: its words and letters, what they are made of, how they stand in space, and the light on them. */

import { MATERIALS_3D, type Material3D, MOTIONS_3D, type Text3D } from '#shared/layers/text3d.ts';
import { EXTRA } from '#shared/motion/extraProps.ts';
import type { Clip } from '#shared/project.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { updateText, updateText3D } from '#window/state/store.ts';
import { Chips } from '../../parts/Chips.tsx';
import { ColorField } from '../../parts/ColorField.tsx';
import { FontPicker } from '../../parts/FontPicker.tsx';
import { KeyButton } from '../../parts/KeyButton.tsx';
import { usePropNow } from '../../parts/now.ts';
import { PaceRow } from '../../parts/rows.tsx';
import { Slider } from '../../parts/Scrub.tsx';
import { Note, Row, Section } from '../../parts/Section.tsx';
import { LetterSize, LetterStyle, Words } from './TextSection.tsx';

/** Letters below this are too small to look solid, in pixels of the project frame. */
const SMALLEST = 40;
/** The others have colours of their own. */
const TINTED: readonly Material3D[] = ['clay', 'neon', 'glass'];

export function Text3DSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, text, text3d } = clip;
  if (!text || !text3d) return null;
  const { material, color, motion, speed } = text3d;
  return (
    <>
      <Section>
        <Words id={id} content={text.content} rows={2} />
        <Row label={t('font')}>
          <FontPicker value={text.fontFamily} onChange={(fontFamily) => updateText(id, { fontFamily })} />
        </Row>
        <LetterSize clip={clip} min={SMALLEST} />
        <LetterStyle id={id} text={text} />
      </Section>
      <Section title={t('text3dMaterial')}>
        <Chips
          label={t('text3dMaterial')}
          chips={MATERIALS_3D.map((value) => ({ value, label: t(`mat_${value}`) }))}
          value={material}
          onChange={(chosen) => updateText3D(id, { material: chosen })}
        />
        {TINTED.includes(material) && (
          <Row
            label={t('color')}
            end={
              <ColorField
                label={t('color')}
                value={color}
                onChange={(picked) => updateText3D(id, { color: picked }, false)}
              />
            }
          />
        )}
      </Section>
      <Section title={t('text3dSolid')}>
        <Amount clip={clip} field="depth" label="text3dDepth" />
        <Amount clip={clip} field="bevel" label="text3dBevel" />
      </Section>
      <Section title={t('text3dSpace')}>
        <Amount clip={clip} field="turn" label="text3dTurn" {...DEGREES} min={-180} max={180} />
        <Amount clip={clip} field="tilt" label="text3dTilt" {...DEGREES} min={-80} max={80} />
        <Amount clip={clip} field="perspective" label="carouselPerspective" />
      </Section>
      <Section title={t('text3dLight')}>
        <Amount clip={clip} field="lightAngle" label="text3dLightAngle" {...DEGREES} max={360} />
        <Amount clip={clip} field="lightPower" label="text3dLightPower" max={200} />
        <Amount clip={clip} field="shadow" label="glassShadow" />
      </Section>
      <Section title={t('text3dMotion')}>
        <Chips
          label={t('text3dMotion')}
          chips={MOTIONS_3D.map((value) => ({ value, label: t(`t3motion_${value}`) }))}
          value={motion}
          onChange={(chosen) => updateText3D(id, { motion: chosen })}
        />
        {motion !== 'none' && <PaceRow value={speed} onChange={(pace) => updateText3D(id, { speed: pace }, false)} />}
        <Note>{t('text3dHint')}</Note>
      </Section>
    </>
  );
}

const DEGREES = { unit: '°', times: 1 };

type AmountProps = {
  clip: Clip;
  field: { [K in keyof Text3D]: Text3D[K] extends number ? K : never }[keyof Text3D];
  label: TextKey;
  min?: number;
  max?: number;
  unit?: string;
  /** From the stored value to the shown one. */
  times?: number;
};

/** One number of the title. What can have keyframes shows its value at the playhead. */
function Amount({ clip, field, label, min = 0, max = 100, unit = '%', times = 100 }: AmountProps) {
  const t = useT();
  const prop = `t3d.${field}`;
  const now = usePropNow(clip, prop);
  const isKeyable = prop in EXTRA;
  const value = isKeyable ? now : (clip.text3d?.[field] ?? 0);
  return (
    <Row end={isKeyable && <KeyButton clip={clip} prop={prop} />}>
      <Slider
        label={t(label)}
        min={min}
        max={max}
        unit={unit}
        value={Math.round(value * times)}
        onChange={(shown) => updateText3D(clip.id, { [field]: shown / times }, false)}
      />
    </Row>
  );
}
