/** Everything that makes a caption: its look, its words and when each is spoken, and its letters. */

import { AlignHorizontalDistributeCenter } from 'lucide-react';
import { useState } from 'react';
import type { Clip } from '#shared/project.ts';
import { captionSpan } from '#shared/text/caption.ts';
import { splitWords } from '#shared/text/letters.ts';
import { spreadWords } from '#shared/text/wordTimes.ts';
import { isNewText, useT } from '#window/i18n/index.ts';
import { setCaptionText, setCaptionWords } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { useTyping } from '../../parts/input/gestures.ts';
import { Section } from '../../parts/panels/Section.tsx';
import css from './Caption.module.css';
import { CaptionLookSettings } from './CaptionLookSettings.tsx';
import { CaptionStyle } from './CaptionStyle.tsx';
import { TapTiming } from './TapTiming.tsx';
import { WordList } from './WordList.tsx';

export function CaptionSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, caption, text } = clip;
  if (!caption || !text) return null;
  return (
    <>
      <CaptionStyle clip={clip} template={caption.template} />
      <Section title={t('captionWords')}>
        <CaptionWords key={id} id={id} content={text.content} />
      </Section>
      <Section title={t('captionTiming')}>
        <div className={css.tools}>
          <Button icon={AlignHorizontalDistributeCenter} onClick={() => spread(clip, text.content)}>
            {t('spreadEvenly')}
          </Button>
        </div>
        <TapTiming key={id} clip={clip} />
        <WordList clip={clip} />
      </Section>
      <CaptionLookSettings clip={clip} caption={caption} text={text} />
    </>
  );
}

/** Spreads the words over the clip. What was chosen as a big word stays one. */
function spread(clip: Clip, content: string): void {
  const before = clip.caption?.words ?? [];
  const words = spreadWords(splitWords(content), ...captionSpan(clip));
  setCaptionWords(
    clip.id,
    words.map((word, i) => (before[i]?.hero ? { ...word, hero: true } : word)),
  );
}

/** The field for the words. Each letter changes the project. */
function CaptionWords({ id, content }: { id: string; content: string }) {
  const t = useT();
  const { change, stop } = useTyping();
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <textarea
      className={css.text}
      dir="auto"
      rows={3}
      spellCheck={false}
      aria-label={t('captionWords')}
      value={typed ?? content}
      onClick={({ currentTarget }) => isNewText(content) && currentTarget.select()}
      onChange={({ currentTarget }) => {
        setTyped(currentTarget.value);
        change(() => setCaptionText(id, currentTarget.value.trim()));
      }}
      onBlur={() => {
        setTyped(null);
        stop();
      }}
    />
  );
}
