/**
 * What a call has done besides what it was asked for, which a model can't see: black around a picture, clips outside
 * the frame, music that skips. It is told with the answer (`sideEffectsOf`), or put right (`keepDucked`).
 */

import { isSame } from '#shared/isSame.ts';
import { isFootage, layerKind, traitsOf } from '#shared/layers/kind.ts';
import { partsNotSplitOff, partsOfWhole } from '#shared/layers/whole.ts';
import { clipsAt, listClips } from '#shared/motion/clipTime.ts';
import { stretchOf } from '#shared/motion/keyframes.ts';
import { type Clip, type Project, projectDuration } from '#shared/project.ts';
import { totalLength } from '#shared/speech/silence.ts';
import { lineName } from '#shared/text/lines.ts';
import { blackStretches } from '#shared/timeline/black.ts';
import { originalId } from '#shared/timeline/clipParts.ts';
import { flatten } from '#shared/timeline/nest.ts';
import { belongsToOther } from '#shared/timeline/ripple.ts';
import { TOUCH } from '#shared/timeline/tracks.ts';
import { duckNow, prepareDuck, talkers } from '#window/jobs/sound/duck.ts';
import { layerSizeIn, seenSizeIn } from '#window/state/layers/frameChange.ts';
import { settingOf } from '#window/state/store.ts';
import { blackIn } from './placing.ts';
import { type Args, type Call, entry, project, r2, textsOf } from './tool.ts';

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
  return listClips(film.clips).filter((clip) => {
    if (!isFootage(clip) || settingOf(clip, 'scale') < 1 || coversFrame(film, clip)) return false;
    return !clipsAt(film.clips, clip.start + clip.duration / 2).some((other) => coversFrame(film, other));
  });
}

/** The clips around which a call has left black, each with the scale at which it fills the frame. */
function newBlackAround(film: Project, now: Project) {
  const before = new Set(footageWithBlackAround(film).map(({ id }) => id));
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

/** A clip with all the parts that cuts have left of it. */
type Whole = { clip: Clip; parts: number; seconds: number };

/** All clips of a film, by the id of the clip that their parts were cut from. */
function wholesIn({ clips }: Project): Map<string, Whole> {
  const wholes = new Map<string, Whole>();
  for (const clip of listClips(clips)) {
    const { parts, seconds } = wholes.get(originalId(clip)) ?? { parts: 0, seconds: 0 };
    wholes.set(originalId(clip), { clip, parts: parts + 1, seconds: seconds + clip.duration });
  }
  return wholes;
}

const ALSO_CUT =
  'what is in also_cut lay over the time that was taken out and lost it too: music skips there (a voice that was recorded along stays in step), and a title is short or gone. Put it in anew where that is wrong';

/**
 * Music that now skips, and titles that have lost most of their time, after a call took time out of the film. Clips
 * that the call named aren't among them.
 */
function alsoCut(film: Project, now: Project, args: Args) {
  if (projectDuration(now) >= projectDuration(film)) return {};
  const belongs = belongsToOther(film.clips);
  const named = [args.clip_id, ...textsOf(args.clip_ids)].map((id) => entry(film.clips, id));
  const wholes = wholesIn(now);
  const also_cut = Array.from(wholesIn(film), ([seed, { clip, parts, seconds }]) => {
    const left = wholes.get(seed) ?? { clip, parts: 0, seconds: 0 };
    const isLost = clip.kind === 'audio' ? left.parts > parts : left.seconds < seconds / 2;
    if (!isLost || isFootage(clip) || belongs(clip) || named.some((one) => one && originalId(one) === seed)) return [];
    const name = lineName(clip.text?.content ?? '') || clip.name;
    return { clip_id: left.clip.id, name, seconds_left: r2(left.seconds) };
  }).flat();
  return also_cut.length > 0 ? { also_cut, note: ALSO_CUT } : {};
}

/** The other parts of a cut clip when a call has changed only one of them: on screen they look like one clip. */
function unchangedParts(film: Project, now: Project, { clip_id }: Args): string[] {
  const clip = entry(now.clips, clip_id);
  const was = clip && film.clips[clip.id];
  if (!was || clip === was) return [];
  // Each part has its own time, but one speed.
  const isMoved = clip.start !== was.start || clip.duration !== was.duration;
  const fields: (keyof Clip)[] = isMoved ? ['speed'] : (Object.keys(clip) as (keyof Clip)[]);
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

function blackLength(film: Project): number {
  return r2(totalLength(blackStretches(film)));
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
  const around = newBlackAround(film, now);
  const cropped = isOtherFrame ? newlyCropped(film, now) : [];
  return {
    ...(cropped.length > 0 && { cropped }),
    ...(around.length > 0 && { black_around: around }),
    ...(parts.length > 0 && { other_parts_unchanged: parts }),
    ...(captions.length > 0 && { other_captions_unchanged: captions }),
    ...(isOtherFrame && { frame_is_now: { width, height } }),
    ...(outside.length > 0 && { outside_frame: outside.map(({ id }) => id) }),
    ...(now.clips !== film.clips && alsoCut(film, now, args)),
    ...(blackLength(now) !== blackLength(film) && blackIn(now)),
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
