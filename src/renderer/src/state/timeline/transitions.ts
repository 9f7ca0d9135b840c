/** Transitions on the cuts between clips, each with its sound. */

import { listClips, withClips } from '#shared/motion/clipTime.ts';
import { TRANSITIONS, type TransitionId } from '#shared/motion/transitions.ts';
import { allFinite, snapToFrame } from '#shared/numbers.ts';
import { type Asset, type Clip, newClip, type Project } from '#shared/project.ts';
import { wavBytes } from '#shared/sound/wav.ts';
import { makeWhoosh } from '#shared/sound/whoosh.ts';
import { areAdjacent, clipBefore } from '#shared/timeline/adjacentClips.ts';
import { changeClips } from '#shared/timeline/ripple.ts';
import { placeOnSoundTrack, roomsOf, trackClips } from '#shared/timeline/tracks.ts';
import { texts } from '#window/i18n/texts/index.ts';
import { api } from '../api.ts';
import { get, isStillOpen } from '../core.ts';
import { edit } from '../history.ts';
import { importNamed } from '../media/media.ts';
import { deselectRemoved } from './clips.ts';

const SOUND_VOLUME = 0.8;

/** The clips of a track that begin at a cut. */
export function cutsOnTrack(project: Project, trackId: string): string[] {
  return trackClips(project, trackId)
    .filter((clip, place, row) => place > 0 && areAdjacent(row[place - 1]!, clip, project.fps))
    .map((clip) => clip.id);
}

/** The length of a transition's sound, in seconds. */
export function soundLength(duration: number): number {
  return Math.round((duration + 0.4) * 100) / 100;
}

const PANS: Partial<Record<TransitionId, { pan: -1 | 1; mark: string }>> = {
  slideLeft: { pan: -1, mark: '-rl' },
  slideRight: { pan: 1, mark: '-lr' },
};

/** Whether a sound file was made for a transition. */
export function isTransitionSound(path: string): boolean {
  return /(^|[\\/])qirvane-[a-z-]+-\d+ms\.wav$/.test(path);
}

/** The media item of a transition's sound; rejects when it can't be written or imported. */
export async function transitionSound(id: TransitionId, duration: number): Promise<string | null> {
  const row = TRANSITIONS.find((one) => one.id === id);
  if (!row) return null;
  const { pan, mark } = PANS[id] ?? { pan: 0, mark: '' };
  const length = soundLength(duration);
  const name = `qirvane-${row.sound}${mark}-${Math.round(length * 1000)}ms.wav`;
  const path = await api.writeSfx(name, wavBytes(makeWhoosh(row.sound, length, pan)));
  const assetId = await importNamed(path, texts(get().lang)('sfx_whoosh'));
  if (!assetId) throw new Error(`The transition’s sound could not be imported: ${name}`);
  return assetId;
}

/** The sound clip of a transition, centred on its cut. It has no track yet. */
function soundAtCut(cut: number, asset: Asset, duration: number, fps: number): Clip {
  const length = Math.min(asset.duration, soundLength(duration));
  const want = cut - length / 2;
  const start = snapToFrame(want, fps);
  const offset = Math.max(0, start - want);
  return newClip({
    kind: 'audio',
    name: 'Whoosh',
    trackId: '',
    assetId: asset.id,
    start,
    duration: Math.max(1 / fps, length - offset),
    offset,
    volume: SOUND_VOLUME,
  });
}

/** Puts a transition at the start of each clip, or removes theirs; one undo step, sounds included. */
export async function setTransitions(
  clipIds: string[],
  id: TransitionId | null,
  duration: number,
  sound: boolean,
): Promise<void> {
  if (!allFinite(duration)) return;
  const before = get().project;
  const soundId = id && sound ? await transitionSound(id, duration) : null;
  if (!isStillOpen(before)) return;
  const { project } = get();
  const asset = soundId ? project.assets[soundId] : undefined;
  const clips = [...new Set(clipIds)].flatMap((clipId) => project.clips[clipId] ?? []);
  const old = new Set(clips.map((clip) => clip.transitionIn?.soundClip).filter((clipId) => clipId !== undefined));

  edit((draft) => {
    const changes = new Map<string, Clip | null>();
    const rooms = roomsOf(listClips(project.clips).filter((clip) => !old.has(clip.id)));
    const sounds: Clip[] = [];
    for (const { transitionIn, ...clip } of clips) {
      const made = id && asset && placeOnSoundTrack(draft, rooms, soundAtCut(clip.start, asset, duration, draft.fps));
      if (made) sounds.push(made);
      const between = !!clipBefore(project, clip);
      changes.set(
        clip.id,
        id ? { ...clip, transitionIn: { id, duration, between, ...(made && { soundClip: made.id }) } } : clip,
      );
    }
    for (const clipId of old) changes.set(clipId, null);
    changeClips(draft, changes);
    draft.clips = withClips(draft.clips, sounds);
  });
  deselectRemoved();
}
