/** Drawings by hand: adding them, drawing on them stroke by stroke, and the brush. */

import { type Brush, DEFAULT_DRAWING, type Drawing } from '#shared/layers/drawing.ts';
import type { Clip } from '#shared/project.ts';
import { texts } from '#window/i18n/texts/index.ts';
import { get, set } from '../core.ts';
import { addOverlay, newText } from '../text/texts.ts';
import { editWhole } from '../timeline/clips.ts';
import { editRecord } from '../timeline/editRecord.ts';
import { changeAndLengthen } from './animationLength.ts';

/** Seconds. */
const NEW_LENGTH = 5;

/** Adds an empty drawing, and lets the user draw on it at once. Returns its id. */
export function addDrawingClip(): string {
  const name = texts(get().lang)('newDrawing');
  const id = addOverlay((frame) => ({
    name,
    duration: NEW_LENGTH,
    text: newText(frame, name),
    drawing: structuredClone(DEFAULT_DRAWING),
  }));
  setDrawMode(id);
  return id;
}

/** Makes the pointer draw on a drawing; null ends that. */
export function setDrawMode(id: string | null): void {
  set({ drawMode: id, ...(id && { playing: false }) });
}

export function setBrush(patch: Partial<Brush>): void {
  set({ brush: { ...get().brush, ...patch } });
}

function editDrawing(id: string, change: (drawing: Drawing) => void, history = true): void {
  const edited = ({ drawing }: Pick<Clip, 'drawing'>) => {
    if (drawing) change(drawing);
  };
  changeAndLengthen(id, () => editWhole(id, edited, history));
}

/** Begins a stroke in the brush's look, at shares of the drawing's picture. The whole stroke is one undo step. */
export function beginStroke(id: string, x: number, y: number, pressure: number): void {
  const { brush } = get();
  editDrawing(id, ({ strokes }) => {
    strokes.push({ ...brush, points: [[x, y, 0, pressure]] });
  });
}

/** Continues the last stroke, `t` seconds after it was begun. */
export function extendStroke(id: string, x: number, y: number, t: number, pressure: number): void {
  editDrawing(
    id,
    ({ strokes }) => {
      const points = strokes.at(-1)?.points;
      points?.push([x, y, Math.max(t, points.at(-1)?.[2] ?? 0), pressure]);
    },
    false,
  );
}

export function updateDrawing(id: string, patch: Partial<Omit<Drawing, 'strokes'>>, history = true): void {
  changeAndLengthen(id, () => editRecord(id, 'drawing', patch, history));
}

export function undoStroke(id: string): void {
  editDrawing(id, ({ strokes }) => {
    strokes.pop();
  });
}

export function clearDrawing(id: string): void {
  editDrawing(id, (drawing) => {
    drawing.strokes = [];
    delete drawing.drawnIn;
  });
}
