/** The time ruler over the tracks. Pressing it moves the playhead. */

import { useLayoutEffect, useRef } from 'react';
import { clipSnapPoints, snapDelta } from '#shared/timeline/snapping.ts';
import { frameWithin } from '#shared/timeline/trimming.ts';
import { get, seek, set, useStore } from '#window/state/store.ts';
import { usePress } from '../parts/input/gestures.ts';
import { prepareCanvas, token, usePixelRatio } from '../parts/pictures/canvas.ts';
import { rulerLabel, rulerStep } from './ruler.ts';
import css from './Timeline.module.css';
import { drawnFrom, drawnWidth, timeAtClientX, useTimelineView } from './view.ts';

const HEIGHT = 28;
const MAJOR_TOP = 14;
const MINOR_TOP = 20;
/** The playhead's grip fits between a tick and its label. */
const LABEL_ROOM = 8;

/** Covers the drawn stretch and scrolls with the lanes, so that it need not be drawn for every pixel scrolled. */
export function Ruler() {
  const canvas = useRef<HTMLCanvasElement>(null);
  const press = usePress();
  const pps = useStore((state) => state.pps);
  const fps = useStore((state) => state.project.fps);
  const from = useTimelineView(drawnFrom);
  const width = useTimelineView(drawnWidth);
  usePixelRatio();

  useLayoutEffect(() => {
    const context = canvas.current && prepareCanvas(canvas.current, width, HEIGHT);
    if (context) drawRuler(context, from, width, pps, fps);
  });

  return (
    <canvas
      ref={canvas}
      className={css.ruler}
      style={{ left: from, width, height: HEIGHT }}
      onPointerDown={(event) => {
        if (event.button !== 0) return;
        event.preventDefault();
        const { playhead } = get();
        set({ playing: false });
        seekInView(timeAtClientX(event.clientX));
        press(event, { gesture: false, onMove: scrub, putBack: () => seek(playhead) });
      }}
    />
  );
}

function scrub(event: PointerEvent): void {
  const { snapping, project, pps } = get();
  const t = timeAtClientX(event.clientX);
  const { delta } = snapping && !event.shiftKey ? snapDelta([t], clipSnapPoints(project.clips), pps) : { delta: 0 };
  seekInView(t + delta);
}

/** Moves the playhead, which waits at the view's ends while the pointer is beyond them. */
function seekInView(t: number): void {
  const { project, pps } = get();
  const { scrollLeft, width } = useTimelineView.getState();
  seek(frameWithin({ start: scrollLeft / pps, end: (scrollLeft + width) / pps }, t, project.fps));
}

function drawRuler(canvas: CanvasRenderingContext2D, from: number, width: number, pps: number, fps: number): void {
  const [major, minor] = rulerStep(pps);
  const bright = token('--text-soft');
  const faint = token('--line-strong');
  canvas.font = `11px ${token('--font')}`;
  canvas.textBaseline = 'top';
  const last = Math.ceil((from + width) / pps / minor);
  for (let tick = Math.floor(from / pps / minor); tick <= last; tick++) {
    const t = tick * minor;
    const x = Math.round(t * pps - from);
    const labelled = Math.abs(t / major - Math.round(t / major)) < 1e-6;
    const top = labelled ? MAJOR_TOP : MINOR_TOP;
    canvas.fillStyle = labelled ? bright : faint;
    canvas.fillRect(x, top, 1, HEIGHT - top);
    if (labelled) canvas.fillText(rulerLabel(t, major, fps), x + LABEL_ROOM, 4);
  }
}
