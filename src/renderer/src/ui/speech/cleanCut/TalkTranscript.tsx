/** The talk as text, in which what goes is struck out. Paragraphs out of view are plain text: an hour has thousands of words. */

import { AudioLines, Pause } from 'lucide-react';
import { type CSSProperties, Fragment, type MouseEvent, useMemo, useRef } from 'react';
import type { HeardTalk, ProposedCut } from '#shared/speech/cleanCut.ts';
import { useT } from '#window/i18n/index.ts';
import { useNear } from '../../parts/lists/near.ts';
import css from './CleanCut.module.css';
import { CUT_KIND_LOOKS } from './kinds.ts';
import { flowOf, mainKind, type Paragraph, paragraphsOf, textOf } from './review.ts';

type ShownProps = {
  talk: HeardTalk;
  cuts: readonly ProposedCut[];
  byWord: ReadonlyMap<number, ProposedCut>;
};

/** Both are for the pointer. `CutList` does the same by keyboard. */
type TalkProps = ShownProps & { onWord: (word: number) => void; onCut: (cut: ProposedCut) => void };

export function TalkTranscript({ onWord, onCut, ...shown }: TalkProps) {
  const t = useT();
  const { talk, cuts } = shown;
  const paragraphs = useMemo(() => paragraphsOf(talk), [talk]);
  const press = ({ target }: MouseEvent) => {
    const entry = target instanceof Element && target.closest<HTMLElement>('[data-word], [data-silence]');
    if (!entry) return;
    const { word, silence } = entry.dataset;
    const cut = cuts.find(({ id }) => id === silence);
    if (cut) onCut(cut);
    else if (word) onWord(Number(word));
  };
  return (
    <section className={css.talk} aria-label={t('cleanTranscript')} onClick={press}>
      {paragraphs.map((paragraph) => (
        <TalkParagraph key={paragraph.words[0]} paragraph={paragraph} {...shown} />
      ))}
    </section>
  );
}

type ParagraphProps = ShownProps & { paragraph: Paragraph };

function TalkParagraph(props: ParagraphProps) {
  const { talk, paragraph } = props;
  const box = useRef<HTMLParagraphElement>(null);
  const near = useNear(box);
  return (
    <p ref={box} dir="auto">
      {near ? <Words {...props} /> : textOf(talk.words, paragraph.words)}
    </p>
  );
}

function Words({ paragraph, talk, cuts, byWord }: ParagraphProps) {
  const t = useT();
  return flowOf(paragraph, talk, cuts).map((entry) => {
    const isWord = typeof entry === 'number';
    const cut = isWord ? byWord.get(entry) : entry;
    const look = cut && { 'data-cut': cut.on ? 'on' : 'off', style: { '--tint': CUT_KIND_LOOKS[mainKind(cut)].tint } };
    return (
      <Fragment key={isWord ? entry : entry.id}>
        {isWord ? (
          <span data-word={entry} data-tip={t('cleanToggle')} {...look}>
            {talk.words[entry]!.text}
          </span>
        ) : (
          <Silence cut={entry} {...look} />
        )}{' '}
      </Fragment>
    );
  });
}

/** A cut that takes out no words. */
function Silence({ cut, ...look }: { cut: ProposedCut; style?: CSSProperties }) {
  const t = useT();
  const Icon = cut.kinds[0] === 'noise' ? AudioLines : Pause;
  return (
    <span className={css.badge} data-silence={cut.id} data-tip={t('cleanToggle')} {...look}>
      <Icon size={11} strokeWidth={2} />
      <span className="ltr">{(cut.end - cut.start).toFixed(1)}</span>
    </span>
  );
}
