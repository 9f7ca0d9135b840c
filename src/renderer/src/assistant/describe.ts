/** The open sequence as models read it. */

import { shows } from '#shared/layers/kind.ts';
import { type Clip, type Project, projectDuration } from '#shared/project.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { get } from '#window/state/store.ts';
import { r2 } from './tool.ts';

/** What doesn't apply to a clip is left out. */
function describeClip(clip: Clip) {
  const { id, kind, name, trackId, start, duration, assetId, offset, speed, volume, text, icon, transitionIn } = clip;
  const isHeard = kind === 'video' || kind === 'audio';
  const isWritten = text && !shows(clip, 'carousel') && !shows(clip, 'split');
  return {
    id,
    kind,
    name,
    track: trackId,
    start: r2(start),
    end: r2(clipEnd(clip)),
    duration: r2(duration),
    ...(assetId && { media_id: assetId, file_from: r2(offset), file_to: r2(offset + duration * speed) }),
    ...(speed !== 1 && { speed }),
    ...(isHeard && { volume: r2(volume) }),
    ...(isWritten && { text: text.content }),
    ...(shows(clip, 'caption') && { caption: true }),
    ...(icon && { icon: icon.name }),
    ...(shows(clip, 'carousel') && { carousel: clip.carousel.items.length }),
    ...(transitionIn && { transition_in: transitionIn.id }),
    ...(clip.color?.lut && { look: clip.color.lut.name }),
    ...(clip.disabled && { disabled: true }),
  };
}

export function describe(project: Project) {
  const { name, width, height, fps, tracks, clips, markers = [], rangeIn = null, rangeOut = null } = project;
  const { playhead, selection } = get();
  const places = new Map(tracks.map(({ id }, index) => [id, index]));
  const place = ({ trackId }: Clip) => places.get(trackId) ?? 0;
  const inOrder = Object.values(clips).sort((a, b) => place(a) - place(b) || a.start - b.start);
  return {
    name,
    width,
    height,
    fps,
    duration: r2(projectDuration(project)),
    playhead: r2(playhead),
    selection,
    tracks: tracks.map(({ id, kind, muted, hidden, locked }, index) => ({ id, index, kind, muted, hidden, locked })),
    clips: inOrder.map(describeClip),
    markers,
    range: rangeIn === null && rangeOut === null ? null : { in: rangeIn, out: rangeOut },
  };
}
