/** How loud the microphone is. */

import { useEffect, useRef } from 'react';
import { toDb } from '#window/engine/recorder.ts';
import { mic } from '#window/jobs/sound/recording.ts';
import { prepareCanvas, token } from '../../parts/pictures/canvas.ts';
import { everyFrame, FLOOR, levelColours, moveNeedle, NEEDLE_AT_REST, type Needle, scaleShare } from './levels.ts';
import css from './RecordPanel.module.css';

const WIDTH = 220;
const HEIGHT = 10;
/** What is left of the shown level from one frame to the next. */
const FALL = 0.88;
/** The number changes no more often than this, in milliseconds. */
const READING = 200;
/** From here on the peak counts as clipped. */
const CLIPPED = 0.999;

export function MicMeter() {
  const canvas = useRef<HTMLCanvasElement>(null);
  const reading = useRef<HTMLOutputElement>(null);
  useEffect(() => {
    let needle = NEEDLE_AT_REST;
    let readAt = 0;
    return everyFrame((now) => {
      needle = moveNeedle(needle, Math.max(...mic.takeLevel()), FALL, now);
      if (canvas.current) draw(canvas.current, needle);
      if (!reading.current || now - readAt < READING) return;
      readAt = now;
      const db = toDb(needle.held);
      reading.current.textContent = `${db > FLOOR ? Math.round(db) : '-∞'} dB`;
    });
  }, []);
  return (
    <div className={css.meter}>
      <canvas ref={canvas} style={{ width: WIDTH, height: HEIGHT }} />
      <output ref={reading}>-∞ dB</output>
    </div>
  );
}

function draw(canvas: HTMLCanvasElement, { shown, held }: Needle): void {
  const context = prepareCanvas(canvas, WIDTH, HEIGHT);
  if (!context) return;
  context.fillStyle = token('--field');
  context.fillRect(0, 0, WIDTH, HEIGHT);
  context.fillStyle = levelColours(context.createLinearGradient(0, 0, WIDTH, 0), 0.75, [0.8, 0.93], 0.95);
  context.fillRect(0, 0, scaleShare(shown) * WIDTH, HEIGHT);
  context.fillStyle = token(held >= CLIPPED ? '--danger' : '--text');
  context.fillRect(Math.min(scaleShare(held) * WIDTH, WIDTH - 2), 0, 2, HEIGHT);
}
