/** A drawing by hand: going on with it, the brush for that, and how it plays back. */

import { Check, Eraser, PencilLine, Undo2 } from 'lucide-react';
import { BRUSHES, type Drawing, drawTime } from '#shared/layers/drawing.ts';
import type { Clip } from '#shared/project.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { fill, type TextKey, useT } from '#window/i18n/index.ts';
import {
  clearDrawing,
  get,
  seek,
  setBrush,
  setDrawMode,
  undoStroke,
  updateDrawing,
  useStore,
} from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { ColorField } from '../../parts/controls/ColorField.tsx';
import { PaceRow, ShareRow } from '../../parts/controls/rows.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import css from './Draw.module.css';

/**
 * The type asks for a text for each possible value, so a new way to start doesn't compile until it
 * has one. The order of the keys is the order of the chips, and the same goes for the ends below.
 */
const START_KEY: Record<Drawing['start'], TextKey> = { draw: 'drawStartDraw', show: 'drawStartShow' };
const END_KEY: Record<Drawing['end'], TextKey> = { stay: 'drawEndStay', fade: 'drawEndFade', undraw: 'drawEndUndraw' };

/**
 * `Object.keys` gives plain strings, so the cast restores the type of the names. It holds because
 * the records above have exactly the keys of their type.
 */
function chipsOf<T extends string>(names: Record<T, TextKey>, t: (key: TextKey) => string) {
  return (Object.keys(names) as T[]).map((value) => ({ value, label: t(names[value]) }));
}

/**
 * Joins three concerns: the strokes, the user's brush, and the playback stored in the drawing.
 * Choices of start and end call `updateDrawing` with two arguments, while the pace, which can be
 * dragged, passes `false` as a third. The pace is shown only when the drawing starts by being
 * drawn.
 */
export function DrawSection({ clip }: { clip: Clip }) {
  const t = useT();
  const { id, drawing, duration } = clip;
  // `drawMode` holds the id of one clip, so at most one drawing is being worked on at a time.
  const isDrawn = useStore((state) => state.drawMode === id);
  // Has to stay below the hooks, which React needs in the same order on each render.
  if (!drawing) return null;
  const { strokes, start, end, speed } = drawing;
  // The time that the strokes take. If it is longer than the clip, a note says so: 8 seconds in a
  // clip of 5 brings it up, exactly 5 doesn't. With the start 'show' the length doesn't matter.
  const seconds = drawTime(drawing);
  // The inner `fill` puts in the number of strokes and the outer one the seconds, so the text has
  // to name them in that order. 3.46 seconds are shown as 3.5.
  const stats = fill(fill(t('drawStats'), strokes.length), seconds.toFixed(1));
  const isEmpty = strokes.length === 0;
  return (
    <>
      <Section title={t('drawing')}>
        <div className={css.buttons}>
          {isDrawn ? (
            <Button look="primary" icon={Check} onClick={() => setDrawMode(null)}>
              {t('drawDone')}
            </Button>
          ) : (
            <Button icon={PencilLine} onClick={() => startDrawing(id)}>
              {t('drawStart')}
            </Button>
          )}
          <Button icon={Undo2} data-repeats disabled={isEmpty} onClick={() => undoStroke(id)}>
            {t('drawUndo')}
          </Button>
          <Button icon={Eraser} disabled={isEmpty} onClick={() => clearDrawing(id)}>
            {t('drawClear')}
          </Button>
        </div>
        <Note>{stats}</Note>
        {start === 'draw' && seconds > duration && <Note>{t('drawTooLong')}</Note>}
      </Section>
      <BrushSettings />
      <Section title={t('drawPlayback')}>
        <Chips
          label={t('drawPlayback')}
          chips={chipsOf(START_KEY, t)}
          value={start}
          onChange={(chosen) => updateDrawing(id, { start: chosen })}
        />
        {start === 'draw' && (
          <PaceRow value={speed} max={6} onChange={(pace) => updateDrawing(id, { speed: pace }, false)} />
        )}
      </Section>
      <Section title={t('drawEnd')}>
        <Chips
          label={t('drawEnd')}
          chips={chipsOf(END_KEY, t)}
          value={end}
          onChange={(chosen) => updateDrawing(id, { end: chosen })}
        />
      </Section>
    </>
  );
}

/**
 * Begins the drawing. The playhead goes to the drawing's start unless it is on it, since one has to see what one draws.
 */
export function startDrawing(id: string): void {
  const { playhead, project } = get();
  const clip = project.clips[id];
  // The end doesn't belong to the clip. For a clip from 2 to 5, a playhead at 4.9 stays, while one
  // at 5 goes back to 2.
  if (clip && (playhead < clip.start || playhead >= clipEnd(clip))) seek(clip.start);
  setDrawMode(id);
}

/** The brush belongs to the user, and is the same for all drawings. */
function BrushSettings() {
  const t = useT();
  // Nothing here takes a clip, as each control sends a patch of the one brush in the store. Size
  // is kept as a fraction and shown in thousandths: 0.012 appears as 12, and the slider's 2 to 80
  // mean 0.002 to 0.08. Opacity is handed to its row as it is stored.
  const { brush, color, size, opacity } = useStore((state) => state.brush);
  return (
    <Section title={t('drawBrush')}>
      <Chips
        label={t('drawBrush')}
        chips={BRUSHES.map((value) => ({ value, label: t(`brush_${value}`) }))}
        value={brush}
        onChange={(chosen) => setBrush({ brush: chosen })}
      />
      <Row
        label={t('color')}
        end={<ColorField label={t('color')} value={color} onChange={(picked) => setBrush({ color: picked })} />}
      />
      <Row>
        <Slider
          label={t('drawSize')}
          min={2}
          max={80}
          value={Math.round(1000 * size)}
          onChange={(shown) => setBrush({ size: shown / 1000 })}
        />
      </Row>
      <ShareRow label="drawOpacity" min={5} value={opacity} onChange={(share) => setBrush({ opacity: share })} />
    </Section>
  );
}
