/**
 * What a caller of tools knows of the timeline. Other callers and the person change it too, and so do the caller's own
 * calls: `runTool.ts` refuses those that name a time at which something else is by now.
 */

import { isSame } from '#shared/isSame.ts';
import { isFootage } from '#shared/layers/kind.ts';
import { listClips, withClips } from '#shared/motion/clipTime.ts';
import { secondAt, timeOfSecond } from '#shared/motion/ramp.ts';
import type { Clip, Project } from '#shared/project.ts';
import { isRecord } from '#shared/shape.ts';
import { partsLeftOf } from '#shared/timeline/clipParts.ts';
import { belongsToOther } from '#shared/timeline/ripple.ts';
import { clipEnd, type Span, spanOf } from '#shared/timeline/tracks.ts';
import { get, isStillShown } from '#window/state/store.ts';
import { isSamePlace } from './clipPlaces.ts';
import { type Args, clipsNamed, entry, fail, has, r2 } from './tool.ts';

/** Some times of the timeline, with the project as it was when the caller learned of them. */
type Known = {
  film: Project;
  /** In seconds; null for the whole timeline. */
  times: readonly number[] | null;
  /** Whether the caller has them: the answers to calls that it made together reach it together. */
  isHeard: boolean;
};

export type Caller = {
  /** Each undoes only what it has done itself. */
  name: 'chat' | 'door';
  /** First the whole timeline as it was last read, then what answers have told since. Empty before the first call. */
  known: readonly Known[];
};

export function newCaller(name: Caller['name']): Caller {
  return { name, known: [] };
}

/** Notes that an answer tells the whole timeline, or that a caller begins, which goes by what is there. */
export function noteRead(caller: Caller): void {
  const isFirst = caller.known.length === 0;
  caller.known = [...caller.known, { film: get().project, times: null, isHeard: isFirst }];
}

/** Notes that the caller has got the answers to its calls. */
export function noteAnswered(caller: Caller): void {
  const last = caller.known.findLastIndex(({ times }) => times === null);
  caller.known = caller.known.slice(last).map((one) => ({ ...one, isHeard: true }));
}

/** Notes the times that an answer tells, and the clip that the call has put somewhere. `film` is the project before it. */
export function noteTold(caller: Caller, film: Project, answer: unknown): void {
  if (!isRecord(answer)) return;
  const { project } = get();
  const clip = entry(project.clips, answer.clip_id);
  const was = clip && film.clips[clip.id];
  // At another speed, the caller doesn't know when something is said.
  if (clip && !isSamePlace(clip, was) && clip.speed === (was ?? clip).speed) {
    const knowing = ({ film, ...one }: Known) => ({
      ...one,
      film: { ...film, clips: withClips(film.clips, [clip]) },
    });
    // It knows that place before it gets the answer. A time in between may be that of the words that were there.
    const ends = [clip.start, clipEnd(clip)];
    caller.known = [...caller.known.map(knowing), { film: project, times: ends, isHeard: true }];
  }
  const times = momentsIn(answer, [...MOMENTS, 'duration', 'black_after']).map(({ t }) => t);
  caller.known = [...caller.known, { film: project, times, isHeard: false }];
}

type Moved = { clip: Clip; stretches: [is: Span, was: Span] };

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
      // A speed ramp can leave the ends where they were.
      return to > from && (isMoved || !isSame(clip.ramp, was.ramp)) ? { clip, stretches: [is, before] } : [];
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

const READ_AGAIN =
  'call get_project, or get_speech for what is said, and give the times that it tells, or again the one that the person named';

/** Fails when a call names times at which something else is by now than when its caller read the timeline. */
export function expectCurrent(caller: Caller, args: Args): void {
  const [all, ...told] = caller.known.filter(({ isHeard }) => isHeard);
  const moments = momentsIn(args);
  if (!all || !moments.length) return;
  if (!isStillShown(all.film)) fail(`another sequence is open now: ${READ_AGAIN}`);
  const { project } = get();
  const half = 0.5 / project.fps;
  const untold = moments.filter((moment) => {
    const isThen = (t: number) => Math.abs(t - moment.t) < half;
    return !told.some(({ film, times }) => times?.some(isThen) && !findsOther(film, project)(moment));
  });
  if (!untold.length) return;
  const moved = movedSince(all.film, project);
  // A caller that works times out goes by its own edits, too, and the person may have undone one.
  const checks = [findsOther(all.film, project, moved), findsOther(caller.known.at(-1)!.film, project)];
  const old = untold.find((moment) => checks.some((isOther) => isOther(moment)));
  // Where that is now isn't told: nobody knows whether the time is of the reading, or was worked out since.
  if (old) fail(`what was at ${r2(old.t)} s has moved since you read the timeline: ${READ_AGAIN}`);
  const named = new Set(clipsNamed(args, project));
  const clip = moved.find(({ clip }) => named.has(clip))?.clip;
  if (clip) fail(`clip ${clip.id} has moved since you read the timeline: ${READ_AGAIN}`);
}
