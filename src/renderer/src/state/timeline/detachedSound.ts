/** The sound of a video as a clip of its own: detaching it, and putting it back. */

import { listClips, withClips } from '#shared/motion/clipTime.ts';
import { type Clip, newClip } from '#shared/project.ts';
import { detachedSounds } from '#shared/timeline/clipParts.ts';
import { changeClips } from '#shared/timeline/ripple.ts';
import { cleanupTracks, placeOnSoundTrack, roomsOf } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { edit } from '../history.ts';
import { deselectRemoved, selectedClips } from './clips.ts';

/** Detaches the sound of the selected videos, or puts it back. */
export function toggleDetachAudio(): void {
  const { assets, clips } = get().project;
  const videos = selectedClips().filter((clip) => clip.kind === 'video' && assets[clip.assetId ?? '']?.hasAudio);
  if (!videos.length) return;
  const changes = new Map<string, Clip | null>(videos.map((clip) => [clip.id, { ...clip, detached: !clip.detached }]));
  const joined = new Set(videos.flatMap((video) => (video.detached ? detachedSounds(clips, video) : [])));
  for (const clip of joined.size ? listClips(clips) : []) {
    if (joined.has(clip)) changes.set(clip.id, null);
    else if (clip.detached && detachedSounds(clips, clip).some((sound) => joined.has(sound)))
      changes.set(clip.id, { ...clip, detached: false });
  }
  edit((draft) => {
    changeClips(draft, changes);
    const rooms = roomsOf(listClips(draft.clips));
    const taken = videos.filter((video) => !video.detached);
    const sounds = taken.map((video) => placeOnSoundTrack(draft, rooms, soundOfVideo(video)));
    draft.clips = withClips(draft.clips, sounds);
    cleanupTracks(draft);
  });
  deselectRemoved();
}

/** The sound of a video as a clip that has no track yet. */
function soundOfVideo(video: Clip): Clip {
  const { name, assetId, start, duration, offset, speed, footage, volume, muted, fadeIn, fadeOut } = video;
  const { clean, keys, disabled } = video;
  const heard = { start, duration, offset, speed, volume, muted, fadeIn, fadeOut, ...(clean && { clean }) };
  const line = keys?.volume && { keys: { volume: keys.volume } };
  return newClip({
    kind: 'audio',
    name,
    trackId: '',
    ...(assetId && { assetId }),
    ...(footage !== undefined && { footage }),
    ...(disabled && { disabled }),
    ...heard,
    ...line,
    linkedTo: video.id,
  });
}
