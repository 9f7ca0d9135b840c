/** Scrolls the timeline to a clip that was just added, or picked elsewhere than on the timeline. */

import { useEffect, useRef } from 'react';
import type { Clip } from '#shared/project.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { get, useStore } from '#window/state/store.ts';
import { timelineArea } from './timelineArea.ts';
import { scrollLanes, trackElement, useTimelineView } from './view.ts';

/** At least so much of the clip has to be in view, and it stands so far from the view's edge, in pixels. */
const SEEN = 80;

function scrollToClip(clip: Clip): void {
  trackElement(clip.trackId)?.scrollIntoView({ block: 'nearest' });
  const { pps, playing } = get();
  // During playback, the view follows the playhead.
  if (playing) return;
  const { scrollLeft, width } = useTimelineView.getState();
  const left = clip.start * pps;
  const right = clipEnd(clip) * pps;
  const visible = Math.min(right, scrollLeft + width) - Math.max(left, scrollLeft);
  if (visible < Math.min(right - left, SEEN)) scrollLanes(Math.max(0, left - SEEN));
}

export function useScrollToPicked(): void {
  const selection = useStore((state) => state.selection);
  const clipsBefore = useRef(get().project.clips);
  useEffect(() => {
    const { project, gesture } = get();
    const before = clipsBefore.current;
    clipsBefore.current = project.clips;
    const picked = selection.flatMap((id) => project.clips[id] ?? []);
    const added = picked.filter(({ id }) => !(id in before));
    const isPressed = gesture || timelineArea.current?.matches(':active');
    if (isPressed || !(added.length || picked.length === 1)) return;
    scrollToClip((added.length ? added : picked).reduce((first, clip) => (clip.start < first.start ? clip : first)));
  }, [selection]);
}
