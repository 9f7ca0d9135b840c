/** What moves along the timeline as it plays. It is moved by style: nothing is drawn again for it. */

import { type RefObject, useEffect, useRef } from 'react';
import { type EditorState, get, useStore } from '#window/state/store.ts';
import { sheetPercent } from './Sheet.tsx';
import css from './Timeline.module.css';
import { scrollLanes, useTimelineView } from './view.ts';

/** Returns a ref; `place` is called with its element whenever the playhead or the zoom changes. */
function usePlayheadPlace(
  place: (element: HTMLDivElement, state: EditorState) => void,
): RefObject<HTMLDivElement | null> {
  const moved = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const update = (state: EditorState) => moved.current && place(moved.current, state);
    update(get());
    return useStore.subscribe((state, before) => {
      if (state.playhead !== before.playhead || state.pps !== before.pps) update(state);
    });
  }, [place]);
  return moved;
}

/**
 * During playback the view scrolls on by a page when the playhead is this close to its end. The playhead then stands
 * this far into the next page.
 */
const BEFORE_END = 40;
const INTO_PAGE = 80;

/** Scrolls until the playhead is in view. When it goes back by key, what lies before it is in view too. */
function scrollToPlayhead({ playhead, pps, playing }: EditorState): void {
  const { scrollLeft, width } = useTimelineView.getState();
  const x = playhead * pps;
  const isBefore = x < scrollLeft;
  if (!isBefore && x <= scrollLeft + width - (playing ? BEFORE_END : 0)) return;
  scrollLanes(Math.max(0, isBefore && !playing ? x - width + INTO_PAGE : x - INTO_PAGE));
}

function placeLine({ style }: HTMLDivElement, { playhead, pps }: EditorState): void {
  style.transform = `translateX(${playhead * pps}px)`;
}

export function Playhead() {
  useEffect(() => {
    // A sequence opens where its playhead was left.
    scrollToPlayhead(get());
    return useStore.subscribe((state, before) => {
      if (state.playhead !== before.playhead) scrollToPlayhead(state);
    });
  }, []);
  return (
    <div ref={usePlayheadPlace(placeLine)} className={css.playhead}>
      <i />
    </div>
  );
}

function placeBand({ style }: HTMLDivElement, { playhead, recStart, pps }: EditorState): void {
  style.width = `${(playhead - recStart) * pps}px`;
}

/** What is being recorded, up to the playhead. */
function RunningBand() {
  const start = useStore((state) => state.recStart);
  return <div ref={usePlayheadPlace(placeBand)} className={css.recording} style={{ left: sheetPercent(start) }} />;
}

export function RecordingBand() {
  return useStore((state) => state.recPhase === 'live') && <RunningBand />;
}
