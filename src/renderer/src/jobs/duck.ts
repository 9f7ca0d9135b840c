/** Music that goes down while someone talks on the other clips: points on its volume line, to be changed like any others. */

import { assetUrl } from '#shared/mediaUrl.ts';
import { audibleClips } from '#shared/motion/clipTime.ts';
import { type Keyframe, keyTime } from '#shared/motion/keyframes.ts';
import { putList } from '#shared/motion/keyPaths.ts';
import { snapToFrame } from '#shared/numbers.ts';
import type { Clip, Project } from '#shared/project.ts';
import { DEFAULT_DUCK, type DuckSettings, duckCount, duckPoints } from '#shared/sound/duck.ts';
import { speechRanges } from '#shared/speech/autozoom.ts';
import type { LoudnessLevels } from '#shared/speech/silence.ts';
import { talkThreshold } from '#shared/speech/silenceLevel.ts';
import { clipEnd, type Span } from '#shared/timeline/tracks.ts';
import { loadLevels } from '#window/engine/loaded/levels.ts';
import { get } from '#window/state/core.ts';
import { editClip } from '#window/state/timeline/clips.ts';

type Measured = {
  levels: LoudnessLevels;
  /** What is quieter is a pause, in dB; null where nobody can be told to talk. */
  pause: number | null;
};

/** How loud the talkers' files are, by their addresses: at hand, so that a slider ducks anew with every move. */
const ready = new Map<string, Measured>();

function addressOf({ assets }: Project, { assetId = '' }: Clip): string {
  return assets[assetId] ? assetUrl(assets[assetId]) : '';
}

/** The other clips that are heard along with a clip. Music that is ducked itself is no talk. */
export function talkers(project: Project, id: string): Clip[] {
  const music = project.clips[id];
  if (!music) return [];
  return audibleClips(project).filter(
    (clip) => clip.id !== id && !clip.duck && clip.start < clipEnd(music) && clipEnd(clip) > music.start,
  );
}

/** Whether every talker of a clip has been measured. */
export function duckReady(id: string): boolean {
  const { project } = get();
  return talkers(project, id).every((clip) => ready.has(addressOf(project, clip)));
}

/** Measures the talkers of a clip that haven't been yet; gives how many talkers there are. */
export async function prepareDuck(id: string): Promise<number> {
  const { project } = get();
  const talking = talkers(project, id);
  const measure = async (assetId: string) => {
    const asset = project.assets[assetId]!;
    const address = assetUrl(asset);
    const levels = ready.has(address) ? null : await loadLevels(asset);
    if (levels) ready.set(address, { levels, pause: talkThreshold(levels, DEFAULT_DUCK.threshold) });
  };
  await Promise.all([...new Set(talking.map(({ assetId = '' }) => assetId))].map(measure));
  return talking.length;
}

/** Where the measured talkers of a clip talk, on the timeline. */
export function talkRanges(project: Project, id: string, settings: DuckSettings): Span[] {
  const measured = talkers(project, id).flatMap((clip) => {
    const sound = ready.get(addressOf(project, clip));
    return sound ? [{ clip, ...sound }] : [];
  });
  // Quiet sounds are talk only where nobody talks louder.
  const pauses = measured.flatMap(({ pause }) => pause ?? []);
  const threshold = pauses.length ? Math.min(settings.threshold, Math.max(...pauses)) : settings.threshold;
  return measured.flatMap(({ clip, levels }) => speechRanges(levels, clip, project.fps, { ...settings, threshold }));
}

function volumeKeys(project: Project, clip: Clip, settings: DuckSettings): Keyframe[] {
  const { fps } = project;
  const keys: Keyframe[] = [];
  for (const { tl, v } of duckPoints(talkRanges(project, clip.id, settings), clip, clip.volume, settings)) {
    const t = keyTime(clip, snapToFrame(tl, fps));
    const last = keys.at(-1);
    if (last && t - last.t < 0.5 / fps) last.v = Math.min(last.v, v);
    else keys.push({ t, v, ease: 'linear' });
  }
  return keys;
}

/** Ducks a clip under the talkers that have been measured; gives how many times it goes down. */
export function duckNow(id: string, settings: DuckSettings, history = true): number {
  const { project } = get();
  const clip = project.clips[id];
  if (!clip) return 0;
  const keys = volumeKeys(project, clip, settings);
  editClip(
    id,
    (draft) => {
      // Where nobody talks, a line that was drawn by hand stays.
      if (keys.length || draft.duck) putList(draft, 'volume', keys);
      draft.duck = { ...settings };
    },
    history,
  );
  return keys.length ? duckCount(get().project.clips[id]!) : 0;
}

/** Ducks a clip under all that is said on the others; gives how many times it goes down. */
export async function duckUnderSpeech(id: string, settings?: DuckSettings): Promise<number> {
  await prepareDuck(id);
  return duckNow(id, settings ?? get().project.clips[id]?.duck ?? DEFAULT_DUCK);
}

/** Changes how a clip is ducked, within the gesture or step that runs. */
export async function retuneDuck(id: string, patch: Partial<DuckSettings>): Promise<void> {
  const now = get().project.clips[id]?.duck;
  if (!now) return;
  const settings = { ...now, ...patch };
  if (duckReady(id)) {
    duckNow(id, settings, false);
    return;
  }
  const change = (clip: Clip) => {
    clip.duck = settings;
  };
  editClip(id, change, false);
  const wanted = get().project.clips[id]?.duck;
  await prepareDuck(id);
  // Only for what was asked for last, and not when it was taken back.
  if (wanted && get().project.clips[id]?.duck === wanted) duckNow(id, wanted, false);
}

/** Gives a clip its own volume back. */
export function removeDuck(id: string): void {
  editClip(id, (clip) => {
    delete clip.duck;
    putList(clip, 'volume', undefined);
  });
}
