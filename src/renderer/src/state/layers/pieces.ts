/** Motion-graphics pieces: adding them where their kind belongs in the frame, and changing them. */

import { shorterSide } from '#shared/geometry.ts';
import type { PieceKind, UiPiece } from '#shared/layers/piece.ts';
import { clamp } from '#shared/numbers.ts';
import { allowedNumber, uiItems, uiSpec } from '#shared/pieces/kinds.ts';
import { defaultUiPiece } from '#shared/pieces/words.ts';
import { type Clip, DEFAULT_TRANSFORM, projectDuration, type SequenceFields } from '#shared/project.ts';
import { placesNow } from '#shared/text/wordPlaces.ts';
import { get } from '../core.ts';
import { beforeGesture } from '../history.ts';
import { addOverlay, newText } from '../text/texts.ts';
import { editWhole } from '../timeline/clips.ts';
import { changeRecord } from '../timeline/editRecord.ts';
import { animationLength, changeAndLengthen } from './animationLength.ts';
import { keepFree } from './makeWay.ts';

/** Seconds. */
const SHORTEST = 3;
const SHORTEST_LONG = 6;

/** The largest share of the frame's height that a new card takes. */
const FITTED = 0.94;

/** Adds a piece; `patch` changes the settings with which its kind begins. Returns its id. */
export function addUiPieceClip(kind: PieceKind, patch: Partial<UiPiece> = {}): string {
  const { lang, project } = get();
  const asked = { ...defaultUiPiece(kind, lang), ...patch, kind };
  const ui = { ...asked, number: allowedNumber(asked, asked.number) };
  const { lasts } = uiSpec(kind);
  const shortest = Math.max(lasts ? SHORTEST_LONG : SHORTEST, animationLength({ ui }));
  const filmEnd = lasts === 'film' ? projectDuration(project) : 0;
  const least = (start: number) => Math.max(shortest, filmEnd - start);
  return addOverlay(
    (frame) => ({
      ...nameAndText(ui, newText(frame, '')),
      ui,
      transform: { ...DEFAULT_TRANSFORM, ...piecePlace(kind, frame) },
    }),
    { least, under: kind === 'bg' },
  );
}

function piecePlace(kind: PieceKind, { width, height }: SequenceFields): { y: number; scale: number } {
  const { h, y, enter } = uiSpec(kind);
  const card = enter === 'full' ? 0 : h * shorterSide({ width, height });
  const scale = card > height ? (FITTED * height) / card : 1;
  const room = Math.max(0, (FITTED * height - card * scale) / 2);
  return { y: Math.round(clamp(y * height, -room, room)), scale };
}

/** A piece's clip is named after its title, and has that as its text, so that a search finds it. */
function nameAndText({ kind, title }: UiPiece, text: Clip['text']): Pick<Clip, 'name' | 'text'> {
  return { name: title || kind, text: text && { ...text, content: title } };
}

/** Changes a piece. Fields that are undefined in the patch are removed from its record. */
export function updateUiPiece(id: string, patch: Partial<UiPiece>, history = true): void {
  const edited = (clip: Clip) => {
    if (!clip.ui) return;
    // A line that is being retyped is missing for a moment: the lines before the gesture count.
    const { items, hl } = beforeGesture().clips[clip.id]?.ui ?? clip.ui;
    changeRecord(clip, 'ui', patch);
    const ui: Partial<UiPiece> = clip.ui;
    if (hl && patch.items !== undefined && !patch.hl) {
      const places = placesNow(uiItems({ items }), uiItems(patch));
      ui.hl = hl.flatMap((line) => places[line] ?? []);
    }
    for (const field of Object.keys(patch) as (keyof UiPiece)[]) if (ui[field] === undefined) delete ui[field];
    if (patch.title !== undefined) Object.assign(clip, nameAndText(clip.ui, clip.text));
  };
  keepFree([id], () => changeAndLengthen(id, () => editWhole(id, edited, history)));
}
