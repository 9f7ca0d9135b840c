/** The beats of a recording, as markers on all clips that play it. */

import type { Clip } from '#shared/project.ts';
import type { ClipBeats } from '#shared/sound/beats.ts';
import { partsOfRecording } from '#shared/sound/heardAsOne.ts';
import { api } from '../api.ts';
import { get } from '../core.ts';
import { editEach } from '../timeline/clips.ts';

/**
 * Finds the beats of a clip and stores them on it. Returns the beats per minute; 0 when there is no clear beat, and
 * nothing is stored.
 */
export async function analyzeBeats(id: string, history = true): Promise<number> {
  const { clips, assets } = get().project;
  const asset = assets[clips[id]?.assetId ?? ''];
  if (!asset?.hasAudio) return 0;
  const found = await api.makeBeats(asset);
  // The clip may have gone, or have another file by now.
  if (!found?.times.length || get().project.clips[id]?.assetId !== asset.id) return 0;
  const { bpm, times, strong } = found;
  const keep = (clip: Clip) => {
    clip.beats = { bpm, times, strong, show: clip.beats?.show ?? 'all' };
  };
  editEach(partsOfRecording(get().project, id), keep, history);
  return bpm;
}

export function setBeatShow(id: string, show: ClipBeats['show']): void {
  editEach(partsOfRecording(get().project, id), ({ beats }) => {
    if (beats) beats.show = show;
  });
}

export function removeBeats(id: string): void {
  editEach(partsOfRecording(get().project, id), (clip) => {
    delete clip.beats;
  });
}
