/** The drawn curves, of which one is changed by its points. */

import { type MouseEvent, type PointerEvent, useLayoutEffect, useRef } from 'react';
import { sampleCurve } from '#shared/color/curves.ts';
import type { CurveKey, CurvePoint, Grade } from '#shared/color/grade.ts';
import { clamp01 } from '#shared/color/rgb.ts';
import { useT } from '#window/i18n/index.ts';
import { cleared, token, usePixelRatio } from '../parts/canvas.ts';
import { usePress } from '../parts/gestures.ts';
import css from './CurvesTab.module.css';
import { addPoint, canRemove, movePoint, pointNear } from './curvePoints.ts';
import { useEdit } from './edit.ts';

export const CHANNEL_COLOR: Record<CurveKey, string> = {
  master: '#e9ebf0',
  r: '#ff5d5d',
  g: '#4fd66b',
  b: '#5b8dff',
};
const BEHIND: readonly CurveKey[] = ['r', 'g', 'b', 'master'];

/** Pixels. */
const CURVE_SIZE = 244;
const PAD = 8;
const SIDE = CURVE_SIZE - 2 * PAD;
const RADIUS = 4.5;
const SAMPLES = 128;

type Curves = Grade['curves'];

function onGraph([x, y]: CurvePoint): CurvePoint {
  return [PAD + x * SIDE, PAD + (1 - y) * SIDE];
}

function pointAt({ clientX, clientY }: { clientX: number; clientY: number }, { left, top }: DOMRect): CurvePoint {
  return [clamp01((clientX - left - PAD) / SIDE), clamp01(1 - (clientY - top - PAD) / SIDE)];
}

export function CurveGraph({ curves, channel }: { curves: Curves; channel: CurveKey }) {
  const t = useT();
  const { edit } = useEdit();
  const press = usePress();
  const canvas = useRef<HTMLCanvasElement>(null);
  const ratio = usePixelRatio();
  // biome-ignore lint/correctness/useExhaustiveDependencies: drawn again for another screen
  useLayoutEffect(() => {
    const context = canvas.current && cleared(canvas.current, CURVE_SIZE, CURVE_SIZE);
    if (context) draw(context, curves, channel);
  }, [curves, channel, ratio]);

  const points = curves[channel];
  const drag = (event: PointerEvent<HTMLCanvasElement>) => {
    if (event.button !== 0) return;
    const graph = event.currentTarget.getBoundingClientRect();
    const pressed = pointAt(event, graph);
    let at = pointNear(points, pressed);
    press(event, {
      onStart: () => {
        if (at >= 0) return;
        edit((grade) => {
          at = addPoint(grade.curves[channel], pressed);
        }, false);
      },
      onMove: (moved) => edit((grade) => movePoint(grade.curves[channel], at, pointAt(moved, graph)), false),
    });
  };
  const remove = (event: MouseEvent<HTMLCanvasElement>) => {
    const at = pointNear(points, pointAt(event, event.currentTarget.getBoundingClientRect()));
    if (canRemove(points, at)) edit((grade) => grade.curves[channel].splice(at, 1));
  };
  return (
    <canvas
      ref={canvas}
      className={css.graph}
      style={{ width: CURVE_SIZE, height: CURVE_SIZE }}
      role="img"
      aria-label={t('curves')}
      onPointerDown={drag}
      onDoubleClick={remove}
    />
  );
}

function draw(context: CanvasRenderingContext2D, curves: Curves, channel: CurveKey): void {
  context.lineWidth = 1;
  context.strokeStyle = 'rgb(255 255 255 / 9%)';
  for (const share of [0, 0.25, 0.5, 0.75, 1]) {
    const at = PAD + share * SIDE + 0.5;
    line(context, [
      [at, PAD],
      [at, PAD + SIDE],
    ]);
    line(context, [
      [PAD, at],
      [PAD + SIDE, at],
    ]);
  }
  context.strokeStyle = 'rgb(255 255 255 / 18%)';
  line(context, [onGraph([0, 0]), onGraph([1, 1])]);

  for (const key of BEHIND) {
    if (key === channel) continue;
    context.strokeStyle = `${CHANNEL_COLOR[key]}55`;
    line(context, curveLine(curves[key]));
  }
  context.lineWidth = 2;
  context.strokeStyle = CHANNEL_COLOR[channel];
  line(context, curveLine(curves[channel]));

  context.fillStyle = token('--bg');
  for (const point of curves[channel]) {
    context.beginPath();
    context.arc(...onGraph(point), RADIUS, 0, 2 * Math.PI);
    context.fill();
    context.stroke();
  }
}

function curveLine(points: CurvePoint[]): CurvePoint[] {
  return Array.from(sampleCurve(points, SAMPLES), (value, i) => onGraph([i / (SAMPLES - 1), value]));
}

function line(context: CanvasRenderingContext2D, points: CurvePoint[]): void {
  context.beginPath();
  for (const [x, y] of points) context.lineTo(x, y);
  context.stroke();
}
