/** Effects with the person in a picture: words that go round them, flashes in their shape, layers behind them. */

import { activeVisual, listClips } from '../motion/clipTime.ts';
import { timeOfSecond } from '../motion/ramp.ts';
import type { Clip, Project } from '../project.ts';
import { footageClipAt } from '../timeline/clipParts.ts';
import { clipEnd, TOUCH } from '../timeline/tracks.ts';
import { isFootage } from './kind.ts';

export type Ring = {
  size: number;
  tilt: number;
  /** Turns per second. */
  speed: number;
  /** Degrees. */
  start: number;
  repeat: boolean;
  back: 'top' | 'bottom';
};

export type Flash = {
  color: string;
  /** Seconds of the clip's own file. */
  times: number[];
  frames: number;
  style: 'fill' | 'outline';
  glow: number;
};

export const DEFAULT_RING: Ring = { size: 0.22, tilt: 0.3, speed: 0.2, start: 0, repeat: true, back: 'top' };
export const DEFAULT_FLASH: Flash = { color: '#ffffff', times: [], frames: 3, style: 'fill', glow: 0.5 };

type Lanes = Pick<Project, 'clips' | 'tracks'>;

/**
 * The clip whose person is in front of a layer at `t`: the clip that the layer names, or the part of it that shows
 * then. Without one, it is the video or picture under the layer.
 */
export function clipInFront(project: Lanes, layer: Clip, t: number): Clip | undefined {
  if (!layer.behind) return undefined;
  const visible = activeVisual(project, t).filter((clip) => clip.group === layer.group);
  const place = visible.findIndex(({ id }) => id === layer.id);
  if (place < 0) return undefined;
  const named = project.clips[layer.behind.target];
  const own = named && footageClipAt(project, named, t);
  if (own && visible.some(({ id }) => id === own.id)) return own;
  const under = visible.slice(0, place).filter(isFootage);
  return under.findLast(({ kind }) => kind === 'video') ?? under.at(-1);
}

const fronts = new WeakMap<Project['clips'], { tracks: Project['tracks']; found: Set<string> }>();

/** The ids of the clips whose person is in front of a layer. They are remembered, since every clip is asked about. */
function clipsInFront(project: Lanes): Set<string> {
  const { clips, tracks } = project;
  const known = fronts.get(clips);
  if (known?.tracks === tracks) return known.found;
  const found = new Set<string>();
  const footage = listClips(clips).filter(isFootage);
  for (const layer of listClips(clips)) {
    if (!layer.behind) continue;
    const isDuring = (t: number) => t >= layer.start && t < clipEnd(layer) - TOUCH;
    const changes = footage.flatMap((clip) => [clip.start, clipEnd(clip)]).filter(isDuring);
    for (const t of new Set([layer.start, ...changes])) {
      const front = clipInFront(project, layer, t);
      if (front) found.add(front.id);
    }
  }
  fronts.set(clips, { tracks, found });
  return found;
}

/** Whether the people of the clip have to be cut out, for its flashes or for a layer behind them. */
export function needsPerson(project: Lanes, clip: Clip): boolean {
  if (!isFootage(clip) || clip.chroma) return false;
  if (clip.flash?.times.length) return true;
  return clipsInFront(project).has(clip.id);
}

/** Flash times are stored in whole milliseconds, so a frame's own time can lie half of one before them. */
const ROUNDING = 0.0005;

/** Whether a flash of the clip shows at `t`, in timeline seconds. */
export function flashOn(clip: Clip, t: number, fps: number): boolean {
  if (!clip.flash) return false;
  const length = Math.max(1, clip.flash.frames) / fps;
  return clip.flash.times.some((time) => {
    const since = t - timeOfSecond(clip, time - ROUNDING) + TOUCH;
    return since >= 0 && since < length;
  });
}

/** The video or picture that a layer goes behind by default: of those on lower tracks, the one it overlaps longest. */
export function videoUnder(project: Lanes, layer: Clip): string | null {
  const depth = ({ trackId }: Clip) => project.tracks.findIndex(({ id }) => id === trackId);
  const layerDepth = depth(layer);
  let longest = TOUCH;
  let found: string | null = null;
  for (const clip of listClips(project.clips)) {
    if (!isFootage(clip) || clip.nest || depth(clip) <= layerDepth) continue;
    const overlap = Math.min(clipEnd(clip), clipEnd(layer)) - Math.max(clip.start, layer.start);
    if (overlap <= longest) continue;
    longest = overlap;
    found = clip.id;
  }
  return found;
}
