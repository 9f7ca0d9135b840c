/**
 * The parts of the talk: chapters of paragraphs of words. Each part is drawn only while it is in view, as a long film has
 * tens of thousands of words.
 */

import { AudioLines } from 'lucide-react';
import { memo, type RefObject, useEffect, useRef, useState } from 'react';
import type { SpeechLang } from '#shared/media.ts';
import type { TranscriptItem } from '#shared/speech/transcript.ts';
import { fill, useT } from '#window/i18n/index.ts';
import { fixWord } from '#window/state/store.ts';
import { NameBox } from '../../parts/controls/NameBox.tsx';
import { watchNear } from '../../parts/lists/near.ts';
import type { ItemRange } from './paragraphs.ts';
import css from './Transcript.module.css';

/** Items of the talk; −1 for none. */
type Marks = {
  /** The first and the last picked one. */
  lo: number;
  hi: number;
  /** The one that is said now, the one that is being corrected, and the one that searching led to. */
  now: number;
  edited: number;
  sought: number;
};

type TalkProps = Marks & {
  items: readonly TranscriptItem[];
  lang: SpeechLang;
  /** What was searched for. */
  marked: ReadonlySet<number>;
  onEdited: (none: null) => void;
};

/**
 * The marks that lie in a part of the talk. Marks elsewhere don't change them, so that the part needn't be drawn again
 * for those.
 */
export function marksIn({ from, to }: ItemRange, { lo, hi, now, edited, sought }: Marks): Marks {
  const inside = (item: number) => (item >= from && item < to ? item : -1);
  const isPicked = lo < to && hi >= from;
  return {
    lo: isPicked ? Math.max(lo, from) : -1,
    hi: isPicked ? Math.min(hi, to - 1) : -1,
    now: inside(now),
    edited: inside(edited),
    sought: inside(sought),
  };
}

/** About how many items are on a line, and its height in pixels: for parts that were never in view. */
const ON_LINE = 6;
const LINE = 27;

/** The height that is kept free for a part while it isn't drawn; undefined when it has to be drawn. */
function useRoom(box: RefObject<HTMLElement | null>, { from, to }: ItemRange, marks: Marks): number | undefined {
  /** Null while it is in view. */
  const [room, setRoom] = useState<number | null>(() => Math.ceil((to - from) / ON_LINE) * LINE);
  useEffect(() => {
    const element = box.current!;
    return watchNear(element, element.closest(`.${css.text}`), ({ isIntersecting, boundingClientRect }) =>
      setRoom(isIntersecting ? null : boundingClientRect.height),
    );
  }, [box]);
  const isNeeded = Math.max(marks.now, marks.edited, marks.sought) >= 0;
  return isNeeded ? undefined : (room ?? undefined);
}

type ChapterProps = TalkProps & { paragraphs: readonly ItemRange[] };

export const Chapter = memo(function Chapter({ paragraphs, ...talk }: ChapterProps) {
  const box = useRef<HTMLElement>(null);
  const room = useRoom(box, { from: paragraphs[0]!.from, to: paragraphs.at(-1)!.to }, talk);
  return (
    <section ref={box} style={{ minHeight: room }}>
      {room === undefined &&
        paragraphs.map((paragraph) => (
          <Paragraph key={paragraph.from} {...talk} {...paragraph} {...marksIn(paragraph, talk)} />
        ))}
    </section>
  );
});

type ParagraphProps = TalkProps & ItemRange;

const Paragraph = memo(function Paragraph(props: ParagraphProps) {
  const box = useRef<HTMLParagraphElement>(null);
  const room = useRoom(box, props, props);
  return (
    <p ref={box} style={{ minHeight: room }}>
      {room === undefined && <Items {...props} />}
    </p>
  );
});

const TIPS = { word: 'txWordTip', pause: 'txPauseTip', unheard: 'txUnheardTip' } as const;

function Items({ items, from, to, lang, marked, lo, hi, now, edited, onEdited }: ParagraphProps) {
  const t = useT();
  return items.slice(from, to).map((item, i) => {
    const { kind, start, end, text, file, index, fixed } = item;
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
    return (
      <span
        key={place}
        className={css[kind]}
        data-item={place}
        data-picked={place >= lo && place <= hi}
        data-marked={marked.has(place)}
        data-fixed={fixed !== undefined}
        data-now={place === now}
        data-tip={fill(t(TIPS[kind]), text)}
      >
        {kind === 'unheard' && <AudioLines size={12} strokeWidth={1.75} />}
        {kind === 'unheard' ? <bdi>{text}</bdi> : text}
        {kind !== 'word' && <bdi className={`${css.length} ltr`}>{(end - start).toFixed(1)}</bdi>}{' '}
      </span>
    );
  });
}
