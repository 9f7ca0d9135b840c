/** Listening to a talk as it will sound once it is cut: from the file itself, at its own speed. */

import { useEffect, useRef, useState } from 'react';
import { assetUrl } from '#shared/mediaUrl.ts';
import type { Asset } from '#shared/project.ts';
import type { ProposedCut } from '#shared/speech/cleanCut.ts';
import { mergeSpans } from '#shared/timeline/cutting.ts';
import { type Span, spanAfter } from '#shared/timeline/tracks.ts';
import { footageSecond, playerTime } from '#window/engine/playerTime.ts';
import { set } from '#window/state/store.ts';

/** In seconds: a gap is skipped from so early before its start on, and not any more so shortly before its end. */
const EARLY = 0.01;
const ALMOST_OVER = 0.02;

/** Plays a stretch of a file without its `gaps`, which are in order; returns what stops it. */
function listen(asset: Asset, { start, end }: Span, gaps: () => readonly Span[], onEnd: () => void): () => void {
  const element = new Audio();
  element.src = assetUrl(asset);
  let frame = 0;
  let isOver = false;
  const stop = () => {
    isOver = true;
    cancelAnimationFrame(frame);
    element.pause();
  };
  const finish = () => {
    if (isOver) return;
    stop();
    onEnd();
  };
  const follow = () => {
    const t = footageSecond(asset, element.currentTime);
    if (t >= end || element.ended) {
      finish();
      return;
    }
    const ahead = gaps();
    const gap = ahead[spanAfter(ahead, t + ALMOST_OVER)];
    if (gap && t >= gap.start - EARLY) element.currentTime = playerTime(asset, gap.end);
    frame = requestAnimationFrame(follow);
  };
  element.currentTime = playerTime(asset, start);
  element.play().then(() => isOver || follow(), finish);
  return stop;
}

/** Seconds that are heard on both sides of a cut. */
const BESIDE = 1.5;

type Listening = {
  /** The id of the cut that is heard, "all" for the whole talk. */
  heard: string | null;
  /** Plays the talk around a cut, or all that is left of the talk. What plays already is stopped. */
  hear: (cut: ProposedCut | 'all') => void;
};

/** `parts` are the stretches of the file that the film plays, `live` the cuts that are on. */
export function useListening(asset: Asset, parts: readonly Span[], live: readonly ProposedCut[]): Listening {
  const [heard, setHeard] = useState<string | null>(null);
  const end = useRef<(() => void) | null>(null);
  const talk = { start: parts[0]?.start ?? 0, end: parts.at(-1)?.end ?? 0 };
  /** What the film leaves out with these cuts. */
  const without = (cuts: readonly Span[]) => {
    const gone = parts.slice(1).map(({ start }, i) => ({ start: parts[i]!.end, end: start }));
    return mergeSpans([...gone, ...cuts]);
  };
  const latest = useRef<readonly Span[]>([]);
  useEffect(() => {
    latest.current = without(live);
  });
  const stop = () => {
    end.current?.();
    end.current = null;
    setHeard(null);
  };
  useEffect(() => () => end.current?.(), []);

  const hear = (cut: ProposedCut | 'all') => {
    const id = cut === 'all' ? cut : cut.id;
    stop();
    if (heard === id) return;
    set({ playing: false });
    setHeard(id);
    if (cut === 'all') {
      end.current = listen(asset, talk, () => latest.current, stop);
      return;
    }
    const stretch = { start: Math.max(talk.start, cut.start - BESIDE), end: Math.min(talk.end, cut.end + BESIDE) };
    const gaps = without(cut.on ? [cut] : []);
    end.current = listen(asset, stretch, () => gaps, stop);
  };
  return { heard, hear };
}
