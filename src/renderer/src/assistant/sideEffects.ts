/**
 * What a call has done besides what it was asked for, which a model can't see: black around a picture, clips outside
 * the frame, music that skips. It is told with the answer (`sideEffectsOf`), or put right (`keepDucked`).
 */

import { groupBy } from '#shared/groupBy.ts';
import { isSame } from '#shared/isSame.ts';
import { isFootage, layerKind, traitsOf } from '#shared/layers/kind.ts';
import { partsNotSplitOff, partsOfWhole } from '#shared/layers/whole.ts';
import { listClips } from '#shared/motion/clipTime.ts';
import { stretchOf } from '#shared/motion/keyframes.ts';
import type { Clip, Project } from '#shared/project.ts';
import { totalLength } from '#shared/speech/silence.ts';
import { lineName } from '#shared/text/lines.ts';
import { originalId, partsOfClip } from '#shared/timeline/clipParts.ts';
import { mergeSpans } from '#shared/timeline/cutting.ts';
import { flatten } from '#shared/timeline/nest.ts';
import { belongsToOther } from '#shared/timeline/ripple.ts';
import { spanOf, TOUCH } from '#shared/timeline/tracks.ts';
import { duckNow, prepareDuck, talkers } from '#window/jobs/sound/duck.ts';
import { layerSizeIn, seenSizeIn } from '#window/state/layers/frameChange.ts';
import { settingOf } from '#window/state/store.ts';
import { blackIn, isBlackElsewhere, isOver, isSamePlace, leftBehind } from './filmTime.ts';
import { type Args, type Call, entry, noted, project, r2, textsOf } from './tool.ts';

/**
 * Whether a clip reaches beyond the frame; for a picture that fills the frame, whether nothing of it is left inside.
 * Clips that are pinned or follow something never count.
 */
function isOutside(film: Project, clip: Clip | undefined): boolean {
  if (!clip || clip.kind === 'audio' || clip.pin || clip.follow || clip.lock) return false;
  const size = seenSizeIn(film, clip);
  const scale = settingOf(clip, 'scale');
  const wide = size.width * scale * stretchOf(clip.transform);
  const high = size.height * scale;
  const turn = (settingOf(clip, 'rotation') * Math.PI) / 180;
  const [cos, sin] = [Math.abs(Math.cos(turn)), Math.abs(Math.sin(turn))];
  const x = { side: wide * cos + high * sin, at: Math.abs(settingOf(clip, 'x')), frame: film.width };
  const y = { side: wide * sin + high * cos, at: Math.abs(settingOf(clip, 'y')), frame: film.height };
  const isCard = clip.kind === 'text' && (clip.ui ? clip.ui.kind !== 'bg' : !!traitsOf(clip).lettered);
  const fills = !isCard && (wide >= film.width || high >= film.height);
  return [x, y].some(({ side, at, frame }) => (fills ? at - side / 2 > frame / 2 - 1 : at + side / 2 > frame / 2 + 1));
}

/** Whether a clip covers the whole frame. A locked one with `fill` always does. */
function coversFrame(film: Project, clip: Clip): boolean {
  const kind = layerKind(clip);
  if (clip.ui) return clip.ui.kind === 'bg';
  if (!isFootage(clip)) return kind === 'split' || kind === 'carousel' || kind === 'nest';
  const { width, height } = layerSizeIn(film, clip);
  const [scale, x, y] = ['scale', 'x', 'y'].map((path) => settingOf(clip, path)) as [number, number, number];
  const across = width * scale * stretchOf(clip.transform) - 2 * Math.abs(x);
  const down = height * scale - 2 * Math.abs(y);
  return !!clip.lock?.fill || (across >= film.width - 2 && down >= film.height - 2);
}

/** Footage with black around it. One with a scale below 1 doesn't count: it is a logo, or was made small on purpose. */
function footageWithBlackAround(film: Project): Clip[] {
  const clips = listClips(film.clips);
  const covering = new Set(clips.filter((clip) => coversFrame(film, clip)));
  const covered = mergeSpans(Array.from(covering, spanOf));
  const isCovered = (t: number) => covered.some(({ start, end }) => start <= t && end > t);
  return clips.filter(
    (clip) =>
      isFootage(clip) &&
      !covering.has(clip) &&
      settingOf(clip, 'scale') >= 1 &&
      !isCovered(clip.start + clip.duration / 2),
  );
}

/** Many clips are often told the same: each value is said once, with all that have it. */
function saidOnce<T extends { clip_id: string }>(told: readonly T[]) {
  const alike = groupBy(told, ({ clip_id, ...values }) => JSON.stringify(values));
  return Array.from(alike.values(), (group) => {
    const { clip_id, ...values } = group[0]!;
    return { clip_ids: group.map((one) => one.clip_id), ...values };
  });
}

