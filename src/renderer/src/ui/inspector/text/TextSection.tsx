/** The words of a text and their letters: font, size, colour, outline and alignment. */

import { AlignCenter, AlignLeft, AlignRight, Bold, Italic } from 'lucide-react';
import { toHex } from '#shared/color/rgb.ts';
import type { Clip } from '#shared/project.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import { isNewText, useT } from '#window/i18n/index.ts';
import { updateText, useStore } from '#window/state/store.ts';
import { BrandTextButton } from '../../bin/mine/BrandTextButton.tsx';
import { IconButton } from '../../parts/controls/Button.tsx';
import { ColorField } from '../../parts/controls/ColorField.tsx';
import { FontPicker } from '../../parts/controls/FontPicker.tsx';
import { PropSlider } from '../../parts/controls/PropSlider.tsx';
import { usePropNow } from '../../parts/controls/usePropNow.ts';
import { useWords } from '../../parts/input/words.ts';
import { Row, Section } from '../../parts/panels/Section.tsx';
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
      <TextContent id={id} content={content} />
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
  const largest = useStore((state) => Math.round(state.project.height * LARGEST));
  return <PropSlider clip={clip} prop="text.size" label="size" min={min} max={largest} unit="" end={null} />;
}

function Outline({ clip, color }: { clip: Clip; color: string }) {
  const t = useT();
  const thickest = Math.round(usePropNow(clip, 'text.size') * THICKEST);
  return (
    <PropSlider
      clip={clip}
      prop="text.stroke"
      label="stroke"
      max={thickest}
      unit=""
      end={
        <ColorField
          label={t('strokeColor')}
          value={hexOf(color)}
          onChange={(strokeColor) => updateText(clip.id, { strokeColor }, false)}
        />
      }
    />
  );
}

export function TextContent({ id, content, rows = 3 }: { id: string; content: string; rows?: number }) {
  const t = useT();
  return (
    <textarea
      className={css.words}
      dir="auto"
      rows={rows}
      spellCheck={false}
      aria-label={t('content')}
      value={content}
      {...useWords(id)}
      onClick={({ currentTarget }) => isNewText(content) && currentTarget.select()}
    />
  );
}
