/** What is left of a clip when spans of it go: its parts, and the clip that each becomes. */

import { nanoid } from 'nanoid';
import { drawTime } from '../layers/drawing.ts';
import { FRAME_IN } from '../layers/photoFrame.ts';
import { pathOver, travelTime } from '../layers/textPath.ts';
import { piece } from '../motion/ramp.ts';
import type { Clip } from '../project.ts';
import { fadeOnLine } from '../sound/fades.ts';
import { hasLive, textStay } from '../text/extras.ts';
import { clipEnd, type Span, spanAfter, TOUCH } from './tracks.ts';

/** How clips are cut: the seconds for which sound fades at new ends, and whether time goes out of the film. */
export type Cut = { soft: number; timeGoes: boolean };

/** A stretch of a clip that stays, and whether each edge is a new one. */
export type Part = Span & { id: string; cutBefore: boolean; cutAfter: boolean };

const pieceIds = new WeakMap<Clip, string[]>();

/** The id of a clip's piece: the same each time, as a drag cuts what lies under it anew at every step. */
function pieceId(clip: Clip, place: number): string {
  const ids = pieceIds.get(clip) ?? [];
  pieceIds.set(clip, ids);
  ids[place] ??= nanoid(10);
  return ids[place];
}

/** What the spans leave of a clip, without new pieces shorter than a frame. The first part is the clip itself. */
export function partsOf(clip: Clip, spans: Span[], frame: number): Part[] {
  const end = clipEnd(clip);
  const parts: Part[] = [];
  const keep = (from: number, to: number) => {
    const cutBefore = from > clip.start;
    const cutAfter = to < end;
    if ((cutBefore || cutAfter) && to - from < frame) return;
    const id = parts.length ? pieceId(clip, parts.length) : clip.id;
    parts.push({ id, start: from, end: to, cutBefore, cutAfter });
  };

  let from = clip.start;
  for (let i = spanAfter(spans, from + TOUCH); i < spans.length; i++) {
    const span = spans[i]!;
    if (span.start >= end - TOUCH) break;
    keep(from, span.start);
    from = span.end;
  }
  keep(from, end);
  return parts;
}

/**
 * What a clip is when only that part of it is kept. At its new ends it neither comes nor goes, so that a cut alone isn't
 * seen; its sound fades there for `soft` seconds, a quarter of the part at most.
 */
function pieceOf(clip: Clip, { start, end, cutBefore, cutAfter }: Part, soft: number): Clip {
  if (!cutBefore && !cutAfter) return clip;
  const fade = Math.min(soft, (end - start) / 4);
  const arrives = cutBefore ? null : clip.anim?.in;
  const leaves = cutAfter ? null : clip.anim?.out;
  return {
    ...piece(clip, start, end),
    ...(cutBefore && { fadeIn: fade }),
    ...(cutAfter && { fadeOut: fade }),
    ...(clip.anim && { anim: arrives || leaves ? { in: arrives, out: leaves } : undefined }),
  };
}

/**
 * What part `i` changes of the motions that its layer has of its own: what is all there when a later part begins stays over
 * that cut, in place of leaving and coming in again.
 */
function goingOn(clip: Clip, parts: Part[], i: number): Partial<Clip> {
  const { start, text, frame, drawing, textPath } = clip;
  const isThere = (seconds: number, at: number) => {
    const part = at > 0 && parts[at];
    return !!part && part.start - start >= seconds;
  };
  const drawn = drawing?.start === 'draw' ? drawTime(drawing) : 0;
  const come = textPath ? travelTime(textPath) : 0;
  return {
    ...(text && hasLive(text) && { stay: textStay(clip) }),
    ...(frame && isThere(FRAME_IN, i) && { frame: { ...frame, enter: 'none' } }),
    ...(textPath && { textPath: pathOver(textPath, isThere(come, i), isThere(come, i + 1)) }),
    ...(drawing && {
      drawing: {
        ...drawing,
        ...(isThere(drawn, i) && { start: 'show' }),
        ...(isThere(drawn, i + 1) && { end: 'stay' }),
      },
    }),
  };
}

/** The clip as it falls into parts: a fade that goes on over a cut does so on the volume line. */
export function readyToCut(clip: Clip, parts: Part[]): Clip {
  const isCut = (from: number, to: number) =>
    parts.some(({ start }, i) => start > from && start < to && start === parts[i - 1]?.end);
  const risen = isCut(clip.start, clip.start + clip.fadeIn) ? fadeOnLine(clip, 'fadeIn') : clip;
  return isCut(clipEnd(clip) - clip.fadeOut, clipEnd(clip)) ? fadeOnLine(risen, 'fadeOut') : risen;
}

/**
 * The clip as each of its parts. `timeGoes` says that what lies between them is taken out of the film's time, as by a clean
 * cut, and not that a hand has split the clip.
 */
export function pieces(clip: Clip, parts: Part[], { soft }: Cut): Clip[] {
  return parts.map((part, i) => {
    const alone = pieceOf(clip, part, soft);
    return parts.length > 1 ? { ...alone, ...goingOn(clip, parts, i) } : alone;
  });
}
