/** The pictures and waves of all clips of a lane, on one canvas: however many there are, it costs what the lane is wide. */

import { useLayoutEffect, useRef } from 'react';
import type { Asset, Clip } from '#shared/project.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { prepareCanvas, usePixelRatio } from '../../parts/pictures/canvas.ts';
import { useFilesRead } from '../files.ts';
import css from '../Timeline.module.css';
import { clipExtent } from '../view.ts';
import { EDGE_ROOM, paintClipBlock } from './paintClipBlock.ts';
import { showsVolume } from './soundShape.ts';

export type LaneCanvasProps = {
  clips: readonly Clip[];
  assets: Record<string, Asset>;
  selected: ReadonlySet<string>;
  locked: boolean;
  /** The drawn stretch of the lane, in pixels from time 0. */
  from: number;
  width: number;
  height: number;
  pps: number;
};

/** What a clip without room for anything else still shows by its colour or marks. */
const SEEN_ON_NARROW = ['nest', 'disabled', 'keys', 'beats'] as const;

/** Clips that are painted as one, from the first one's start to `end`. */
type Run = { first: Clip; end: number };

/** Clips too narrow for an edge run into one another. What looks alike is painted as one: thousands may be in view. */
function runsOf(clips: readonly Clip[], pps: number, isAlike: (a: Clip, b: Clip) => boolean): Run[] {
  const runs: Run[] = [];
  for (const clip of clips) {
    const run = runs.at(-1);
    const end = clipEnd(clip);
    const goesOn = run && (end - run.first.start) * pps < EDGE_ROOM && (clip.start - run.end) * pps < 1;
    if (goesOn && isAlike(run.first, clip)) run.end = end;
    else runs.push({ first: clip, end });
  }
  return runs;
}

export function LaneCanvas({ clips, assets, selected, locked, from, width, height, pps }: LaneCanvasProps) {
  const box = useRef<HTMLCanvasElement>(null);
  usePixelRatio();
  useFilesRead();

  useLayoutEffect(() => {
    const canvas = box.current && prepareCanvas(box.current, width, height);
    if (!canvas) return;
    const isMissing = ({ assetId = '' }: Clip) => !!assets[assetId]?.missing;
    const isAlike = (a: Clip, b: Clip) =>
      a.kind === b.kind &&
      selected.has(a.id) === selected.has(b.id) &&
      isMissing(a) === isMissing(b) &&
      SEEN_ON_NARROW.every((field) => !a[field] === !b[field]);
    const paint = ({ first: clip, end }: Run) => {
      const asset = assets[clip.assetId ?? ''];
      const { left, width: length } = clipExtent({ start: clip.start, duration: end - clip.start }, pps);
      paintClipBlock(canvas, clip, asset, {
        left: left - from,
        width: length,
        height,
        from: Math.max(0, from - left),
        to: Math.min(length, from + width - left),
        pps,
        selected: selected.has(clip.id),
        showsVolume: !locked && showsVolume(clip, asset, length),
      });
    };
    const runs = runsOf(clips, pps, isAlike);
    for (const run of runs) if (!selected.has(run.first.id)) paint(run);
    for (const run of runs) if (selected.has(run.first.id)) paint(run);
  });
  return <canvas ref={box} className={css.faces} style={{ left: from, width, height }} />;
}
