/** What is done with the person of a video: layers that go behind them, words round them, flashes in their shape. */

import { isFootage } from '#shared/layers/kind.ts';
import { DEFAULT_FLASH, DEFAULT_RING, type Flash, type Ring, videoUnder } from '#shared/layers/person.ts';
import { partsEditedTogether } from '#shared/layers/whole.ts';
import { isActive, listClips } from '#shared/motion/clipTime.ts';
import { keyTime } from '#shared/motion/keyframes.ts';
import { timeOfSecond } from '#shared/motion/ramp.ts';
import { snapToFrame } from '#shared/numbers.ts';
import type { Clip, Project } from '#shared/project.ts';
import { isRtl } from '#shared/text/letters.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { editClip, editEach } from '../timeline/clips.ts';
import { changeRecord } from '../timeline/editRecord.ts';

/** The clip whose person a part of a layer goes behind: a cut through the layer has also cut the video under it. */
function personAt(project: Project, layer: Clip, part: Clip, target: string): string {
  return part.id === layer.id ? target : (videoUnder(project, part) ?? target);
}

/**
 * Puts a layer behind the person of a clip, or with "auto" of the video under it. Returns that clip's id; null when
 * there is none, and the layer is in front again.
 */
export function setBehind(id: string, to: string | null): string | null {
  const { project } = get();
  const layer = project.clips[id];
  if (!layer) return null;
  const target = to === 'auto' ? videoUnder(project, layer) : to;
  editEach(partsEditedTogether(project, layer), (clip) => {
    if (target) clip.behind = { target: personAt(project, layer, clip, target) };
    else {
      delete clip.behind;
      delete clip.ring;
    }
  });
  return target;
}

/** Changes the ring that a text's words make around a person; null removes it. */
export function setRing(id: string, patch: Partial<Ring> | null, history = true): void {
  const { project } = get();
  const layer = project.clips[id];
  if (layer?.kind !== 'text') return;
  const target = layer.behind?.target ?? videoUnder(project, layer);
  editEach(
    partsEditedTogether(project, layer),
    (clip) => {
      if (!patch) {
        delete clip.ring;
        return;
      }
      // The words come round in the order in which they are read.
      const speed = DEFAULT_RING.speed * (isRtl(clip.text?.content ?? '') ? -1 : 1);
      clip.ring = { ...DEFAULT_RING, speed, ...clip.ring };
      changeRecord(clip, 'ring', patch);
      if (target) clip.behind ??= { target: personAt(project, layer, clip, target) };
    },
    history,
  );
}

/** Changes the flashes of a video or picture; null takes them away. */
export function setFlash(id: string, patch: Partial<Flash> | null, history = true): void {
  editClip(
    id,
    (clip) => {
      if (!isFootage(clip)) return;
      if (patch) {
        clip.flash = { ...DEFAULT_FLASH, ...clip.flash };
        changeRecord(clip, 'flash', patch);
      } else delete clip.flash;
    },
    history,
  );
}

/** The source time, in whole milliseconds, of the clip's frame that is nearest to `t`. */
function frameTime(clip: Clip, t: number, fps: number): number {
  const frame = Math.min(snapToFrame(t, fps), clipEnd(clip) - 1 / fps);
  return Math.round(keyTime(clip, frame) * 1000) / 1000;
}

function sortedTimes(times: number[]): number[] {
  return [...new Set(times)].sort((a, b) => a - b);
}

/** Adds a flash at the playhead; false when that isn't on the clip. */
export function addFlashAtPlayhead(id: string): boolean {
  const { project, playhead } = get();
  const clip = project.clips[id];
  if (!clip || !isActive(clip, playhead)) return false;
  const times = [...(clip.flash?.times ?? []), frameTime(clip, playhead, project.fps)];
  setFlash(id, { times: sortedTimes(times) });
  return true;
}

/** Puts the clip's flashes on the beats that are marked over it. Returns their number; without any, nothing changes. */
export function flashOnBeats(id: string, which: 'all' | 'strong'): number {
  const { clips, fps } = get().project;
  const clip = clips[id];
  if (!clip) return 0;
  const times = listClips(clips).flatMap((music) => {
    const beats = which === 'strong' ? music.beats?.strong : music.beats?.times;
    return (beats ?? [])
      .map((second) => timeOfSecond(music, second))
      .filter((t) => isActive(music, t) && isActive(clip, t))
      .map((t) => frameTime(clip, t, fps));
  });
  if (times.length) setFlash(id, { times: sortedTimes(times) });
  return times.length;
}
