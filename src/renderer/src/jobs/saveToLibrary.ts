/** Saving clips to the user's library, `state/media/library.ts`, with a picture of them. */

import { layerKind } from '#shared/layers/kind.ts';
import type { LibraryItem } from '#shared/library.ts';
import type { Clip, Project } from '#shared/project.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { viewerShot } from '#window/engine/stills.ts';
import { renderText } from '#window/engine/text/renderText.ts';
import { get } from '#window/state/core.ts';
import { keepClips, storableClips } from '#window/state/media/library.ts';

/** In pixels. */
const WIDTH = 320;
const LINE = 1200;
const LARGEST_FONT = 90;

/** A canvas no wider than a card's picture, as a data URL. */
function shrink(canvas: HTMLCanvasElement | OffscreenCanvas): string {
  const scale = Math.min(1, WIDTH / canvas.width);
  const small = document.createElement('canvas');
  small.width = Math.max(1, Math.round(canvas.width * scale));
  small.height = Math.max(1, Math.round(canvas.height * scale));
  const context = small.getContext('2d')!;
  context.imageSmoothingQuality = 'high';
  context.drawImage(canvas, 0, 0, small.width, small.height);
  return small.toDataURL('image/webp', 0.8);
}

/** The viewer's picture when it shows these clips; else the picture of their first file, or of their first text. */
export function thumbFor(
  project: Project,
  clips: readonly Clip[],
  playhead: number,
): Pick<LibraryItem, 'thumb' | 'thumbPath'> {
  const seen = clips.some(({ kind }) => kind !== 'audio');
  const start = Math.min(...clips.map((clip) => clip.start));
  const isShown = seen && playhead >= start && playhead < Math.max(...clips.map(clipEnd));
  const shot = isShown && viewerShot(project, WIDTH);
  if (shot) return { thumb: shrink(shot.canvas) };

  for (const { kind, assetId = '' } of clips) {
    const thumbPath = project.assets[assetId]?.thumb;
    if (kind !== 'audio' && thumbPath) return { thumbPath };
  }
  const text = clips.find((clip) => layerKind(clip) === 'text')?.text;
  if (!text) return {};
  const canvas = document.createElement('canvas');
  renderText({ ...text, fontSize: Math.min(LARGEST_FONT, text.fontSize) }, LINE, 1, canvas);
  return { thumb: shrink(canvas) };
}

/** Saves the picked clips, or those of the ids; returns the new item's id, or null when none of them can be saved. */
export function saveToLibrary(name: string, ids = get().selection): string | null {
  const { project, playhead } = get();
  const clips = storableClips(ids);
  return clips.length > 0 ? keepClips(name, ids, thumbFor(project, clips, playhead)) : null;
}
