/** The pictures and waves of all clips of a lane, on one canvas: however many there are, it costs what the lane is wide. */

import { useLayoutEffect, useRef } from 'react';
import type { Asset, Clip } from '#shared/project.ts';
import { cleared, usePixelRatio } from '../parts/canvas.ts';
import { useFilesRead } from './files.ts';
import { paintClip } from './paintClip.ts';
import css from './Timeline.module.css';
import { clipBox } from './view.ts';

type LaneCanvasProps = {
  /** Front-most last. */
  clips: readonly Clip[];
  assets: Record<string, Asset>;
  /** The drawn stretch of the lane, in pixels from time 0. */
  from: number;
  width: number;
  height: number;
  pps: number;
};

export function LaneCanvas({ clips, assets, from, width, height, pps }: LaneCanvasProps) {
  const box = useRef<HTMLCanvasElement>(null);
  usePixelRatio();
  useFilesRead();

  useLayoutEffect(() => {
    const canvas = box.current && cleared(box.current, width, height);
    if (!canvas) return;
    for (const clip of clips) {
      const { left, width: length } = clipBox(clip, pps);
      const drawn = { from: Math.max(0, from - left), to: Math.min(length, from + width - left) };
      paintClip(canvas, clip, assets[clip.assetId ?? ''], { left: left - from, width: length, height, pps, ...drawn });
    }
  });
  return <canvas ref={box} className={css.faces} style={{ left: from, width, height }} />;
}
