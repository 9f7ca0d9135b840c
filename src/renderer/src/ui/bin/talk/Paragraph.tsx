/** A part of the talk. Its words are drawn only while it is in view: a long film has tens of thousands. */

import { memo, useEffect, useRef, useState } from 'react';
import type { SpeechLang } from '#shared/media.ts';
import { speechKey, type TranscriptItem } from '#shared/speech/transcript.ts';
import { useT } from '#window/i18n/index.ts';
import { fixWord, useStore } from '#window/state/store.ts';
import { NameBox } from '../../parts/NameBox.tsx';
import css from './Transcript.module.css';

type ParagraphProps = {
  items: readonly TranscriptItem[];
  /** Its first item, and the first one after it. */
  from: number;
  to: number;
  lang: SpeechLang;
  /** What was searched for. */
  marked: ReadonlySet<number>;
  /** The first and the last picked item, the one that is said now, and the one that is being corrected; −1 for none. */
  lo: number;
  hi: number;
  now: number;
  edited: number;
  /** Searching led here. */
  isSought: boolean;
  onEdited: (none: null) => void;
};

/** About how many items are on a line, and its height in pixels: for parts that were never in view. */
const ON_LINE = 6;
const LINE = 27;

export const Paragraph = memo(function Paragraph(props: ParagraphProps) {
  const { from, to, now, edited, isSought } = props;
  const box = useRef<HTMLParagraphElement>(null);
  /** The room that it takes while its words aren't drawn; null while it is in view. */
  const [room, setRoom] = useState<number | null>(() => Math.ceil((to - from) / ON_LINE) * LINE);
  useEffect(() => {
    const element = box.current!;
    const follow = (event: Event) => {
      const isAway = event instanceof ContentVisibilityAutoStateChangeEvent && event.skipped;
      setRoom(isAway ? element.offsetHeight : null);
    };
    element.addEventListener('contentvisibilityautostatechange', follow);
    return () => element.removeEventListener('contentvisibilityautostatechange', follow);
  }, []);
  const isDrawn = room === null || isSought || now >= 0 || edited >= 0;
  return (
    <p ref={box} style={{ minHeight: isDrawn ? undefined : room }}>
      {isDrawn && <Items {...props} />}
    </p>
  );
});

function Items({ items, from, to, lang, marked, lo, hi, now, edited, onEdited }: ParagraphProps) {
  const t = useT();
  const fixes = useStore(({ project }) => project.speechFixes);
  return items.slice(from, to).map((item, i) => {
    const { kind, start, end, text, file, index } = item;
    const place = from + i;
    if (place === edited)
      return (
        <span key={place} className={css.edited} style={{ width: `${Math.max(3, text.length + 1)}ch` }}>
          <NameBox
            label={t('txWordTip')}
            name={text}
            onDone={(typed) => {
              onEdited(null);
              if (typed === null || typed.trim() === text || file === undefined || index === undefined) return;
              fixWord(file, lang, index, typed);
            }}
          />
        </span>
      );
    const isFixed = file !== undefined && fixes?.[speechKey(file, lang)]?.[index ?? -1] !== undefined;
    return (
      <span
        key={place}
        className={css[kind]}
        data-item={place}
        data-picked={place >= lo && place <= hi}
        data-marked={marked.has(place)}
        data-fixed={isFixed}
        data-now={place === now}
        data-tip={t(kind === 'word' ? 'txWordTip' : 'txPauseTip')}
      >
        {kind === 'word' ? text : <bdi className={`${css.length} ltr`}>{(end - start).toFixed(1)}</bdi>}{' '}
      </span>
    );
  });
}
