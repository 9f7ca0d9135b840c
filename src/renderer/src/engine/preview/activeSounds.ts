/** Which clips are heard at a moment and how loud, and which files are needed next. `MediaElements` plays them. */

import { type FileUse, filesOf, heardCell, playingClip } from '#shared/layers/cards.ts';
import { clipsAt, fadeGain, hasSound, isActive, listClips } from '#shared/motion/clipTime.ts';
import { volumeAt } from '#shared/motion/keyframes.ts';
import type { Clip, Project } from '#shared/project.ts';
import { heardClips } from '#shared/sound/heard.ts';
import { groupGain, groupWindow, owners } from '#shared/timeline/nest.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';

const heardByProject = new WeakMap<Project, Set<Clip>>();

/** The same as `heardClips`, which checks every clip. The result is kept as long as the project doesn't change. */
function cachedHeardClips(project: Project): Set<Clip> {
  let clips = heardByProject.get(project);
  if (!clips) {
    clips = new Set(heardClips(project));
    heardByProject.set(project, clips);
  }
  return clips;
}

/** Returns the clips with sound at `t`, and their gain, which is 0 for muted ones. Sound on hidden tracks is heard. */
export function soundsAt(project: Project, t: number): (FileUse & { gain: number })[] {
  const sounds = [];
  for (const clip of clipsAt(project.clips, t)) {
    const cell = heardCell(project, clip);
    const asset = cell?.asset ?? project.assets[clip.assetId ?? ''];
    if (!asset || asset.missing || !(cell || hasSound(clip, asset))) continue;
    if (!owners(project, clip).every((nest) => isActive(nest, t))) continue;
    const isHeard = cell || cachedHeardClips(project).has(clip);
    const gain = isHeard ? volumeAt(clip, t) * fadeGain(clip, t) * groupGain(project, clip, t) : 0;
    sounds.push({ clip: cell ? playingClip(cell, t) : clip, asset, gain });
  }
  return sounds;
}

/** Returns the files of the clips that begin within `ahead` seconds after `t`. */
export function upcomingFiles(project: Project, t: number, ahead: number): (FileUse & { start: number })[] {
  const coming = [];
  for (const clip of listClips(project.clips)) {
    if (clip.start > t + ahead || clipEnd(clip) <= t || clip.disabled) continue;
    const start = Math.max(clip.start, groupWindow(project, clip)[0]);
    if (start <= t || start > t + ahead || start >= clipEnd(clip)) continue;
    for (const use of filesOf(clip, project.assets)) {
      if (!use.asset.missing) coming.push({ ...use, clip: playingClip(use, start), start });
    }
  }
  return coming;
}
