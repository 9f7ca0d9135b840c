/** How loud the film's sound is as it plays, and whether it went past full scale. */

import { useEffect, useRef, useState } from 'react';
import type { Size } from '#shared/geometry.ts';
import { viewerSound } from '#window/engine/preview/SoundBus.ts';
import { useT } from '#window/i18n/index.ts';
import { tip } from '../../parts/panels/Tooltip.tsx';
import { prepareCanvas, token } from '../../parts/pictures/canvas.ts';
import css from './LevelMeter.module.css';
import { everyFrame, FLOOR, levelColours, moveNeedle, NEEDLE_AT_REST, type Needle, scaleShare } from './levels.ts';

/** In dB. */
const MARKS = [0, -6, -12, -24, -48];

/** What is left of a shown level from one frame to the next. */
const FALL = 0.9;
/** Below it nothing is to be seen. */
const SILENT = 0.001;

export function LevelMeter() {
  const t = useT();
  const canvas = useRef<HTMLCanvasElement>(null);
  const [over, setOver] = useState([false, false]);

  useEffect(() => {
    const element = canvas.current;
    if (!element) return;
    let size = { width: 0, height: 0 };
    let needles = [NEEDLE_AT_REST, NEEDLE_AT_REST];
    let isDrawn = false;
    const observer = new ResizeObserver(([entry]) => {
      if (entry) size = entry.contentRect;
      isDrawn = false;
    });
    observer.observe(element);
    const stop = everyFrame((now) => {
      const levels = viewerSound.levels();
      needles = needles.map((needle, side) => moveNeedle(needle, levels[side]!, FALL, now));
      if (levels.some((level) => level >= 1)) setOver((lit) => lit.map((on, side) => on || levels[side]! >= 1));
      const isSilent = needles.every(({ shown, held }) => shown <= SILENT && held <= SILENT);
      if (isSilent && isDrawn) return;
      draw(element, size, needles);
      isDrawn = isSilent;
    });
    return () => {
      stop();
      observer.disconnect();
    };
  }, []);

  return (
    <div className={css.meter} data-tip={t('meterHint')}>
      <button type="button" className={css.over} {...tip(t('meterOver'))} onClick={() => setOver([false, false])}>
        <i data-lit={over[0]} />
        <i data-lit={over[1]} />
      </button>
      <div className={css.scale}>
        <canvas ref={canvas} />
        {MARKS.map((mark) => (
          <span key={mark} style={{ top: `${(mark / FLOOR) * 100}%` }}>
            {Math.abs(mark)}
          </span>
        ))}
      </div>
      <small>L R</small>
    </div>
  );
}

/** Shares of the width: a column, and the space before it. */
const COLUMN = 0.32;
const GAP = 0.06;

function draw(canvas: HTMLCanvasElement, { width, height }: Size, needles: Needle[]): void {
  const context = prepareCanvas(canvas, width, height);
  if (!context) return;
  const column = Math.floor(COLUMN * width);
  const gap = Math.floor(GAP * width);
  const colours = levelColours(context.createLinearGradient(0, height, 0, 0), 0.8, [0.817, 0.942], 0.95);
  for (const [side, { shown, held }] of needles.entries()) {
    const x = gap + side * (column + gap);
    context.fillStyle = token('--field');
    context.fillRect(x, 0, column, height);
    context.fillStyle = colours;
    const top = height * (1 - scaleShare(shown));
    context.fillRect(x, top, column, height - top);
    if (held <= SILENT) continue;
    context.fillStyle = token(held >= 1 ? '--danger' : '--text');
    context.fillRect(x, Math.max(0, height * (1 - scaleShare(held)) - 1), column, 1.5);
  }
}
