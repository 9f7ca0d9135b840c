/** Cuts one clip: which parts of it are kept, and the clip that each becomes. `cutting.ts` cuts a whole sequence. */

import { nanoid } from 'nanoid';
import { traitsOf } from '../layers/kind.ts';
import { piece } from '../motion/ramp.ts';
import type { Clip } from '../project.ts';
import { fadeAsKeyframes } from '../sound/fades.ts';
import { originalId } from './clipParts.ts';
import { clipEnd, type Span, spanAfter, TOUCH } from './tracks.ts';

export type CutOptions = {
  /** Seconds for which sound fades at new ends, a quarter of the part at most. */
  soft: number;
  /** The film gets shorter by what is taken out, as in a clean cut. Otherwise the user has split the clip. */
  timeGoes: boolean;
  /** The media items in which the talk is for which time is taken out. */
  talkFiles?: readonly string[];
};

/** A part of a clip that is kept, and whether each of its edges is new. */
export type KeptSpan = Span & { id: string; cutBefore: boolean; cutAfter: boolean };

const partIds = new WeakMap<Clip, string[]>();

/** The id for a new part of a clip. It is the same each time: a drag cuts the clips under it again at every step. */
export function partId(clip: Clip, place: number): string {
  const ids = partIds.get(clip) ?? [];
  partIds.set(clip, ids);
  ids[place] ??= nanoid(10);
  return ids[place];
}

/** What is left of a clip without some spans; no new part is shorter than a frame. The first one keeps the clip's id. */
export function keptSpans(clip: Clip, spans: Span[], frame: number): KeptSpan[] {
  const end = clipEnd(clip);
  const parts: KeptSpan[] = [];
  const keep = (from: number, to: number) => {
    const cutBefore = from > clip.start;
    const cutAfter = to < end;
    if ((cutBefore || cutAfter) && to - from < frame) return;
    const id = parts.length ? partId(clip, parts.length) : clip.id;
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

/** The clip with each fade that a cut would interrupt drawn on its volume line, where it goes on over the cut. */
export function withFadesOverCuts(clip: Clip, parts: KeptSpan[]): Clip {
  const isCut = (from: number, to: number) =>
    parts.some(({ start }, i) => start > from && start < to && start === parts[i - 1]?.end);
  const risen = isCut(clip.start, clip.start + clip.fadeIn) ? fadeAsKeyframes(clip, 'fadeIn') : clip;
  return isCut(clipEnd(clip) - clip.fadeOut, clipEnd(clip)) ? fadeAsKeyframes(risen, 'fadeOut') : risen;
}

/** Returns a clip for each part. What moves by itself goes on from part to part. */
export function cutIntoParts(clip: Clip, parts: KeptSpan[], { soft, timeGoes, talkFiles = [] }: CutOptions): Clip[] {
  const { anim, stay } = clip;
  const seed = originalId(clip);
  const split = timeGoes ? undefined : true;
  const anew = traitsOf(clip).restarts && split;
  const isMusic = clip.kind === 'audio' && !clip.linkedTo && !talkFiles.includes(clip.assetId ?? '');
  const talk = timeGoes && clip.kind === 'audio' && !isMusic;
  return parts.map((part, i) => {
    const { start, end, cutBefore, cutAfter } = part;
    if (!cutBefore && !cutAfter) return clip;
    const fade = Math.min(soft, (end - start) / 4);
    // Music whose end is cut off fades out where it ends now. A talk doesn't: its fade would make the last words quiet.
    const fadeAt = (isEnd: boolean, own: number) =>
      isEnd && timeGoes && isMusic ? Math.max(fade, Math.min(own, end - start)) : fade;
    // Only the first part has the entrance, and only the last one the exit.
    const arrives = i === 0 ? anim?.in : null;
    const leaves = i === parts.length - 1 ? anim?.out : null;
    return {
      ...piece(clip, start, end),
      ...(cutBefore && { fadeIn: fadeAt(i === 0, clip.fadeIn) }),
      ...(cutAfter && { fadeOut: fadeAt(i === parts.length - 1, clip.fadeOut) }),
      ...(anim && { anim: arrives || leaves ? { in: arrives, out: leaves } : undefined }),
      ...(parts.length > 1 && { stay: { ...stay, seed, ...(i > 0 && { anew, split }), ...(talk && { talk }) } }),
    };
  });
}
