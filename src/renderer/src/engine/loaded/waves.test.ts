/*
 * Tests the band heights that sound waves show, from a made-up file whose value tells which of its
 * seconds is heard. A project is flattened if it has nests, set with `setWaveProject`, and its
 * files are loaded with `prepareWaves`; then `at` reads single moments. The expected numbers thus
 * show which clip was followed, at which place in its file, and how loud.
 */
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

/** A file of ten seconds. The value of all its bands is 25 times the second. */
const RISING = Uint8Array.from({ length: 300 * WAVE_BANDS }, (_, i) => 25 * Math.floor(i / WAVE_BANDS / 30));

type Placed = Partial<Clip> & Pick<Clip, 'id' | 'start' | 'duration'>;

function heard(clips: Placed[], file = 'song') {
  const project = projectWith(clips.map((clip) => ({ assetId: file, ...clip })));
  project.assets = { [file]: asset({ id: file }), quiet: asset({ id: 'quiet' }) };
  return project;
}

/** The value of the bands, as a byte. They are all the same. */
function at(t: number, source?: string): number {
  // The result is the highest of the present value, 0.8 of the one a thirtieth of a second
  // earlier, and 0.6 of the one before that. After the clip `b` ends at 8 with 225, this gives 225
  // × 0.8 = 180 at 8.02 and 225 × 0.6 = 135 at 8.05.
  const bands = waveBands(source, t);
  expect(new Set(bands).size).toBe(1);
  return Math.round(255 * bands[0]!);
}

test('a wave shows the loudness of the audible sound, and follows a clip over its cuts', async () => {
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
  // Without a source, this wave follows everything audible, so `prepareWaves` loads both `song`
  // and `quiet`. The listener is called for each, although `quiet` yields null.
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
  // After the cut, the wave follows the second half of the clip.
  expect([at(3.5, 'a'), at(4.5, 'a'), at(4.5, 'gone'), at(11.5, 'b')]).toEqual([75, 150, 0, 63]);
  // At 10.5, second 4 of the file gives 100, halved by the volume and again by the fade: 25. At
  // 11.5 the fade is over, and 125 × 0.5 rounds to 63. At 22.25, double speed has reached 4.5 in
  // the file: 100.
  expect([at(10.5), at(11.5), at(22.25), at(31), at(41), at(41, 'taken'), at(51)]).toEqual([
    25, 63, 100, 0, 150, 150, 0,
  ]);
  // A peak takes three steps to fall.
  expect([at(7.99), at(8.02), at(8.05), at(8.1)]).toEqual([225, 180, 135, 0]);
});

test('a wave still follows a clip inside of a nested sequence, as loud as that is', async () => {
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
  // The waves keep the project they were given, so each edit has to be flattened and set again
  // before it shows.
  const shown = async () => {
    const flat = flatten(get().project);
    setWaveProject(flat);
    await prepareWaves(flat);
  };
  await shown();
  // The nested voice gives 75. Without a source the music counts too, at 5.5 in its file, and the
  // louder one wins with 125; they aren't added.
  expect([at(3.5, source), at(3.5)]).toEqual([75, 125]);

  // The nest's volume applies to the voice inside, 75 × 0.5 rounded to 38, and its end at 4
  // silences the voice at 5.5.
  updateClip(nest, { duration: 4, volume: 0.5 });
  await shown();
  expect([at(3.5, source), at(5.5, source)]).toEqual([38, 0]);
});
