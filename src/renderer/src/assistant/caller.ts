/**
 * What a caller of tools knows of the timeline. Other callers and the person change it too, and so do the caller's own
 * calls: `runTool.ts` refuses those that name a time at which something else is by now.
 */

import { isFootage } from '#shared/layers/kind.ts';
import { listClips, withClips } from '#shared/motion/clipTime.ts';
import { secondAt, timeOfSecond } from '#shared/motion/ramp.ts';
import type { Clip, Project } from '#shared/project.ts';
import { isRecord } from '#shared/shape.ts';
import { partsLeftOf } from '#shared/timeline/clipParts.ts';
import { belongsToOther } from '#shared/timeline/ripple.ts';
import { clipEnd, type Span, spanOf } from '#shared/timeline/tracks.ts';
import { get, isStillShown } from '#window/state/store.ts';
import { isSamePlace } from './filmTime.ts';
import { type Args, entry, fail, has, r2, textsOf } from './tool.ts';

/** A time that an answer has told, with the project as it was then. */
type Told = { t: number; film: Project };

/** What a caller has read of the timeline. */
type Known = {
  /** The project as it was then, with what the caller has put somewhere since. */
  film: Project;
  /** What the answers to its calls have told since. */
  told: readonly Told[];
};

export type Caller = {
  /** Each undoes only what it has done itself. */
  name: 'chat' | 'door';
  /** Null before its first call. */
  known: Known | null;
  /** What it has asked for, and reads with the answers to its calls. */
  coming: Known | null;
};

export function newCaller(name: Caller['name']): Caller {
  return { name, known: null, coming: null };
}

export function knownNow(): Known {
  return { film: get().project, told: [] };
}

/** Notes that the caller has got the answers to its calls. Until then, it can't go by them. */
export function noteAnswered(caller: Caller): void {
  caller.known = caller.coming ?? caller.known;
  caller.coming = null;
}

/** Notes the times that an answer tells, and the clip that the call has put somewhere. `film` is the project before it. */
export function noteTold(caller: Caller, film: Project, answer: unknown): void {
  if (!caller.known || !isRecord(answer)) return;
  const { project } = get();
  const at = (t: number): Told => ({ t, film: project });
  const clip = entry(project.clips, answer.clip_id);
  caller.coming ??= caller.known;
  if (clip && !isSamePlace(clip, film.clips[clip.id])) {
    // At another speed, the caller doesn't know when something is said.
    const known = clip.speed === (film.clips[clip.id] ?? clip).speed ? [clip] : [];
    const withClip = (one: Known): Known => ({
      film: { ...one.film, clips: withClips(one.film.clips, known) },
      told: [...one.told, at(clip.start), at(clipEnd(clip))],
    });
    // It knows that place before it gets the answer.
    caller.known = withClip(caller.known);
    caller.coming = withClip(caller.coming);
  }
  const told = momentsIn(answer, [...MOMENTS, 'duration', 'black_after']).map(({ t }) => at(t));
  caller.coming = { ...caller.coming, told: [...caller.coming.told, ...told] };
}

type Moved = { clip: Clip; stretches: Span[] };

/**
 * What is seen or heard at another time than in `film`: where it is, and where it was. Clips that belong to others
 * don't count: they follow their owner, sometimes a moment after a call.
 */
function movedSince(film: Project, now: Project): Moved[] {
  if (now.clips === film.clips) return [];
  const belongs = belongsToOther(now.clips);
  return listClips(now.clips).flatMap((clip) => {
    if (clip === film.clips[clip.id] || belongs(clip)) return [];
    return partsLeftOf(film.clips, clip).flatMap((was) => {
      const from = Math.max(clip.offset, was.offset);
      const to = Math.min(secondAt(clip, clipEnd(clip)), secondAt(was, clipEnd(was)));
      const placeIn = (part: Clip): Span => ({ start: timeOfSecond(part, from), end: timeOfSecond(part, to) });
      const [is, before] = [placeIn(clip), placeIn(was)];
      const isMoved = Math.max(Math.abs(is.start - before.start), Math.abs(is.end - before.end)) > 0.5 / now.fps;
      return to > from && isMoved ? { clip, stretches: [is, before] } : [];
    });
  });
}

/** In the arguments of every tool, these are seconds of the timeline. Those of a file have other names. */
const MOMENTS = ['time', 'start', 'end'];

type Moment = { t: number; isEnd: boolean };

/** The times that a call or an answer names. The beginning of the timeline is always where it was. */
function momentsIn(args: Args, names = MOMENTS): Moment[] {
  return Object.entries(args).flatMap(([name, value]) => {
    if (Array.isArray(value)) return value.filter(isRecord).flatMap((item) => momentsIn(item));
    return names.includes(name) && has(value) && value > 0 ? { t: value, isEnd: name === 'end' } : [];
  });
}

/** Tells of a moment whether something else is there now than in `film`, as far as `moved` says. */
function findsOther(film: Project, now: Project, moved = movedSince(film, now)): (moment: Moment) => boolean {
  const half = 0.5 / now.fps;
  return ({ t, isEnd }) => {
    const isThere = ({ start, end }: Span) => t > start + (isEnd ? half : -half) && t < end + half;
    const there = moved.filter(({ stretches }) => stretches.some(isThere));
    // A title that has moved over a picture leaves the times of the picture as they are.
    const isSteady = (clip: Clip) => isFootage(clip) && isThere(spanOf(clip)) && isSamePlace(clip, now.clips[clip.id]);
    return there.some(({ clip }) => clip.assetId) || (there.length > 0 && !listClips(film.clips).some(isSteady));
  };
}

const READ_AGAIN = 'call get_project, or get_speech for what is said, and give the times that it tells';

/** Fails when a call names times at which something else is by now than when its caller read the timeline. */
export function expectCurrent({ known }: Caller, args: Args): void {
  const moments = momentsIn(args);
  if (!known || !moments.length) return;
  if (!isStillShown(known.film)) fail(`another sequence is open now: ${READ_AGAIN}`);
  const { project } = get();
  const isTold = (moment: Moment) =>
    known.told.some(({ t, film }) => Math.abs(t - moment.t) < 0.5 / project.fps && !findsOther(film, project)(moment));
  const untold = moments.filter((moment) => !isTold(moment));
  if (!untold.length) return;
  const moved = movedSince(known.film, project);
  const old = untold.find(findsOther(known.film, project, moved));
  if (old) fail(`what was at ${r2(old.t)} s has moved since you read the timeline: ${READ_AGAIN}`);
  const named = [args.clip_id, ...textsOf(args.clip_ids)];
  const clip = moved.find(({ clip }) => named.includes(clip.id))?.clip;
  if (clip) fail(`clip ${clip.id} has moved since you read the timeline: ${READ_AGAIN}`);
}
