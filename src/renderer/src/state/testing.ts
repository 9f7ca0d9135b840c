/** For tests: a bridge whose host has nothing, to be given answers one by one. Import it before the store. */

import type { Bridge } from '#shared/bridge.ts';
import { type Asset, type Clip, createProject, newClip, type Project } from '#shared/project.ts';

const SIZE = 1000;

/** Every file exists, with the size that `asset` has. */
const fileStates: Bridge['fileStates'] = async (paths) => paths.map(() => ({ size: SIZE, modified: 0 }));

const values = { platform: 'linux', isTest: true, fileStates };

/** Members set here answer; every other request answers nothing. */
export const host: Partial<Bridge> = {};

function member(_: Bridge, name: keyof Bridge): unknown {
  if (name in values) return host[name] ?? values[name as keyof typeof values];
  return host[name] ?? (name.startsWith('on') ? () => () => {} : async () => null);
}

globalThis.zaverel = new Proxy({} as Bridge, { get: (target, name) => member(target, name as keyof Bridge) });

export function asset(given: Partial<Asset> & Pick<Asset, 'id'>): Asset {
  const path = `/media/${given.id}.mp4`;
  return {
    path,
    name: `${given.id}.mp4`,
    kind: 'video',
    duration: 10,
    width: 1280,
    height: 720,
    fps: 30,
    hasAudio: true,
    hasVideo: true,
    codec: 'h264',
    size: SIZE,
    clock: { played: 0, read: 0 },
    ...given,
  };
}

type Placed = Partial<Clip> & Pick<Clip, 'id' | 'start' | 'duration'>;

/** A project with a clip on its visual track for each row, or on the track the row names. */
export function projectWith(clips: Placed[]): Project {
  const project = createProject('Test');
  const trackId = project.tracks[0]!.id;
  for (const clip of clips) project.clips[clip.id] = newClip({ kind: 'video', name: clip.id, trackId, ...clip });
  return project;
}
