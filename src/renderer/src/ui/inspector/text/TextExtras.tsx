/** What a plain text does beside saying something: marked words, a decoration, and the ways in which it is spoken. */

import { Wand2 } from 'lucide-react';
import type { Clip } from '#shared/project.ts';
import { markedWords } from '#shared/text/extras.ts';
import { splitWords } from '#shared/text/letters.ts';
import { DECO_KINDS, DEFAULT_TEXT, type DecoKind, MARK_KINDS, type MarkKind } from '#shared/text/style.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { autoMarks, EXTRA_COLOR, setDeco, setMarks, toggleMark } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { afterTyping } from '../../parts/input/afterTyping.tsx';
import { WordFlow } from '../../parts/lists/WordFlow.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import { SoundCheck } from './SoundCheck.tsx';
import { SpeechStyles } from './SpeechStyles.tsx';
import { Swatches } from './Swatches.tsx';
import css from './TextExtras.module.css';

const MARKS: Record<MarkKind, TextKey> = {
  marker: 'markMarker',
  circle: 'markCircle',
  underline: 'markUnderline',
  color: 'markColor',
};

const DECORATIONS: Record<DecoKind, TextKey> = {
  underline: 'decoUnderline',
  circle: 'decoCircle',
  dust: 'decoDust',
  stars: 'decoStars',
  confetti: 'decoConfetti',
  sparks: 'decoSparks',
};

export function TextExtras({ clip }: { clip: Clip }) {
  return (
    <>
      <Marks clip={clip} />
      <Decoration clip={clip} />
      <SpeechStyles clip={clip} />
      <MotionSound clip={clip} />
    </>
  );
}

function MotionSound({ clip }: { clip: Clip }) {
  const t = useT();
  return (
    <Section title={t('textSoundTitle')}>
      <SoundCheck clip={clip} label={t('textSound')} />
      <Note>{t('textSoundHint')}</Note>
    </Section>
  );
}

const Marks = afterTyping(function Marks({ clip: { id, text = DEFAULT_TEXT } }) {
  const t = useT();
  const { kind = 'marker', color = EXTRA_COLOR } = text.marks ?? {};
  const marked = markedWords(text);
  const words = splitWords(text.content).map((word) => ({ text: word }));
  return (
    <Section title={t('marksTitle')}>
      <Note>{t('marksHint')}</Note>
      {words.length > 0 && (
        <WordFlow words={words}>
          {(word, place) => (
            <button type="button" aria-pressed={marked.includes(place)} onClick={() => toggleMark(id, place)}>
              {word.text}
            </button>
          )}
        </WordFlow>
      )}
      <div className={css.tools}>
        <Button icon={Wand2} hint={t('marksAutoHint')} disabled={words.length === 0} onClick={() => autoMarks(id)}>
          {t('marksAuto')}
        </Button>
        {marked.length > 0 && <Button onClick={() => setMarks(id, null)}>{t('remove')}</Button>}
      </div>
      <Chips
        label={t('marksTitle')}
        chips={MARK_KINDS.map((value) => ({ value, label: t(MARKS[value]) }))}
        value={kind}
        onChange={(value) => setMarks(id, { kind: value })}
      />
      <Swatches label={t('color')} value={color} onPick={(picked) => setMarks(id, { color: picked })} />
    </Section>
  );
});

function Decoration({ clip: { id, text = DEFAULT_TEXT } }: { clip: Clip }) {
  const t = useT();
  const { deco } = text;
  return (
    <Section title={t('decoTitle')}>
      <Note>{t('decoHint')}</Note>
      <Chips
        label={t('decoTitle')}
        chips={[
          { value: 'none', label: t('none') },
          ...DECO_KINDS.map((value) => ({ value, label: t(DECORATIONS[value]) })),
        ]}
        value={deco?.kind ?? 'none'}
        onChange={(value) => setDeco(id, value === 'none' ? null : value)}
      />
      {deco && <Swatches label={t('color')} value={deco.color} onPick={(picked) => setDeco(id, deco.kind, picked)} />}
    </Section>
  );
}
