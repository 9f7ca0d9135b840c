/** What a film sounds like: the list of sounds that the host mixes, from the flattened project. */

import { cardTimeOf, heardCell } from '../layers/cards.ts';
import { loopLength } from '../layers/split.ts';
import type { AudioEntry } from '../media.ts';
import { fadeGain, listClips } from '../motion/clipTime.ts';
import { volumeAt, volumeLine } from '../motion/keyframes.ts';
import { footageTime } from '../motion/ramp.ts';
import type { Asset, Clip, Project } from '../project.ts';
import { groupGain, groupGainVaries, groupWindow, owners } from '../timeline/nest.ts';
import { clipEnd } from '../timeline/tracks.ts';
import { fadeAsKeyframes } from './fades.ts';
import { heardClips } from './heard.ts';

/** The file that is heard in place of a clip's own, by clip id. */
export type CleanedSounds = ReadonlyMap<string, string>;

const NONE: CleanedSounds = new Map();

export function buildAudioList(project: Project, cleaned = NONE): AudioEntry[] {
  const heard = heardClips(project)
    .sort((a, b) => a.start - b.start)
    .map((clip) => (clip.group ? nestedAudio(project, clip, cleaned) : plainAudio(project, clip, cleaned)));
  return [...listClips(project.clips).flatMap((clip) => splitAudio(project, clip)), ...heard].filter(
    (entry) => !!entry,
  );
}

/** The sound of the split-screen cell that was chosen to be heard. Its video loops until the clip ends. */
function splitAudio(project: Project, clip: Clip): (AudioEntry | null)[] {
  const heard = heardCell(project, clip);
  if (!heard) return [];
  const { asset, card } = heard;
  const [from, to] = spanInNests(project, clip);
  const entries = [];
  let offset = cardTimeOf(clip, card, from, asset.duration);
  for (let start = from; to - start > SHORTEST; offset = 0) {
    const end = Math.min(to, start + loopLength(asset.duration) - offset);
    if (end - start > SHORTEST)
      entries.push(soundPart(project, clip, { ...sourceOf(asset), offset, speed: 1 }, start, end));
    start = end;
  }
  return entries;
}

/** Seconds. */
const SHORTEST = 0.02;

type Source = Pick<AudioEntry, 'path' | 'heard' | 'zero'>;

/** The codecs of some pocket recorders. When ffmpeg seeks in such a file, it arrives at another place. */
const UNSEEKABLE = /^adpcm_/;

function sourceOf({ kind, codec, path, proxyPath, heard, clock }: Asset): Source {
  const isUnseekable = kind === 'audio' && UNSEEKABLE.test(codec);
  // The copy that the viewer plays has only the chosen sound, and begins at 0.
  return proxyPath && isUnseekable ? { path: proxyPath } : { path, heard, zero: clock?.read };
}

function clipSource({ assets }: Project, clip: Clip, cleaned: CleanedSounds): Source | null {
  const asset = assets[clip.assetId ?? ''];
  if (!asset || asset.missing) return null;
  const path = cleaned.get(clip.id);
  return path === undefined ? sourceOf(asset) : { path };
}

/** The sound of an audible clip that lies in the open sequence itself. */
export function plainAudio(project: Project, clip: Clip, cleaned = NONE): AudioEntry | null {
  const source = clipSource(project, clip, cleaned);
  if (!source) return null;
  // A clip that was shortened may begin in the middle of its fade.
  const heard = clip.fadeOut > clip.duration ? fadeAsKeyframes(clip, 'fadeOut') : clip;
  const { start, duration, offset, speed, volume, fadeIn, fadeOut } = heard;
  return { ...source, start, duration, offset, speed, volume, volumeLine: volumeLine(heard), fadeIn, fadeOut };
}

/** The part of a clip's sound that the nests around it let through. */
function nestedAudio(project: Project, clip: Clip, cleaned: CleanedSounds): AudioEntry | null {
  const source = clipSource(project, clip, cleaned);
  const [from, to] = spanInNests(project, clip);
  if (!source || to - from < 0.001) return null;
  return soundPart(project, clip, { ...source, offset: footageTime(clip, from), speed: clip.speed }, from, to);
}

/** From when until when both a clip and the nests around it are on. */
export function spanInNests(project: Project, clip: Clip): [from: number, to: number] {
  const [opens, closes] = groupWindow(project, clip);
  return [Math.max(clip.start, opens), Math.min(clipEnd(clip), closes)];
}

/** A part of a clip's sound, as loud as the clip and the nests around it let it be. */
function soundPart(
  project: Project,
  clip: Clip,
  source: Source & Pick<AudioEntry, 'offset' | 'speed'>,
  from: number,
  to: number,
): AudioEntry | null {
  const gainAt = (t: number) => volumeAt(clip, t) * fadeGain(clip, t) * groupGain(project, clip, t);
  const faded = clip.fadeIn > 0 || clip.fadeOut > 0 || !!clip.keys?.volume?.length;
  const cut = from > clip.start || to < clipEnd(clip);
  const bends = [clip, ...owners(project, clip)].flatMap((one) => [one.start + one.fadeIn, clipEnd(one) - one.fadeOut]);
  const line = faded || cut || groupGainVaries(project, clip) ? gainLine(gainAt, from, to, bends) : [];
  const volume = gainAt(from);
  if (volume === 0 && line.every(([, gain]) => gain === 0)) return null;
  return { ...source, start: from, duration: to - from, volume, volumeLine: line, fadeIn: 0, fadeOut: 0 };
}

/** How often the gain is looked at, in seconds. */
const STEP = 0.05;
/** How far the line may be from the gain. */
const UNHEARD = 0.001;

/**
 * The gain between two times as the fewest straight lines: [seconds from the first, gain]. `bends` are the ends of
 * fades.
 */
function gainLine(gainAt: (t: number) => number, from: number, to: number, bends: number[]): [number, number][] {
  const steps = Math.ceil((to - from) / STEP);
  const evenly = Array.from({ length: steps }, (_, i) => ((to - from) * (i + 1)) / steps);
  const within = bends.map((t) => t - from).filter((x) => x > 0 && x < to - from);
  let last: [number, number] = [0, gainAt(from)];
  let before = last;
  /** How steep a line from the last point can be and still be near enough to every gain since. */
  let low = Number.NEGATIVE_INFINITY;
  let high = Number.POSITIVE_INFINITY;
  const line = [last];
  for (const x of [...evenly, ...within].sort((a, b) => a - b)) {
    const gain = gainAt(Math.min(from + x, to - 1e-6));
    const steepness = (gain - last[1]) / (x - last[0]);
    if (steepness < low || steepness > high) {
      line.push(before);
      last = before;
      low = Number.NEGATIVE_INFINITY;
      high = Number.POSITIVE_INFINITY;
    }
    low = Math.max(low, (gain - UNHEARD - last[1]) / (x - last[0]));
    high = Math.min(high, (gain + UNHEARD - last[1]) / (x - last[0]));
    before = [x, gain];
  }
  return [...line, before];
}
