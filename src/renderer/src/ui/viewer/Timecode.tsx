/** Where the playhead stands, and how long the sequence is. */

import { useLayoutEffect, useRef } from 'react';
import { timecode } from '#shared/timecode.ts';
import { seqDuration } from '#shared/timeline/sequences.ts';
import { get, useStore } from '#window/state/store.ts';
import css from './Transport.module.css';

export function Timecode() {
  const fps = useStore((state) => state.project.fps);
  const length = useStore((state) => seqDuration(state.project.clips));
  const now = useRef<HTMLElement>(null);
  // Written straight into the page: during playback it changes with every frame.
  useLayoutEffect(() => {
    const show = (playhead: number) => {
      if (now.current) now.current.textContent = timecode(playhead, fps);
    };
    show(get().playhead);
    return useStore.subscribe(({ playhead }, before) => {
      if (playhead !== before.playhead) show(playhead);
    });
  }, [fps]);
  return (
    <div className={`${css.timecode} ltr`}>
      <b ref={now} />
      <span>/ {timecode(length, fps)}</span>
    </div>
  );
}
