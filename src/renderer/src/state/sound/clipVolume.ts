/** The volume of clips, and short fades that make their cuts inaudible. */

import type { Clip, Project } from '#shared/project.ts';
import { MAX_VOLUME } from '#shared/sound/duck.ts';
import { partsAsLoud } from '#shared/sound/heardAsOne.ts';
import { get } from '../core.ts';
import { inOneStep } from '../history.ts';
import { clipsById, editEach, selectedClips } from '../timeline/clips.ts';

/** The undo step of the last nudges, and what was picked: a key that is held would fill the whole history otherwise. */
let lastNudge: { step: Project | null; selection: string[] } = { step: null, selection: [] };

export function nudgeVolume(db: number): void {
  const { selection, project } = get();
  const picked = selectedClips().filter((clip) => clip.kind === 'audio' || clip.kind === 'video');
  const heard = [...new Set(picked.flatMap((clip) => partsAsLoud(project, clip)))];
  if (!heard.length) return;
  const louder = (volume: number) => Math.min(MAX_VOLUME, Math.max(0, volume * 10 ** (db / 20)));
  const nudge = () =>
    editEach(heard, (clip) => {
      clip.volume = louder(clip.volume);
      // If a clip has a volume line, only that is heard.
      for (const key of clip.keys?.volume ?? []) key.v = louder(key.v);
    });
  lastNudge = { step: inOneStep(nudge, lastNudge.selection === selection ? lastNudge.step : null), selection };
}

/** The part of cut music that fades in or out: the first or the last one. */
export function fadedPart(project: Project, clip: Clip, side: 'fadeIn' | 'fadeOut'): Clip {
  return partsAsLoud(project, clip).at(side === 'fadeIn' ? 0 : -1) ?? clip;
}

/** The longest fade of a clip: half its length. The last part of cut music can be short, and fades as a whole. */
export function longestFade(project: Project, clip: Clip): number {
  const length = partsAsLoud(project, clip).reduce((sum, { duration }) => sum + duration, 0);
  return Math.min(clip.duration, length / 2);
}

export function setMuted(id: string, on: boolean): void {
  const { project } = get();
  const clip = project.clips[id];
  if (!clip) return;
  editEach(partsAsLoud(project, clip), (part) => {
    part.muted = on;
  });
}

/** Adds short fades at both ends of clips with sound; longer ones stay. Returns how many clips have changed. */
export function smoothCuts(ids: string[], seconds: number): number {
  const { assets } = get().project;
  const heard = clipsById(ids).filter(
    ({ kind, assetId = '' }) => (kind === 'video' || kind === 'audio') && assets[assetId]?.hasAudio,
  );
  const short = heard.filter(
    ({ duration, fadeIn, fadeOut }) => Math.min(fadeIn, fadeOut) < Math.min(seconds, duration / 4),
  );
  editEach(short, (clip) => {
    const fade = Math.min(seconds, clip.duration / 4);
    clip.fadeIn = Math.max(clip.fadeIn, fade);
    clip.fadeOut = Math.max(clip.fadeOut, fade);
  });
  return short.length;
}