/**
 * The clips around which a call has left black, each with the scale at which it fills the frame. In another frame, black
 * that was there before is elsewhere.
 */
function newBlackAround(film: Project, now: Project, isOtherFrame: boolean) {
  const before = new Set(isOtherFrame ? [] : footageWithBlackAround(film).map(({ id }) => id));
  const after = footageWithBlackAround(now).filter(({ id }) => id in film.clips && !before.has(id));
  return after.map((clip) => {
    const { width, height } = layerSizeIn(now, clip);
    return {
      clip_id: clip.id,
      fills_frame_at_scale: Math.ceil(100 * Math.max(now.width / width, now.height / height)) / 100,
    };
  });
}

/** The shares of a picture's width and height that lie outside the frame. */
function croppedShares(film: Project, clip: Clip): { of_width: number; of_height: number } {
  const size = layerSizeIn(film, clip);
  // A face that is held still is zoomed in on until the picture fills the frame.
  const least = clip.lock?.fill ? Math.max(film.width / size.width, film.height / size.height) : 0;
  const scale = Math.max(settingOf(clip, 'scale'), least);
  const outside = (side: number, at: number, frame: number) => {
    const seen = Math.min(frame / 2, at + side / 2) - Math.max(-frame / 2, at - side / 2);
    return r2(1 - Math.max(0, seen) / side);
  };
  return {
    of_width: outside(size.width * scale * stretchOf(clip.transform), settingOf(clip, 'x'), film.width),
    of_height: outside(size.height * scale, settingOf(clip, 'y'), film.height),
  };
}

/** The videos and pictures of which another frame shows less, with what lies outside it now. */
function newlyCropped(film: Project, now: Project) {
  return listClips(now.clips).flatMap((clip) => {
    const was = film.clips[clip.id];
    if (!was || !isFootage(clip) || clip.pin || clip.follow) return [];
    const [before, after] = [croppedShares(film, was), croppedShares(now, clip)];
    const isMore = after.of_width > before.of_width || after.of_height > before.of_height;
    return isMore ? { clip_id: clip.id, ...after } : [];
  });
}

const ALSO_CUT =
  'what is in also_cut lay over the time that was taken out and lost it too: music skips there (a voice that was recorded along stays in step), and a title or picture is short or gone. Where that is wrong, delete what is left of it and put it in anew';

const LEFT_BEHIND =
  'titles, sounds and what else lies with a picture keep their time. The picture that was with these has gone or moved, and they may have to follow it';

function secondsOf(parts: readonly Clip[]): number {
  return totalLength(parts.map(spanOf));
}

/**
 * Music that now skips, and titles and pictures over others that have lost most of their time, after a call took time
 * out of the film. Clips that the call named aren't among them.
 */
function alsoCut(film: Project, now: Project, args: Args) {
  const belongs = belongsToOther(film.clips);
  const named = [args.clip_id, ...textsOf(args.clip_ids)].map((id) => entry(film.clips, id));
  const footage = listClips(film.clips).filter(isFootage);
  const isBase = (clip: Clip) => {
    const others = footage.filter((one) => one !== clip);
    return isFootage(clip) && !isOver(clip, others, film);
  };
  return Array.from(groupBy(listClips(film.clips), originalId).values(), (parts) => {
    const clip = parts[0]!;
    const left = partsOfClip(now.clips, clip);
    const [before, after] = [secondsOf(parts), secondsOf(left)];
    const isShorter = after < before - TOUCH;
    const isLost = clip.kind === 'audio' ? isShorter && left.length > parts.length : after < before / 2;
    if (!isLost || belongs(clip) || isBase(clip) || named.some((one) => one && originalId(one) === originalId(clip)))
      return [];
    const name = lineName(clip.text?.content ?? '') || clip.name;
    return { clip_ids: left.map(({ id }) => id), name, seconds_left: r2(after) };
  }).flat();
}

/** The other parts of a cut clip when a call has changed only one of them: on screen they look like one clip. */
function unchangedParts(film: Project, now: Project, { clip_id }: Args): string[] {
  const clip = entry(now.clips, clip_id);
  const was = clip && film.clips[clip.id];
  if (!was || clip === was) return [];
  // Each part has its own time, but one speed.
  const fields = isSamePlace(clip, was) ? (Object.keys(clip) as (keyof Clip)[]) : (['speed'] as const);
  const given = fields.filter((field) => clip[field] !== was[field]);
  const isBehind = (part: Clip, before: Clip | undefined) =>
    given.some((field) => part[field] === before?.[field] && !isSame(part[field], clip[field]));
  const parts = partsNotSplitOff(partsOfWhole(now, clip), clip);
  return parts.flatMap((part) => (isBehind(part, film.clips[part.id]) ? part.id : []));
}

