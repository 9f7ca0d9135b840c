/** How loud a talk is, with its silences shaded. */

import { useLayoutEffect, useRef } from 'react';
import { type LoudnessLevels, totalLength } from '#shared/speech/silence.ts';
import { type Span, spanAfter } from '#shared/timeline/tracks.ts';
import { prepareCanvas, token, usePixelRatio } from '../parts/pictures/canvas.ts';
import css from './AutoCutDialog.module.css';

/** dB at the middle line; 0 dB is at the edges. */
const QUIETEST = -60;
/** Pixels that stay free at the edges. */
const MARGIN = 2;

type LevelGraphProps = {
  levels: LoudnessLevels;
  /** The stretches of the file that are shown, one after the other. */
  parts: readonly Span[];
  silences: readonly Span[];
  threshold: number;
};

export function LevelGraph({ levels, parts, silences, threshold }: LevelGraphProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const ratio = usePixelRatio();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is drawn for the screen's pixels
  useLayoutEffect(() => {
    const element = canvas.current!;
    const { clientWidth: width, clientHeight: height } = element;
    const ctx = prepareCanvas(element, width, height);
    if (!ctx) return;
    const { data, perSecond } = levels;
    const perPixel = totalLength(parts) / width;
    const middle = height / 2;
    const heightOf = (level: number) => Math.max(0, 1 - level / QUIETEST) * (middle - MARGIN);

    ctx.fillStyle = token('--danger');
    ctx.globalAlpha = 0.28;
    /** Where the file's second 0 would be, in pixels, for what is shown of each part. */
    const zeros = parts.map(({ start }, i) => (totalLength(parts.slice(0, i)) - start) / perPixel);
    for (const { start, end } of silences) {
      const zero = zeros[spanAfter(parts, start)] ?? 0;
      ctx.fillRect(zero + start / perPixel, 0, Math.max(1, (end - start) / perPixel), height);
    }
    ctx.globalAlpha = 1;

    let part = 0;
    for (let x = 0; x < width; x++) {
      while (part < parts.length - 1 && x >= zeros[part]! + parts[part]!.end / perPixel) part++;
      const second = (x - zeros[part]!) * perPixel;
      const first = Math.floor(second * perSecond);
      const next = Math.max(first + 1, Math.floor((second + perPixel) * perSecond));
      let loudest = -100;
      for (let i = first; i < Math.min(next, data.length); i++) loudest = Math.max(loudest, data[i]!);
      const half = heightOf(loudest);
      ctx.fillStyle = token(loudest < threshold ? '--line-strong' : '--number');
      ctx.fillRect(x, middle - half, 1, Math.max(1, 2 * half));
    }

    ctx.strokeStyle = token('--key');
    ctx.setLineDash([4, 3]);
    ctx.beginPath();
    for (const y of [middle - heightOf(threshold), middle + heightOf(threshold)]) {
      ctx.moveTo(0, y);
      ctx.lineTo(width, y);
    }
    ctx.stroke();
  }, [levels, parts, silences, threshold, ratio]);
  return <canvas ref={canvas} className={css.graph} />;
}
