/** The text of the talk: finding words, picking them with the pointer, and following the playhead. */

import { ChevronDown, ChevronUp, X } from 'lucide-react';
import { type PointerEvent as ReactPointerEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import type { SpeechLang } from '#shared/media.ts';
import { findMatches, itemAt, type TranscriptItem } from '#shared/speech/transcript.ts';
import { readsFromRight } from '#shared/text/letters.ts';
import { useT } from '#window/i18n/index.ts';
import { clearTextPick, get, goToText, pickText, useStore, useTranscript } from '#window/state/store.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { usePress } from '../../parts/input/gestures.ts';
import { Chapter, marksIn } from './Chapter.tsx';
import { chaptersOf } from './paragraphs.ts';
import css from './Transcript.module.css';

/** Pixels that stay free beside what is scrolled into view. */
const MARGIN = 8;

/** Scrolls a box, and nothing around it, until an element in it is in view or in the middle. */
export function reveal(box: Element | null, element: Element | null | undefined, center = false): void {
  // An item number of -1, or one that has no element, ends up here as null or undefined, so
  // callers needn't check before they scroll.
  if (!box || !element) return;
  // Both rectangles are measured from the window's edge, so their differences are distances to
  // scroll by, whatever the box's scroll position is now.
  const room = box.getBoundingClientRect();
  const { top, bottom } = element.getBoundingClientRect();
  // Half the difference of the two sums is the distance between the middles. With an element from
  // 300 to 320 in a box from 100 to 300, that is (620 - 400) / 2 = 110, which brings 310 to the
  // box's middle at 200.
  if (center) box.scrollTop += (top + bottom - room.top - room.bottom) / 2;
  else if (top < room.top) box.scrollTop += top - room.top - MARGIN;
  else if (bottom > room.bottom) box.scrollTop += bottom - room.bottom + MARGIN;
}

/** The item that an event happened on. */
function itemOf({ target }: { target: EventTarget | null }): number | null {
  // The pointer may be on something nested in a word, so the search goes upwards to the element
  // that carries the number.
  const element = target instanceof Element ? target.closest<HTMLElement>('[data-item]') : null;
  // The first item has the number 0, so callers have to compare with null and not test for a falsy
  // value.
  return element ? Number(element.dataset.item) : null;
}

type TalkTextProps = { items: readonly TranscriptItem[]; lang: SpeechLang };

/**
 * Items are known by their index in `items` throughout: the search, the pick, the playhead and the
 * correction all end in such numbers. The pick itself is in the shared transcript store, where the
 * panel's footer reads it too.
 */
export function TalkText({ items, lang }: TalkTextProps) {
  const t = useT();
  const box = useRef<HTMLDivElement>(null);
  const press = usePress();
  const sel = useTranscript((state) => state.sel);
  // The selector returns an index and not the time, so its value changes when the playhead reaches
  // another item and not with each small step.
  const now = useStore(({ playhead }) => itemAt(items, playhead));
  const [query, setQuery] = useState('');
  // This may point past the end once the matches become fewer; `hit` is the number to use.
  const [chosenHit, setHit] = useState(0);
  /** The item that the search went to last. */
  const [sought, setSought] = useState({ item: -1 });
  /** The word that is being corrected. */
  const [edited, setEdited] = useState<{ of: readonly TranscriptItem[]; item: number } | null>(null);

  // A match is a pair of the first and last item, both included.
  const matches = useMemo(() => findMatches(items, query), [items, query]);
  // With 3 matches left, a chosen 4 becomes 2. Without matches it is -1, for which `matches[hit]`
  // is undefined.
  const hit = Math.min(chosenHit, matches.length - 1);
  // Spreads the pairs out into single items, so [4, 6] gives 4, 5 and 6. The set also takes in an
  // item twice without harm, and stays the same object until the matches change.
  const marked = useMemo(() => {
    const found = matches.flatMap(([first, last]) => Array.from({ length: last - first + 1 }, (_, i) => first + i));
    return new Set(found);
  }, [matches]);
  const chapters = useMemo(() => chaptersOf(items), [items]);
  // Pauses are left out, so that their text has no say in the direction.
  const dir = useMemo(() => (readsFromRight(items.filter(({ kind }) => kind === 'word')) ? 'rtl' : 'ltr'), [items]);

  // In a low panel, the text has to be in view, and not the settings above it.
  useLayoutEffect(() => {
    // The fragment adds no element of its own, so the parent is the panel that `TranscriptPanel`
    // draws. The browser limits a scroll position that is too large, so the full height means the
    // very bottom.
    const panel = box.current!.parentElement!;
    panel.scrollTop = panel.scrollHeight;
  }, []);
  const elementOf = (item: number) => box.current?.querySelector(`[data-item="${item}"]`);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another word that is said moves the text
  useLayoutEffect(() => {
    // `playing` is read at this moment and not subscribed to. While the film stands still, a
    // change of the playhead leaves the text where the user scrolled it.
    if (get().playing) reveal(box.current, elementOf(now));
  }, [now]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: going to the same place again scrolls there again
  useLayoutEffect(() => reveal(box.current, elementOf(sought.item), true), [sought]);

  // Goes around at both ends: of 5 matches, -1 leads to (-1 + 5) % 5 = 4, and 5 leads to 0.
  // Without matches the remainder is NaN, which finds no match, and nothing happens.
  const goTo = (n: number) => {
    const next = (n + matches.length) % matches.length;
    const match = matches[next];
    if (!match) return;
    setHit(next);
    pickText(...match);
    goToText(items[match[0]]!.start);
    // The effect above compares by identity, so it takes a new object to scroll to the same item
    // once more.
    setSought({ item: match[0] });
  };
  // After typing, the first match isn't picked yet, so the first Enter goes to it and the second
  // Enter to the one after. If the user picks something else in between, Enter returns to the
  // current match first.
  const isShown = sel !== null && sel.a === matches[hit]?.[0];
  const goToNext = () => goTo(isShown ? hit + 1 : hit);

  // A press starts a pick, and moving on with the pointer down widens it. `sel.a` is the end that
  // stays, and `sel.b` the one that follows the pointer.
  const pick = (event: ReactPointerEvent) => {
    if (event.button !== 0) return;
    const item = itemOf(event);
    if (item === null) {
      clearTextPick();
      return;
    }
    // With Shift, the pick grows from its fixed end. With a pick from 5 to 9, a press on 3 gives 5
    // and 3, so `a` can be greater than `b`.
    const from = event.shiftKey && sel ? sel.a : item;
    pickText(from, item);
    // Widening a pick with Shift leaves the playhead where it is.
    if (from === item) goToText(items[item]!.start);
    press(event, {
      gesture: false,
      onMove: (move) => {
        // Between two words there is no item, and the pick stays as it was.
        const over = itemOf(move);
        // The store is asked anew, since `sel` in this closure is still the pick from before the
        // press. Moves within the same item change nothing.
        if (over !== null && over !== useTranscript.getState().sel?.b) pickText(from, over);
      },
      putBack: clearTextPick,
    });
  };

  // Puts the ends in order for drawing; -1 stands for no pick, as no item has that number.
  const lo = sel ? Math.min(sel.a, sel.b) : -1;
  const hi = sel ? Math.max(sel.a, sel.b) : -1;
  // An index means something in just the list it came from. Once `items` is replaced, the number
  // could be another word, so the correction ends.
  const editedItem = edited?.of === items ? edited.item : -1;
  return (
    <>
      <search className={css.search}>
        <input
          type="text"
          dir={query ? 'auto' : undefined}
          aria-label={t('txSearch')}
          placeholder={t('txSearch')}
          value={query}
          onChange={(event) => {
            setQuery(event.currentTarget.value);
            // Another query has other matches, so the search starts again at the first.
            setHit(0);
          }}
          onKeyDown={(event) => {
            // While an input method is composing, Enter accepts its suggestion and mustn't move
            // the search.
            if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
            if (event.shiftKey) goTo(hit - 1);
            else goToNext();
          }}
        />
        {query && (
          <>
            <span className="ltr">{matches.length ? `${hit + 1}/${matches.length}` : '0'}</span>
            <IconButton
              small
              icon={ChevronUp}
              label={t('txPrev')}
              data-repeats
              disabled={!matches.length}
              onClick={() => goTo(hit - 1)}
            />
            <IconButton
              small
              icon={ChevronDown}
              label={t('txNext')}
              data-repeats
              disabled={!matches.length}
              onClick={goToNext}
            />
            <IconButton small icon={X} label={t('clearSearch')} onClick={() => setQuery('')} />
          </>
        )}
      </search>
      <div
        ref={box}
        className={css.text}
        dir={dir}
        onPointerDown={pick}
        onDoubleClick={(event) => {
          const item = itemOf(event);
          // Pauses can be picked, but there is no word in them to correct.
          if (item !== null && items[item]?.kind === 'word') setEdited({ of: items, item });
        }}
      >
        {chapters.map((paragraphs) => {
          // Paragraphs follow one another without gaps, so the outer ends are the chapter's range:
          // 0 to 30 and 30 to 62 make 0 to 62, the last number not included.
          const [{ from }, { to }] = [paragraphs[0]!, paragraphs.at(-1)!];
          return (
            <Chapter
              key={from}
              paragraphs={paragraphs}
              items={items}
              lang={lang}
              marked={marked}
              {...marksIn({ from, to }, { lo, hi, now, edited: editedItem, sought: sought.item })}
              onEdited={setEdited}
            />
          );
        })}
      </div>
    </>
  );
}
