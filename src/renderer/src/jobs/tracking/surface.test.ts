/*
 * Follows a pin from the marked box to its corrections, with a film that is scaled and rotated so
 * that project pixels and picture shares differ. No track job runs here: `finish` stores a
 * prepared track under the name that the pin asks for, and from then on `startSurface` offers a
 * fix instead of a new box. Results are read back through `pinCorners`, the way the corners are
 * shown.
 */
import '#window/state/testing.ts';
import { beforeEach, expect, test } from 'vitest';
import { cornersFrom } from '#shared/tracking/inPicture.ts';
import { loadTestTrack } from '#window/engine/loaded/testTracks.ts';
import { pinCorners } from '#window/engine/tracking/pins.ts';
import { get, set } from '#window/state/core.ts';
import { asset, projectWith } from '#window/state/testing.ts';
import { cutTimeRanges } from '#window/state/timeline/ranges.ts';
import { confirmSurface, moveCorner, pinToPicture, startSurface, unpin } from './surface.ts';

/** A surface that moves to the right, by a tenth of the picture in ten seconds. */
const corners = (t: number) =>
  [0.2, 0.3, 0.8, 0.3, 0.8, 0.7, 0.2, 0.7].map((share, i) => share + (i % 2 ? 0 : t / 100));
// Each row begins with its second and ends with the eight corner shares. The path must be the one
// that `finish` stores, or the pin finds no samples.
await loadTestTrack(
  '/quad.json',
  [0, 10].map((t) => [t, 0.5, 0.5, 0.6, 0.4, 1, ...corners(t)]),
);

beforeEach(() => {
  const project = projectWith([
    {
      id: 'film',
      start: 0,
      duration: 10,
      assetId: 'film',
      transform: { x: 50, y: 0, scale: 1.2, rotation: 10, opacity: 1 },
    },
    { id: 'sign', start: 0, duration: 10, kind: 'image', trackId: 'front' },
  ]);
  // `sign` gets a track of its own, ahead of the film's, so that the film can be found under it.
  project.tracks.unshift({ ...project.tracks[0]!, id: 'front' });
  set({
    project: { ...project, assets: { film: asset({ id: 'film' }) } },
    playhead: 4,
    trackJobs: {},
    surfaceEdit: null,
  });
});

const sign = () => get().project.clips.sign!;
const shown = () => pinCorners(get().project, sign(), get().playhead);

/**
 * The track's name holds the marked corners and the time, so it can only be read from the pin
 * after marking.
 */
function finish(): void {
  const { project } = get();
  const tracks = { [sign().pin!.track]: { path: '/quad.json', start: 0, end: 10 } };
  set({ project: { ...project, assets: { film: { ...project.assets.film!, tracks } } } });
}

function mark(): void {
  expect(startSurface('sign')).toBeNull();
  confirmSurface();
}

test('a surface is marked in the picture’s own shares, and can’t be marked where there is no video', () => {
  expect(startSurface('sign')).toBeNull();
  const { footageId, mode, corners: box } = get().surfaceEdit!;
  expect([footageId, mode]).toEqual(['film', 'new']);
  // The box is level in the project although the film is rotated by 10 degrees.
  expect(box[1].y).toBe(box[0].y);
  // Far outside the picture, the corner's share is limited to -0.5, as the track's name shows. The
  // name ends with the film's second at the playhead, 4.00.
  moveCorner(0, -9999, 0);
  confirmSurface();
  expect(get().surfaceEdit).toBeNull();
  expect(sign().pin).toMatchObject({
    footage: 'film',
    fixes: [],
    track: expect.stringMatching(/^quad@-0\.500,.*,4\.00$/),
  });
  unpin('sign');
  expect(sign()).not.toHaveProperty('pin');
  // The film ends at 10, so there is nothing to mark at 30.
  set({ playhead: 30 });
  expect(startSurface('sign')).toBe('no-footage');
});

test('a corner that is put right stays there at that moment, however often', () => {
  mark();
  finish();
  // The second round starts from the corrected corner. Its offset is added to the first one's, and
  // the sum replaces that correction, so one is left.
  for (const by of [40, -25]) {
    startSurface('sign');
    expect(get().surfaceEdit?.mode).toBe('fix');
    const [, , from] = shown()!;
    moveCorner(2, from.x + by, from.y - by);
    confirmSurface();
    const [, , to] = shown()!;
    expect([to.x - from.x, to.y - from.y]).toEqual([expect.closeTo(by), expect.closeTo(-by)]);
  }
  expect(sign().pin?.fixes).toHaveLength(1);
  // This is 0.03 seconds after the first correction, more than the 0.02 within which two count as
  // one, so both stay.
  set({ playhead: 4.03 });
  pinToPicture(
    'sign',
    'film',
    cornersFrom(() => ({ x: 0, y: 0 })),
    'fix',
  );
  expect(sign().pin?.fixes.map(({ t }) => t)).toEqual([4, 4.03]);
});

test('what is marked behind a cut is told by the footage there', () => {
  mark();
  finish();
  // The part behind the cut moves up to 5 and shows the film from second 7, so the playhead at 6
  // is at the film's second 8.
  cutTimeRanges([{ start: 5, end: 7 }]);
  startSurface('sign');
  set({ playhead: 6 });
  const from = shown()![2];
  moveCorner(2, from.x + 40, from.y);
  confirmSurface();
  expect(sign().pin?.fixes.map(({ t }) => t)).toEqual([8]);
  expect(shown()![2].x - from.x).toBeCloseTo(40);

  unpin('sign');
  set({ playhead: 4 });
  // Marking starts at 4, before the cut, and is confirmed at 6, behind it. The time comes from the
  // part under the playhead at the end: 8.00.
  startSurface('sign');
  set({ playhead: 6 });
  confirmSurface();
  expect(sign().pin?.track).toMatch(/,8\.00$/);
});

test('a surface on its way can’t be marked anew, which would drop its corrections; one that failed can', () => {
  mark();
  // The track is neither stored nor failed, so no marking begins.
  startSurface('sign');
  expect(get().surfaceEdit).toBeNull();
  const job = { jobId: '1', progress: 0, error: 'nothing-there', span: { start: 0, end: 10 } };
  // An `error` on the pin's own job is what makes a new marking possible.
  set({ trackJobs: { [`film|${sign().pin!.track}`]: job } });
  startSurface('sign');
  expect(get().surfaceEdit?.mode).toBe('new');
});
