/** The graph of the tone curves. All are drawn; the points of the chosen one can be moved. */

import { type KeyboardEvent, type MouseEvent, type PointerEvent, useLayoutEffect, useRef, useState } from 'react';
import { sampleCurve } from '#shared/color/curves.ts';
import type { CurveKey, CurvePoint, Grade } from '#shared/color/grade.ts';
import { clamp01 } from '#shared/numbers.ts';
import { useT } from '#window/i18n/index.ts';
import { usePress, useTyping } from '../parts/input/gestures.ts';
import { prepareCanvas, token, usePixelRatio } from '../parts/pictures/canvas.ts';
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

/** How far an arrow key moves a point. */
const ARROWS: Partial<Record<string, CurvePoint>> = {
  ArrowLeft: [-0.01, 0],
  ArrowRight: [0.01, 0],
  ArrowUp: [0, 0.01],
  ArrowDown: [0, -0.01],
};
const NEIGHBOURS: Partial<Record<string, number>> = { PageUp: 1, PageDown: -1 };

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
  const typing = useTyping();
  /** The point that keys change; null while none is used. */
  const [keyed, setKeyed] = useState<number | null>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  const ratio = usePixelRatio();
  // biome-ignore lint/correctness/useExhaustiveDependencies: drawn again for another screen
  useLayoutEffect(() => {
    const context = canvas.current && prepareCanvas(canvas.current, CURVE_SIZE, CURVE_SIZE);
    if (context) draw(context, curves, channel, keyed);
  }, [curves, channel, keyed, ratio]);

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
  const onKey = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey || event.altKey) return;
    const at = Math.min(keyed ?? points.length, points.length - 1);
    const [x, y] = points[at]!;
    const arrow = ARROWS[event.key];
    const neighbour = NEIGHBOURS[event.key];
    let next = at;
    if (arrow) {
      const to: CurvePoint = [x + arrow[0], clamp01(y + arrow[1])];
      typing.change(() => edit((grade) => movePoint(grade.curves[channel], at, to), false));
    } else if (neighbour) next = Math.min(points.length - 1, Math.max(0, at + neighbour));
    else if (event.key === 'Enter') {
      typing.stop();
      next = Math.max(1, at);
      const between = Math.round(((points[next - 1]![0] + points[next]![0]) / 2) * (SAMPLES - 1));
      const onCurve: CurvePoint = [between / (SAMPLES - 1), sampleCurve(points, SAMPLES)[between]!];
      edit((grade) => addPoint(grade.curves[channel], onCurve));
    } else if (event.key === 'Delete' || event.key === 'Backspace') {
      typing.stop();
      if (canRemove(points, at)) edit((grade) => grade.curves[channel].splice(at, 1));
    } else return;
    event.preventDefault();
    // The editor has a command for Delete, too.
    event.stopPropagation();
    setKeyed(next);
  };
  return (
    <canvas
      ref={canvas}
      className={css.graph}
      style={{ width: CURVE_SIZE, height: CURVE_SIZE }}
      role="slider"
      tabIndex={0}
      aria-label={t('curves')}
      aria-valuenow={Math.round(100 * (points[keyed ?? points.length - 1]?.[1] ?? 0))}
      aria-description={t('curveKeys')}
      data-tip={t('curveKeys')}
      onPointerDown={drag}
      onDoubleClick={remove}
      onKeyDown={onKey}
      onBlur={() => {
        typing.stop();
        setKeyed(null);
      }}
    />
  );
}

function draw(context: CanvasRenderingContext2D, curves: Curves, channel: CurveKey, keyed: number | null): void {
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

  for (const [i, point] of curves[channel].entries()) {
    context.fillStyle = i === keyed ? CHANNEL_COLOR[channel] : token('--bg');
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
