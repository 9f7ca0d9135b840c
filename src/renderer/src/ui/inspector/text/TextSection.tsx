/** The words of a text and their letters: font, size, colour, outline and alignment. */

import { AlignCenter, AlignLeft, AlignRight, Bold, Italic } from 'lucide-react';
import { toHex } from '#shared/color/rgb.ts';
import type { Clip } from '#shared/project.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import { isNewText, useT } from '#window/i18n/index.ts';
import { type TextPatch, updateText, useStore } from '#window/state/store.ts';
import { BrandTextButton } from '../../bin/mine/BrandTextButton.tsx';
import { IconButton } from '../../parts/Button.tsx';
import { ColorField } from '../../parts/ColorField.tsx';
import { FontPicker } from '../../parts/FontPicker.tsx';
import { useTyping } from '../../parts/gestures.ts';
import { usePropNow } from '../../parts/now.ts';
import { Slider } from '../../parts/Scrub.tsx';
import { Row, Section } from '../../parts/Section.tsx';
import { hexOf } from './colours.ts';
import css from './Text.module.css';

/** Pixels of the project frame. */
const SMALLEST = 12;
/** Shares of the frame's height and of the font size. */
const LARGEST = 0.4;
const THICKEST = 0.2;

const ALIGNS = [
  { align: 'left', icon: AlignLeft, name: 'revealDir_left' },
  { align: 'center', icon: AlignCenter, name: 'revealDir_center' },
  { align: 'right', icon: AlignRight, name: 'revealDir_right' },
] as const;

export function TextSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, text = DEFAULT_TEXT } = clip;
  const { content, fontFamily } = text;
  return (
    <Section>
      <Words id={id} content={content} />
      <Row label={t('font')} end={<LetterColor clip={clip} />}>
        <FontPicker value={fontFamily} onChange={(family) => updateText(id, { fontFamily: family })} />
      </Row>
      <LetterSize clip={clip} />
      <Outline clip={clip} color={text.strokeColor} />
      <LetterStyle id={id} text={text} />
      <BrandTextButton clipId={id} />
    </Section>
  );
}

export function LetterStyle({ id, text }: { id: string; text: TextStyle }) {
  const t = useT();
  const { bold, italic } = text;
  return (
    <Row label={t('align')}>
      <div className={css.buttons}>
        <IconButton small icon={Bold} label={t('bold')} active={bold} onClick={() => updateText(id, { bold: !bold })} />
        <IconButton
          small
          icon={Italic}
          label={t('italic')}
          active={italic}
          onClick={() => updateText(id, { italic: !italic })}
        />
        <i />
        {ALIGNS.map(({ align, icon, name }) => (
          <IconButton
            key={align}
            small
            icon={icon}
            label={`${t('align')}: ${t(name)}`}
            active={text.align === align}
            onClick={() => updateText(id, { align })}
          />
        ))}
      </div>
    </Row>
  );
}

function LetterColor({ clip }: { clip: Clip }) {
  const t = useT();
  const color = usePropNow(clip, 'text.color');
  return (
    <ColorField
      label={t('color')}
      value={toHex(color)}
      onChange={(picked) => updateText(clip.id, { color: picked }, false)}
    />
  );
}

export function LetterSize({ clip, min = SMALLEST }: { clip: Clip; min?: number }) {
  const t = useT();
  const size = usePropNow(clip, 'text.size');
  const largest = useStore((state) => Math.round(state.project.height * LARGEST));
  return (
    <Row>
      <Slider
        label={t('size')}
        min={min}
        max={largest}
        value={Math.round(size)}
        onChange={(fontSize) => updateText(clip.id, { fontSize }, false)}
      />
    </Row>
  );
}

function Outline({ clip, color }: { clip: Clip; color: string }) {
  const t = useT();
  const width = usePropNow(clip, 'text.stroke');
  const thickest = Math.round(usePropNow(clip, 'text.size') * THICKEST);
  const change = (patch: TextPatch) => updateText(clip.id, patch, false);
  return (
    <Row
      end={
        <ColorField
          label={t('strokeColor')}
          value={hexOf(color)}
          onChange={(picked) => change({ strokeColor: picked })}
        />
      }
    >
      <Slider
        label={t('stroke')}
        min={0}
        max={thickest}
        value={width}
        onChange={(strokeWidth) => change({ strokeWidth })}
      />
    </Row>
  );
}

export function Words({ id, content, rows = 3 }: { id: string; content: string; rows?: number }) {
  const t = useT();
  const { change, stop } = useTyping();
  return (
    <textarea
      className={css.words}
      dir="auto"
      rows={rows}
      spellCheck={false}
      aria-label={t('content')}
      value={content}
      onChange={(event) => change(() => updateText(id, { content: event.currentTarget.value }))}
      onClick={({ currentTarget }) => isNewText(content) && currentTarget.select()}
      onBlur={stop}
    />
  );
}
