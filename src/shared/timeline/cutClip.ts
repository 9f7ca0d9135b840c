/** What is left of a clip when spans of it go: its parts, and the clip that each becomes. */

import { nanoid } from 'nanoid';
import { traitsOf } from '../layers/kind.ts';
import { piece } from '../motion/ramp.ts';
import type { Clip } from '../project.ts';
import { fadeAsKeyframes } from '../sound/fades.ts';
import { originalId } from './clipParts.ts';
import { clipEnd, type Span, spanAfter, TOUCH } from './tracks.ts';

/** How clips are cut: the seconds for which sound fades at new ends, and whether time goes out of the film. */
export type CutOptions = { soft: number; timeGoes: boolean };

/** A stretch of a clip that stays, and whether each edge is a new one. */
export type KeptSpan = Span & { id: string; cutBefore: boolean; cutAfter: boolean };

const pieceIds = new WeakMap<Clip, string[]>();

/** The id of a clip's piece: the same each time, as a drag cuts what lies under it anew at every step. */
export function pieceId(clip: Clip, place: number): string {
  const ids = pieceIds.get(clip) ?? [];
  pieceIds.set(clip, ids);
  ids[place] ??= nanoid(10);
  return ids[place];
}

/** What the spans leave of a clip, without new pieces shorter than a frame. The first part is the clip itself. */
export function keptSpans(clip: Clip, spans: Span[], frame: number): KeptSpan[] {
  const end = clipEnd(clip);
  const parts: KeptSpan[] = [];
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

/** The clip as it falls into parts: a fade that goes on over a cut does so on the volume line. */
export function withFadesOverCuts(clip: Clip, parts: KeptSpan[]): Clip {
  const isCut = (from: number, to: number) =>
    parts.some(({ start }, i) => start > from && start < to && start === parts[i - 1]?.end);
  const risen = isCut(clip.start, clip.start + clip.fadeIn) ? fadeAsKeyframes(clip, 'fadeIn') : clip;
  return isCut(clipEnd(clip) - clip.fadeOut, clipEnd(clip)) ? fadeAsKeyframes(risen, 'fadeOut') : risen;
}

/**
 * The clip as each of its parts. Its sound fades at new ends for `soft` seconds, a quarter of the part at most. What moves
 * by itself goes on from part to part; `timeGoes` says that what lies between them is taken out of the film's time, as by a
 * clean cut, and not that a hand has split the clip.
 */
export function cutIntoParts(clip: Clip, parts: KeptSpan[], { soft, timeGoes }: CutOptions): Clip[] {
  const { anim, stay } = clip;
  const seed = originalId(clip);
  const split = timeGoes ? undefined : true;
  const anew = traitsOf(clip).restarts && split;
  return parts.map((part, i) => {
    const { start, end, cutBefore, cutAfter } = part;
    if (!cutBefore && !cutAfter) return clip;
    const fade = Math.min(soft, (end - start) / 4);
    // Music whose end is cut off fades out where it ends now. A video's fade lay over its last pause, and would take words.
    const isMusic = clip.kind === 'audio' && !clip.linkedTo;
    const fadeAt = (isEnd: boolean, own: number) =>
      isEnd && timeGoes && isMusic ? Math.max(fade, Math.min(own, end - start)) : fade;
    // It comes and goes once, however many parts there are.
    const arrives = i === 0 ? anim?.in : null;
    const leaves = i === parts.length - 1 ? anim?.out : null;
    return {
      ...piece(clip, start, end),
      ...(cutBefore && { fadeIn: fadeAt(i === 0, clip.fadeIn) }),
      ...(cutAfter && { fadeOut: fadeAt(i === parts.length - 1, clip.fadeOut) }),
      ...(anim && { anim: arrives || leaves ? { in: arrives, out: leaves } : undefined }),
      ...(parts.length > 1 && { stay: { ...stay, seed, ...(i > 0 && { anew, split }) } }),
    };
  });
}
