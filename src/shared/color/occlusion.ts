/** What a clip does with its colour key and its person: the green screen, rings, flashes, and layers behind someone. */

import type { Clip, Project } from '../project.ts';
import { clipEnd, TOUCH } from '../tracks.ts';
import { cbcr, clamp01, hexRgb01 } from './rgb.ts';

export type ChromaKey = { color: string; strength: number; soft: number; spill: number };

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

export const CHROMA_GREEN = '#22b14c';
export const CHROMA_BLUE = '#1f4fd6';

export const DEFAULT_CHROMA: ChromaKey = { color: CHROMA_GREEN, strength: 0.4, soft: 0.3, spill: 0.6 };
export const DEFAULT_RING: Ring = { size: 0.22, tilt: 0.3, speed: 0.2, start: 0, repeat: true, back: 'top' };
export const DEFAULT_FLASH: Flash = { color: '#ffffff', times: [], frames: 3, style: 'fill', glow: 0.5 };

/** What the shader keys a screen out with. */
export type ChromaParams = {
  /** The channel in which the screen's colour stands out: 0 red, 1 green, 2 blue, -1 none. */
  dom: number;
  cb: number;
  cr: number;
  /** Colours nearer than this are removed. */
  tol: number;
  /** Beyond `tol`, the distance over which the edge fades. */
  soft: number;
  spill: number;
};

export function chromaParams(key: ChromaKey): ChromaParams {
  const rgb = hexRgb01(key.color);
  const [cb, cr] = cbcr(...rgb);
  const top = Math.max(...rgb);
  const channel = rgb.indexOf(top);
  const next = Math.max(...rgb.filter((_, i) => i !== channel));
  return {
    dom: top - next > 0.08 ? channel : -1,
    cb,
    cr,
    tol: 0.02 + 0.28 * clamp01(key.strength),
    soft: 0.005 + 0.2 * clamp01(key.soft),
    spill: clamp01(key.spill),
  };
}

function hasPicture(clip: Clip): boolean {
  return clip.kind === 'video' || clip.kind === 'image';
}

/** Whether the people of the clip have to be cut out, for its flashes or for a layer behind them. */
export function needsPerson(project: Pick<Project, 'clips'>, clip: Clip): boolean {
  if (!hasPicture(clip) || clip.chroma) return false;
  if (clip.flash?.times.length) return true;
  return Object.values(project.clips).some(({ behind }) => behind?.target === clip.id);
}

/** Flash times are stored in whole milliseconds, so a frame's own time can lie half of one before them. */
const ROUNDING = 0.0005;

/** Whether a flash of the clip shows at `t`, in timeline seconds. */
export function flashOn(clip: Clip, t: number, fps: number): boolean {
  if (!clip.flash) return false;
  const length = Math.max(1, clip.flash.frames) / fps;
  const early = ROUNDING / clip.speed + 1e-6;
  return clip.flash.times.some((time) => {
    const since = t - (clip.start + (time - clip.offset) / clip.speed) + early;
    return since >= 0 && since < length;
  });
}

/** The video or picture that a layer goes behind by default: of those on lower tracks, the one it overlaps longest. */
export function videoUnder(project: Pick<Project, 'clips' | 'tracks'>, layer: Clip): string | null {
  const depth = ({ trackId }: Clip) => project.tracks.findIndex(({ id }) => id === trackId);
  const layerDepth = depth(layer);
  let longest = TOUCH;
  let found: string | null = null;
  for (const clip of Object.values(project.clips)) {
    if (!hasPicture(clip) || clip.nest || depth(clip) <= layerDepth) continue;
    const overlap = Math.min(clipEnd(clip), clipEnd(layer)) - Math.max(clip.start, layer.start);
    if (overlap <= longest) continue;
    longest = overlap;
    found = clip.id;
  }
  return found;
}
