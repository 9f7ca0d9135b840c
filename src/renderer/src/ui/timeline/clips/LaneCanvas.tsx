/** The pictures and waves of all clips of a lane, on one canvas: however many there are, it costs what the lane is wide. */

import { useLayoutEffect, useRef } from 'react';
import type { Asset, Clip } from '#shared/project.ts';
import { cleared, usePixelRatio } from '../../parts/canvas.ts';
import { useFilesRead } from '../files.ts';
import css from '../Timeline.module.css';
import { clipBox } from '../view.ts';
import { paintClip } from './paintClip.ts';
import { isHeard } from './soundShape.ts';

type LaneCanvasProps = {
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

export function LaneCanvas({ clips, assets, selected, locked, from, width, height, pps }: LaneCanvasProps) {
  const box = useRef<HTMLCanvasElement>(null);
  usePixelRatio();
  useFilesRead();

  useLayoutEffect(() => {
    const canvas = box.current && cleared(box.current, width, height);
    if (!canvas) return;
    const paint = (clip: Clip) => {
      const asset = assets[clip.assetId ?? ''];
      const { left, width: length } = clipBox(clip, pps);
      paintClip(canvas, clip, asset, {
        left: left - from,
        width: length,
        height,
        from: Math.max(0, from - left),
        to: Math.min(length, from + width - left),
        pps,
        selected: selected.has(clip.id),
        heard: !locked && isHeard(clip, asset, length),
      });
    };
    for (const clip of clips) if (!selected.has(clip.id)) paint(clip);
    for (const clip of clips) if (selected.has(clip.id)) paint(clip);
  });
  return <canvas ref={box} className={css.faces} style={{ left: from, width, height }} />;
}