/** What captions have in common, and a viewer sees jump where one of them differs. */
const COMMON = ['x', 'y', 'scale', 'text.size', 'text.color'];

/** The other captions beside one that a call has made the first to look different, or to stand elsewhere. */
function unchangedCaptions(film: Project, now: Project, { clip_id }: Args): string[] {
  const clip = entry(now.clips, clip_id);
  const was = clip && film.clips[clip.id];
  if (!was || clip === was) return [];
  const changed = COMMON.filter((path) => settingOf(clip, path) !== settingOf(was, path));
  const isLike = (one: Clip) => (other: Clip) =>
    changed.every((path) => settingOf(other, path) === settingOf(one, path));
  const isCaption = ({ caption, fromSpeech }: Clip) => !!caption || !!fromSpeech;
  const captions = listClips(now.clips).filter((one) => one.trackId === clip.trackId && isCaption(one));
  const others = captions.filter((one) => one !== clip);
  if (!changed.length || !captions.includes(clip) || others.some(isLike(clip))) return [];
  return others.filter(isLike(was)).map(({ id }) => id);
}

/** Whether a clip has another place or size. One that is still outside the frame after that is reported again. */
function isPlacedAnew(clip: Clip, was: Clip): boolean {
  const isMoved = ['x', 'y', 'scale'].some((path) => settingOf(clip, path) !== settingOf(was, path));
  return isMoved || clip.text !== was.text || clip.ui !== was.ui;
}

/** What a model is told besides the answer to its call. `film` is the project before the call. */
export function sideEffectsOf(film: Project, args: Args) {
  const now = project();
  if (now === film) return { unchanged: 'the timeline was so already, and there is no new step to undo' };
  const { width, height } = now;
  const isOtherFrame = width !== film.width || height !== film.height;
  const isOther = (clip: Clip) => clip !== film.clips[clip.id] || isOtherFrame;
  const isNews = (clip: Clip) => {
    const was = film.clips[clip.id];
    return !isOutside(film, was) || isPlacedAnew(clip, was!);
  };
  const outside = listClips(now.clips).filter((clip) => isOther(clip) && isOutside(now, clip) && isNews(clip));
  const parts = unchangedParts(film, now, args);
  const captions = unchangedCaptions(film, now, args);
  const around = newBlackAround(film, now, isOtherFrame);
  const cropped = isOtherFrame ? newlyCropped(film, now) : [];
  const also_cut = now.clips === film.clips ? [] : alsoCut(film, now, args);
  const left = now.clips === film.clips ? [] : leftBehind(film, now);
  const notes = [also_cut.length > 0 && ALSO_CUT, left.length > 0 && `${LEFT_BEHIND}: ${left.join(', ')}`];
  return {
    ...(cropped.length > 0 && { cropped: saidOnce(cropped) }),
    ...(around.length > 0 && { black_around: saidOnce(around) }),
    ...(parts.length > 0 && { other_parts_unchanged: parts }),
    ...(captions.length > 0 && { other_captions_unchanged: captions }),
    ...(isOtherFrame && { frame_is_now: { width, height } }),
    ...(outside.length > 0 && { outside_frame: outside.map(({ id }) => id) }),
    ...(also_cut.length > 0 && { also_cut }),
    ...(isBlackElsewhere(film, now) && blackIn(now)),
    ...noted(notes),
  };
}

/** Whether a talk under which music was lowered is gone, or lies at another moment of the music. */
function hasLostTalk(film: Project, now: Project, music: Clip): boolean {
  const was = film.clips[music.id];
  // Music that was cut itself was cut along with the talk.
  if (!was?.duck || was.duration !== music.duration || was.offset !== music.offset) return false;
  return talkers(film, music.id).some((before) => {
    const talk = flatten(now).clips[before.id];
    const moved = talk ? talk.start - music.start - (before.start - was.start) : Number.POSITIVE_INFINITY;
    const isSame = talk?.duration === before.duration && talk.offset === before.offset && talk.speed === before.speed;
    return !isSame || Math.abs(moved) > TOUCH;
  });
}

/** Lowers ducked music where the talk lies now. `film` is the project before the call. */
export async function keepDucked(film: Project, call: Call): Promise<void> {
  const now = project();
  for (const music of Object.values(now.clips)) {
    const { id, duck } = music;
    if (!duck || !hasLostTalk(film, now, music)) continue;
    await call.wait(prepareDuck(id));
    // Ducking another part of the same music may have included this one.
    if (project().clips[id]?.duck === duck) call.change(() => duckNow(id, duck));
  }
}
