/**
 * The frequency bands that sound wave pieces show: how loud each band is in the clips that they follow. The host
 * measures each file once. Until then its clips count as silent.
 */

import { assetUrl, mediaUrl } from '#shared/mediaUrl.ts';
import { fadeGain, isActive, listClips, soundOf } from '#shared/motion/clipTime.ts';
import { footageTime } from '#shared/motion/ramp.ts';
import { clamp01 } from '#shared/numbers.ts';
import { type Asset, type Clip, isHere, type Project } from '#shared/project.ts';
import { WAVE_BANDS, WAVE_FPS } from '#shared/sound/bands.ts';
import { heardClips } from '#shared/sound/heard.ts';
import { footageClipAt } from '#shared/timeline/clipParts.ts';
import { groupGain, owners } from '#shared/timeline/nest.ts';
import { api } from '#window/state/api.ts';
import { createLoader } from './createLoader.ts';

let waveProject: Project | null = null;

/** Sets the flattened project whose sound the waves of the next frames show. */
export function setWaveProject(project: Project): void {
  waveProject = project;
}

async function loadBands(asset: Asset): Promise<Uint8Array | null> {
  const path = await api.makeWave(asset);
  if (!path) return null;
  const answer = await fetch(mediaUrl(path));
  return answer.ok ? new Uint8Array(await answer.arrayBuffer()) : null;
}

/** `WAVE_BANDS` bytes for each thirtieth of a second of a file. If that fails, only an export tries again. */
const waves = createLoader(loadBands, assetUrl);
export const { load: loadWave, onChange: onWavesReady } = waves;

/** Loads the bands that the waves of a flattened project need. For an export, which can't draw again later. */
export async function prepareWaves(project: Project): Promise<void> {
  const sources = listClips(project.clips).flatMap(({ ui }) => (ui?.kind === 'wave' ? [ui.source] : []));
  const clips = sources.flatMap((source) => {
    const clip = source ? project.clips[source] : undefined;
    if (!source || clip?.nest) return heardClips(project);
    return clip ? [soundOf(clip, project.clips)] : [];
  });
  const assets = new Set(clips.flatMap(({ assetId = '' }) => project.assets[assetId] ?? []));
  await Promise.all([...assets].map(loadWave));
}

/**
 * Returns the audible clips at `t` that a wave follows: all of them without a `source`, those inside of a nested
 * sequence, or the part of a cut clip that plays then.
 */
function followedClips(project: Project, heard: Clip[], source: string | undefined, t: number): Clip[] {
  const playing = heard.filter((clip) => [clip, ...owners(project, clip)].every((one) => isActive(one, t)));
  if (!source) return playing;
  const clip = project.clips[source];
  if (!clip) return [];
  if (clip.nest) return playing.filter((one) => owners(project, one).includes(clip));
  const piece = footageClipAt(project, soundOf(clip, project.clips), t);
  return playing.filter(({ id }) => id === piece.id);
}

function bandsAt(project: Project, heard: Clip[], source: string | undefined, t: number): number[] {
  const bands = new Array<number>(WAVE_BANDS).fill(0);
  for (const clip of followedClips(project, heard, source, t)) {
    const asset = project.assets[clip.assetId ?? ''];
    const bytes = isHere(asset) && waves.get(asset);
    if (!bytes) continue;
    // A frame's time can be rounded down a little.
    const first = WAVE_BANDS * Math.floor(footageTime(clip, t) * WAVE_FPS + 1e-6);
    const gain = (Math.min(1, clip.volume) * fadeGain(clip, t) * groupGain(project, clip, t)) / 255;
    for (let band = 0; band < WAVE_BANDS; band++) {
      bands[band] = Math.max(bands[band]!, (bytes[first + band] ?? 0) * gain);
    }
  }
  return bands;
}

/** A made-up sound for galleries, with two beats a second. */
function madeUpBands(t: number): number[] {
  const beat = Math.max(0, Math.sin(4 * Math.PI * t)) ** 3;
  return Array.from({ length: WAVE_BANDS }, (_, band) => {
    const ripple = Math.sin(7 * t + 0.7 * band) * Math.sin(3.1 * t + 0.31 * band);
    return clamp01(0.25 + 0.45 * beat * (1 - band / WAVE_BANDS) + 0.25 * ripple);
  });
}

/**
 * Returns the height of each band at timeline second `t`, 0 to 1, for a wave that follows the clip `source`, or
 * everything that is audible. A peak takes two measurements to fall.
 */
export function waveBands(source: string | undefined, t: number, demo = false): number[] {
  const project = waveProject;
  if (demo || !project) return madeUpBands(t);
  const heard = heardClips(project);
  const [now, before, earlier] = [0, 1, 2].map((back) => bandsAt(project, heard, source, t - back / WAVE_FPS));
  return now!.map((band, i) => Math.max(band, 0.8 * before![i]!, 0.6 * earlier![i]!));
}
