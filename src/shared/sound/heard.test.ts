import { expect, test } from 'vitest';
import { type Clip, createProject, newClip, newTrack, type Project } from '../project.ts';
import { heardClips } from './heard.ts';

const FILE = {
  path: '',
  name: '',
  kind: 'audio',
  duration: 9,
  width: 0,
  height: 0,
  fps: 0,
  codec: '',
  size: 1,
} as const;

/** Two shots with a transition between them, of which the second is zoomed, and a title; all with their sounds. */
function film(change: (project: Project) => void): string[] {
  const project = createProject();
  const tracks = ['title', 'shot', 'sound'].map((id) => ({ ...newTrack(id === 'sound' ? 'audio' : 'visual'), id }));
  const row = (id: string, start: number, more: Partial<Clip>) =>
    newClip({ id, name: id, kind: 'video', trackId: 'shot', start, duration: 4, ...more });
  const clips = [
    row('a', 0, {}),
    row('b', 4, {
      transitionIn: { id: 'blur', duration: 0.5, between: true, soundClip: 'whoosh' },
      wordZoom: { style: 'punch', amount: 20, sound: true, words: [], spans: [], sfx: ['punch'] },
    }),
    row('title', 1, { kind: 'text', trackId: 'title', textSound: { on: true, clips: ['pop'] } }),
    ...['whoosh', 'punch', 'pop'].map((id) => row(id, 4, { kind: 'audio', trackId: 'sound', assetId: 'file' })),
  ];
  Object.assign(project, { tracks, clips: Object.fromEntries(clips.map((clip) => [clip.id, clip])) });
  project.assets.file = { ...FILE, id: 'file', hasAudio: true, hasVideo: false };
  change(project);
  return heardClips(project).map(({ id }) => id);
}

test.each<[string, (project: Project) => void, string[]]>([
  ['all is seen', () => {}, ['whoosh', 'punch', 'pop']],
  ['a shot is switched off', ({ clips }) => Object.assign(clips.b!, { disabled: true }), ['pop']],
  ['its track is hidden', ({ tracks }) => Object.assign(tracks[1]!, { hidden: true }), ['pop']],
  ['a title is switched off', ({ clips }) => Object.assign(clips.title!, { disabled: true }), ['whoosh', 'punch']],
  ['the shot before a transition is gone', ({ clips }) => void delete clips.a, ['punch', 'pop']],
  [
    'it was chosen as an entrance',
    ({ clips }) => {
      delete clips.a;
      clips.b!.transitionIn!.between = false;
    },
    ['whoosh', 'punch', 'pop'],
  ],
])('what was placed for a clip is heard while that is seen: %s', (_, change, heard) => {
  expect(film(change)).toEqual(heard);
});
