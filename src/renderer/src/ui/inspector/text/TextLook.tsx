/** What is laid behind, round and over the letters of a text. */

import type { Clip } from '#shared/project.ts';
import { isRtl } from '#shared/text/letters.ts';
import { BOX_SHAPES, DEFAULT_TEXT } from '#shared/text/style.ts';
import { useT } from '#window/i18n/index.ts';
import { type TextPatch, updateText } from '#window/state/store.ts';
import { Check } from '../../parts/controls/Check.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { ColorField } from '../../parts/controls/ColorField.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { hexOf, keepAlpha } from './colours.ts';
import css from './Text.module.css';

/** How each look begins when it is switched on. */
const BACKGROUND = 'rgba(0,0,0,0.6)';
const FADE = '#ff7a3d';
const GLOW = { color: '#ff2fd8', size: 0.4 };
const DROP = { color: '#000000', x: 0.05, y: 0.05 };
const OUTLINE = { color: '#000000', width: 0.06 };

export function TextLook({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, text = DEFAULT_TEXT } = clip;
  const { content, shadow, bgColor, box = 'round', fill2, glow, drop, outline2, spacing = 0, caps = false } = text;
  const change = (patch: TextPatch) => updateText(id, patch);
  const slide = (patch: TextPatch) => updateText(id, patch, false);
  const distance = drop ? Math.hypot(drop.x, drop.y) : 0;
  return (
    <div className={css.look}>
      <Section title={t('textLook')}>
        <Look label={t('shadow')} on={shadow} onSwitch={(on) => change({ shadow: on })} />
        <Look
          label={t('lookDrop')}
          on={!!drop}
          onSwitch={(on) => change({ drop: on ? DROP : null })}
          color={drop?.color}
          onPick={(color) => drop && slide({ drop: { ...drop, color: keepAlpha(drop.color, color) } })}
          amount={{ label: t('lookDistance'), share: distance, min: 1, max: 20 }}
          onSlide={(share) => {
            const times = share / (distance || 1);
            if (drop) slide({ drop: { ...drop, x: drop.x * times, y: drop.y * times } });
          }}
        />
        <Look
          label={t('lookGlow')}
          on={!!glow}
          onSwitch={(on) => change({ glow: on ? GLOW : null })}
          color={glow?.color}
          onPick={(color) => glow && slide({ glow: { ...glow, color: keepAlpha(glow.color, color) } })}
          amount={{ label: t('lookSize'), share: glow?.size ?? 0, min: 5, max: 100 }}
          onSlide={(size) => glow && slide({ glow: { ...glow, size } })}
        />
        <Look
          label={t('lookOutline2')}
          on={!!outline2}
          onSwitch={(on) => change({ outline2: on ? OUTLINE : null })}
          color={outline2?.color}
          onPick={(color) => outline2 && slide({ outline2: { ...outline2, color } })}
          amount={{ label: t('lookSize'), share: outline2?.width ?? 0, min: 1, max: 20 }}
          onSlide={(width) => outline2 && slide({ outline2: { ...outline2, width } })}
        />
        <Look
          label={t('lookGradient')}
          on={!!fill2}
          onSwitch={(on) => change({ fill2: on ? FADE : null })}
          color={fill2}
          onPick={(color) => slide({ fill2: color })}
        />
        <Look
          label={t('background')}
          on={bgColor !== null}
          onSwitch={(on) => change({ bgColor: on ? BACKGROUND : null })}
          color={bgColor ?? undefined}
          onPick={(color) => slide({ bgColor: keepAlpha(bgColor ?? '', color) })}
        />
        {bgColor !== null && (
          <Chips
            label={t('boxShape')}
            chips={BOX_SHAPES.map((value) => ({ value, label: t(`box_${value}`) }))}
            value={box}
            onChange={(shape) => change({ box: shape })}
          />
        )}
        <Look label={t('lookCaps')} on={caps} onSwitch={(on) => change({ caps: on })} />
        <Row>
          <Slider
            label={t('lookSpacing')}
            min={0}
            max={50}
            unit="%"
            value={Math.round(spacing * 100)}
            onChange={(v) => slide({ spacing: v / 100 })}
          />
        </Row>
        {spacing > 0 && isRtl(content) && <Note>{t('lookSpacingNote')}</Note>}
      </Section>
    </div>
  );
}

type LookProps = {
  label: string;
  on: boolean;
  onSwitch: (on: boolean) => void;
  /** Any CSS colour. */
  color?: string | undefined;
  onPick?: (color: string) => void;
  /** A share of the font size, with its limits in percent. */
  amount?: { label: string; share: number; min: number; max: number };
  onSlide?: (share: number) => void;
};

/** One line for one look: its switch, and once that is on, how much of it and in which colour. */
function Look({ label, on, onSwitch, color, onPick, amount, onSlide }: LookProps) {
  const check = <Check label={label} checked={on} onChange={onSwitch} />;
  return (
    <Row end={on && color && onPick && <ColorField label={label} value={hexOf(color)} onChange={onPick} />}>
      {on && amount && onSlide ? (
        <Slider
          label={`${label}: ${amount.label}`}
          lead={check}
          min={amount.min}
          max={amount.max}
          unit="%"
          value={Math.round(amount.share * 100)}
          onChange={(v) => onSlide(v / 100)}
        />
      ) : (
        check
      )}
    </Row>
  );
}
