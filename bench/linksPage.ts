/** The page side of `edits.mjs`: what changes cost in a project whose clips are tied to tracks and mattes. */

import '#window/state/testing.ts';
import { newMask } from '#shared/layers/mask.ts';
import type { Clip } from '#shared/project.ts';
import { PERSON_USE } from '#shared/tracking/mattes.ts';
import { CAMERA_TRACK } from '#shared/tracking/motionTrack.ts';
import { watchMattes } from '#window/jobs/tracking/mattes.ts';
import { watchTracks } from '#window/jobs/tracking/tracks.ts';
import * as store from '#window/state/store.ts';
import { asset, projectWith } from '#window/state/testing.ts';

/**
 * COUNT / TIED has to stay a whole number, as it is the step between tied clips: 1000 / 50 makes
 * every twentieth clip tied.
 */
const COUNT = 1000;
const TIED = 50;
const MOVES = 500;
const ROUNDS = 15;

const follow = { clipId: 'clip-0', track: CAMERA_TRACK, size: true, ref: 1, pending: false };
const TIES: Partial<Clip> = { follow, cutout: PERSON_USE, masks: [{ ...newMask('mask', 'rect', 1), follow }] };

function open(ties: Partial<Clip>): void {
  // The remainder 1 ties clips 1, 21, 41 up to 981. Clip 0, which they follow, and clip 500, which
  // is moved, stay untied.
  const rows = Array.from({ length: COUNT }, (_, i) => ({
    ...{ id: `clip-${i}`, start: 2 * i, duration: 2, assetId: 'film' },
    ...(i % (COUNT / TIED) === 1 && ties),
  }));
  const project = { ...projectWith(rows), assets: { film: asset({ id: 'film', duration: 9000 }) } };
  // Emptying the history and the gesture keeps one run's edits from adding to the next.
  store.set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
}

/** Milliseconds of one move of a clip, with all that runs by itself after it. */
async function moving(ties: Partial<Clip>, isDrag: boolean): Promise<number> {
  open(ties);
  // Work set off by opening the project gets time to finish before the clock starts.
  await new Promise((resolve) => setTimeout(resolve, 50));
  if (isDrag) store.beginGesture();
  const from = performance.now();
  for (let x = 0; x < MOVES; x++) {
    const move = () => store.updateClip('clip-500', { start: 1000 + x / 1000 });
    if (isDrag) store.duringGesture(move);
    else move();
    // Promise callbacks queued by the move run here, so their time counts too.
    await null;
  }
  // Read before the gesture ends, so that closing it isn't counted.
  const took = performance.now() - from;
  store.endGesture();
  return took / MOVES;
}

export async function measureLinks() {
  watchMattes();
  watchTracks();
  const rows = [];
  for (const isDrag of [true, false]) {
    const times: { plain: number; tied: number }[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      // Both kinds take turns within a round, so a slow spell of the machine touches both.
      times.push({ plain: await moving({}, isDrag), tied: await moving(TIES, isDrag) });
    }
    // With 15 rounds this picks index 7, the middle one; an even number would give the upper of
    // two.
    const median = (of: 'plain' | 'tied') => times.map((time) => time[of]).sort((a, b) => a - b)[ROUNDS >> 1]!;
    const [plain, tied] = [median('plain'), median('tied')];
    const rounded = (n: number) => Number(n.toPrecision(3));
    rows.push({
      change: isDrag ? 'drag' : 'single edit',
      plain: rounded(plain),
      ties: rounded(tied),
      times: rounded(tied / plain),
    });
  }
  return rows;
}
