/** Whose key rows are shown, and under which track. */

import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { useShallow } from 'zustand/react/shallow';
import { type EditorState, pickedClip, useStore } from '#window/state/store.ts';
import { timelineArea } from '../timelineArea.ts';
import { trackElement } from '../view.ts';

/** The longest time between the two clicks of a double click, in milliseconds. */
const DOUBLE_CLICK = 300;

type Keyed = { id: string; trackId: string };

function keyedClip(state: EditorState): Keyed | null {
  const clip = state.keyRows ? pickedClip(state) : undefined;
  return clip ? { id: clip.id, trackId: clip.trackId } : null;
}

/**
 * The clip whose key rows are shown: the one that is picked. When the rows go to another track, all below them moves, so
 * they wait for the end of a press, and for a second click.
 */
export function useKeyRowsClip(): Keyed | null {
  const picked = useStore(useShallow(keyedClip));
  const pressed = useStore(({ gesture }) => gesture !== null);
  const rowsOpen = useStore(({ keyRows }) => keyRows);
  const graph = useStore(({ keyGraph }) => keyGraph);
  const graphed = useStore(({ graphProp }) => graphProp);
  const [shown, setShown] = useState(picked);
  const changesTrack = !!shown && !!picked && shown.trackId !== picked.trackId;
  if (shown !== picked && !pressed && !changesTrack) setShown(picked);

  useEffect(() => {
    if (!changesTrack || pressed) return;
    const showPicked = () => {
      const top = () => trackElement(picked.trackId)?.getBoundingClientRect().top ?? 0;
      const before = top();
      flushSync(() => setShown(picked));
      timelineArea.current?.scrollBy(0, top() - before);
    };
    const timer = setTimeout(showPicked, DOUBLE_CLICK);
    return () => clearTimeout(timer);
  }, [changesTrack, pressed, picked]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: only when they are asked for
  useEffect(() => {
    if (!rowsOpen || !shown) return;
    timelineArea.current?.querySelector('[data-key-rows]')?.scrollIntoView({ block: 'nearest' });
    trackElement(shown.trackId)?.scrollIntoView({ block: 'nearest' });
  }, [rowsOpen]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only when it is asked for
  useEffect(() => {
    // It lies below all rows.
    if (graph)
      timelineArea.current?.querySelector('[data-key-rows] + [data-still]')?.scrollIntoView({ block: 'nearest' });
  }, [graph, graphed]);
  return shown;
}
