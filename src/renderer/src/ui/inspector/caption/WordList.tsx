/** The words of a caption, one a line: when each begins, and which are the big ones. */

import { Star } from 'lucide-react';
import { memo, useMemo } from 'react';
import { type CaptionWord, captionSpan, captionTime } from '#shared/text/caption.ts';
import { captionPages, heroWords, pageAt, spokenWord } from '#shared/text/captionPages.ts';
import { captionTemplate } from '#shared/text/captionTemplates.ts';
import { shownWords } from '#shared/text/lines.ts';
import { withWordStart } from '#shared/text/moveWord.ts';
import { useT } from '#window/i18n/index.ts';
import { get, setPlayhead, toggleHeroWord, updateCaption, useStore } from '#window/state/store.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { Scrub } from '../../parts/controls/Scrub.tsx';
import { afterTyping } from '../../parts/input/afterTyping.tsx';
import { LongList } from '../../parts/lists/LongList.tsx';
import css from './Caption.module.css';

/** The playhead goes this far into a word, in seconds, so that it is the spoken one. */
const INSIDE = 0.001;
/** The height of a row in pixels. */
const ROW = 26;

export const WordList = afterTyping(function WordList({ clip }) {
  const { caption, offset } = clip;
  const end = captionSpan(clip)[1];
  const pages = useMemo(() => captionPages(caption?.words ?? [], caption?.maxWords ?? 1, end), [caption, end]);
  const spoken = useStore(({ playhead }) => {
    const t = captionTime(clip, playhead);
    const page = pages[pageAt(pages, t)];
    return page && caption ? spokenWord(caption.words, page, t) : -1;
  });
  const heroes = useMemo(() => {
    const auto = !!captionTemplate(caption?.template ?? '').hero;
    return new Set(pages.flatMap((page) => [...heroWords(caption?.words ?? [], page, auto)]));
  }, [caption, pages]);
  if (!caption) return null;
  const shown = new Set(shownWords(clip));
  return (
    <div className={css.words}>
      <LongList row={ROW}>
        {[...caption.words.entries()]
          .filter(([, word]) => shown.has(word))
          .map(([index, word]) => (
            <WordRow
              key={index}
              clipId={clip.id}
              index={index}
              word={word}
              offset={offset}
              isSpoken={index === spoken}
              isHero={heroes.has(index)}
            />
          ))}
      </LongList>
    </div>
  );
});

type WordRowProps = {
  clipId: string;
  index: number;
  word: CaptionWord;
  /** Caption time at which the clip begins. */
  offset: number;
  isSpoken: boolean;
  /** True also where the look has chosen it. */
  isHero: boolean;
};

const WordRow = memo(function WordRow({ clipId, index, word, offset, isSpoken, isHero }: WordRowProps) {
  const t = useT();
  const goThere = () => {
    const clip = get().project.clips[clipId];
    if (clip) setPlayhead(clip.start + word.start - clip.offset + INSIDE);
  };
  const setStart = (seconds: number) => {
    const clip = get().project.clips[clipId];
    if (!clip?.caption) return;
    const words = withWordStart(clip.caption.words, index, clip.offset + seconds, captionSpan(clip));
    updateCaption(clipId, { words }, false);
  };
  return (
    <li className={css.word} aria-current={isSpoken} data-chosen={isHero && !word.hero}>
      <IconButton
        small
        icon={Star}
        label={t('heroWord')}
        active={!!word.hero}
        onClick={() => toggleHeroWord(clipId, index)}
      />
      <button type="button" data-tip={t('wordStart')} onClick={goThere}>
        <bdi>{word.text}</bdi>
      </button>
      <Scrub
        label={`${word.text}: ${t('wordStart')}`}
        value={word.start - offset}
        min={0}
        step={0.01}
        digits={2}
        onChange={setStart}
      />
    </li>
  );
});
