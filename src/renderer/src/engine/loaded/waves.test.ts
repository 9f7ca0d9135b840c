import '#window/state/testing.ts';
import { afterEach, expect, test, vi } from 'vitest';
import type { Clip } from '#shared/project.ts';
import { WAVE_BANDS } from '#shared/sound/bands.ts';
import { flatten } from '#shared/timeline/nest.ts';
import { get, set } from '#window/state/core.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';
import { updateClip } from '#window/state/timeline/clips.ts';
import { nestSelection } from '#window/state/timeline/sequences.ts';
import { select } from '#window/state/view.ts';
import { onWavesReady, prepareWaves, setWaveProject, waveBands } from './waves.ts';

afterEach(() => vi.unstubAllGlobals());

/** A file of ten seconds whose bands all stand at 25 times its second. */
const RISING = Uint8Array.from({ length: 300 * WAVE_BANDS }, (_, i) => 25 * Math.floor(i / WAVE_BANDS / 30));

type Placed = Partial<Clip> & Pick<Clip, 'id' | 'start' | 'duration'>;

function heard(clips: Placed[], file = 'song') {
  const project = projectWith(clips.map((clip) => ({ assetId: file, ...clip })));
  project.assets = { [file]: asset({ id: file }), quiet: asset({ id: 'quiet' }) };
  return project;
}

/** The bytes that the bands stand at; they are all the same. */
function at(t: number, source?: string): number {
  const bands = waveBands(source, t);
  expect(new Set(bands).size).toBe(1);
  return Math.round(255 * bands[0]!);
}

test('a wave stands as high as what is heard, and follows a clip through its cuts', async () => {
  host.makeWave = async ({ id }) => (id === 'song' ? '/cache/song' : null);
  vi.stubGlobal('fetch', async () => new Response(RISING));
  const project = heard([
    { id: 'a', start: 0, duration: 4 },
    { id: 'b', start: 4, duration: 4, offset: 6 },
    { id: 'half', start: 10, duration: 2, offset: 4, volume: 0.5, fadeIn: 1 },
    { id: 'fast', start: 20, duration: 4, speed: 2 },
    { id: 'muted', start: 30, duration: 4, offset: 5, muted: true },
    { id: 'taken', start: 40, duration: 4, offset: 5, detached: true },
    { id: 'sound', start: 40, duration: 4, offset: 5, kind: 'audio', linkedTo: 'taken' },
    { id: 'lost', start: 50, duration: 4, offset: 5, assetId: 'quiet' },
  ]);
  project.clips.wave = {
    ...project.clips.a!,
    id: 'wave',
    kind: 'text',
    assetId: undefined,
    ui: { kind: 'wave' } as Clip['ui'],
  };
  setWaveProject(project);
  const arrived = vi.fn();
  onWavesReady(arrived);
  expect(at(3.5)).toBe(0);
  await prepareWaves(project);
  expect(arrived).toHaveBeenCalledTimes(2);

  expect([at(3.5), at(4.5), at(9)]).toEqual([75, 150, 0]);
  // After the cut, its second half stands in for the clip that was picked.
  expect([at(3.5, 'a'), at(4.5, 'a'), at(4.5, 'gone'), at(11.5, 'b')]).toEqual([75, 150, 0, 63]);
  expect([at(10.5), at(11.5), at(22.25), at(31), at(41), at(41, 'taken'), at(51)]).toEqual([
    25, 63, 100, 0, 150, 150, 0,
  ]);
  // A peak falls in three steps.
  expect([at(7.99), at(8.02), at(8.05), at(8.1)]).toEqual([225, 180, 135, 0]);
});

test('a wave goes on following a clip that is put into a nest, as far as that is heard', async () => {
  host.makeWave = async () => '/cache/song';
  vi.stubGlobal('fetch', async () => new Response(RISING));
  const project = heard([
    { id: 'voice', start: 0, duration: 8 },
    { id: 'music', start: 0, duration: 8, offset: 2 },
    { id: 'wave', start: 0, duration: 8, kind: 'text', ui: { kind: 'wave', source: 'voice' } as Clip['ui'] },
  ]);
  set({ project });
  select(['voice']);
  nestSelection();
  const [nest = ''] = get().selection;
  const source = get().project.clips.wave?.ui?.source;
  const shown = async () => {
    const flat = flatten(get().project);
    setWaveProject(flat);
    await prepareWaves(flat);
  };
  await shown();
  expect([at(3.5, source), at(3.5)]).toEqual([75, 125]);

  updateClip(nest, { duration: 4, volume: 0.5 });
  await shown();
  expect([at(3.5, source), at(5.5, source)]).toEqual([38, 0]);
});
