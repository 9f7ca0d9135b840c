/** What is done with the person of a video: layers that go behind them, words round them, flashes in their shape. */

import { isFootage } from '#shared/layers/kind.ts';
import { DEFAULT_FLASH, DEFAULT_RING, type Flash, type Ring, videoUnder } from '#shared/layers/person.ts';
import { partsEditedTogether } from '#shared/layers/whole.ts';
import { isActive, listClips, placed, withClips } from '#shared/motion/clipTime.ts';
import { keyTime, stretchOf } from '#shared/motion/keyframes.ts';
import { timeOfSecond } from '#shared/motion/ramp.ts';
import { snapToFrame } from '#shared/numbers.ts';
import { type Clip, newTrack, type Project, type Track } from '#shared/project.ts';
import { isRtl } from '#shared/text/letters.ts';
import { clipEnd, clipOverlaps, isFree, trackClips } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { edit, inOneStep } from '../history.ts';
import { editClip, editEach } from '../timeline/clips.ts';
import { changeRecord } from '../timeline/editRecord.ts';
import { seenSizeIn } from './frameChange.ts';

/** The clip whose person a part of a layer goes behind: a cut through the layer has also cut the video under it. */
function personAt(project: Project, layer: Clip, part: Clip, target: string): string {
  return part.id === layer.id ? target : (videoUnder(project, part) ?? target);
}

/** Whether two clips lie over each other in the picture, halfway through the time that they share. */
function overlapInPicture(project: Project, one: Clip, other: Clip): boolean {
  const t = (Math.max(one.start, other.start) + Math.min(clipEnd(one), clipEnd(other))) / 2;
  const boxOf = (clip: Clip) => {
    const place = placed(project, clip, t);
    const { width, height } = seenSizeIn(project, clip);
    return { ...place, width: width * place.scale * stretchOf(place), height: height * place.scale };
  };
  const [a, b] = [boxOf(one), boxOf(other)];
  return 2 * Math.abs(a.x - b.x) < a.width + b.width && 2 * Math.abs(a.y - b.y) < a.height + b.height;
}

/**
 * Moves a layer that goes behind a person under what lies between the two. Otherwise that would be behind them too: a
 * person is drawn over all that is under such a layer. Nothing but captions may come to cover it.
 */
function moveUnderOthers(id: string, target: string): void {
  const { project } = get();
  const { tracks, clips } = project;
  const place = (clip: string) => tracks.findIndex((track) => track.id === clips[clip]?.trackId);
  const top = place(id);
  if (tracks[top]?.locked) return;
  const parts = partsEditedTogether(project, clips[id]!).filter(({ trackId }) => trackId === tracks[top]?.id);

  const passed: Track[] = [];
  /** How many of these tracks the layer has to go under. */
  let under = 0;
  for (const track of tracks.slice(top + 1, Math.max(0, place(target)))) {
    const meetings = parts.flatMap((part) =>
      trackClips(project, track.id)
        .filter((other) => clipOverlaps(other, part.start, clipEnd(part)))
        .map((other) => ({ part, other })),
    );
    if (meetings.some(({ part, other }) => !other.caption && overlapInPicture(project, part, other))) break;
    passed.push(track);
    if (meetings.some(({ other }) => !other.behind)) under = passed.length;
  }
  if (!under) return;

  edit((draft) => {
    const isOpen = ({ id: trackId, locked, hidden }: Track) =>
      !locked &&
      !hidden &&
      !trackClips(project, trackId).some(isFootage) &&
      parts.every((part) => isFree(project, trackId, part.start, clipEnd(part)));
    let track = passed.slice(under).find(isOpen);
    if (!track) {
      track = newTrack('visual');
      draft.tracks = tracks.toSpliced(top + 1 + under, 0, track);
    }
    const { id: trackId } = track;
    draft.clips = withClips(
      clips,
      parts.map((part) => ({ ...part, trackId })),
    );
  });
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
  inOneStep(() => {
    editEach(partsEditedTogether(project, layer), (clip) => {
      if (target) clip.behind = { target: personAt(project, layer, clip, target) };
      else {
        delete clip.behind;
        delete clip.ring;
      }
    });
    if (target) moveUnderOthers(id, target);
  });
  return target;
}

/** Changes the ring that a text's words make around a person; null removes it. */
export function setRing(id: string, patch: Partial<Ring> | null, history = true): void {
  const { project } = get();
  const layer = project.clips[id];
  if (layer?.kind !== 'text') return;
  const target = patch && !layer.behind ? videoUnder(project, layer) : null;
  if (target) {
    inOneStep(() => {
      setBehind(id, target);
      setRing(id, patch);
    });
    return;
  }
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
