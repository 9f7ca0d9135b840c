/** What was just added, or picked elsewhere than on the timeline, is brought into its view. */

import { useEffect, useRef } from 'react';
import type { Clip } from '#shared/project.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { get, useStore } from '#window/state/store.ts';
import { timelineArea } from './timelineArea.ts';
import { scrollLanes, trackElement, useTimelineView } from './view.ts';

/** So much of a clip is seen at least, and stands so far into the view, in pixels. */
const SEEN = 80;

function scrollToClip(clip: Clip): void {
  trackElement(clip.trackId)?.scrollIntoView({ block: 'nearest' });
  const { pps, playing } = get();
  // The view goes along with what is played.
  if (playing) return;
  const { scrollLeft, width } = useTimelineView.getState();
  const left = clip.start * pps;
  const right = clipEnd(clip) * pps;
  const seen = Math.min(right, scrollLeft + width) - Math.max(left, scrollLeft);
  if (seen < Math.min(right - left, SEEN)) scrollLanes(Math.max(0, left - SEEN));
}

export function useScrollToPicked(): void {
  const selection = useStore((state) => state.selection);
  const known = useRef(get().project.clips);
  useEffect(() => {
    const { project, gesture } = get();
    const before = known.current;
    known.current = project.clips;
    const picked = selection.flatMap((id) => project.clips[id] ?? []);
    const added = picked.filter(({ id }) => !(id in before));
    const isPressed = gesture || timelineArea.current?.matches(':active');
    if (isPressed || !(added.length || picked.length === 1)) return;
    scrollToClip((added.length ? added : picked).reduce((first, clip) => (clip.start < first.start ? clip : first)));
  }, [selection]);
}
