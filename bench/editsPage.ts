/** The page side of `edits.mjs`: changes in the store, and the same ones in a plain mutable copy of the project. */

import '#window/state/testing.ts';
import type { Clip, Project } from '#shared/project.ts';
import type { Span } from '#shared/timeline/tracks.ts';
import * as store from '#window/state/store.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';

const UNDO_STEPS = 200;
/** Seconds. */
const LENGTH = 2;
const MOVED = 'clip-25';

/** Opens a row of clips as it is read from a file, with a full list of undo steps. Returns a plain copy of it. */
function open(count: number): Project {
  const project = projectWith(
    Array.from({ length: count }, (_, i) => ({ id: `clip-${i}`, start: i * LENGTH, duration: LENGTH })),
  );
  store.set({ ...store.CLIP_STATE, project: JSON.parse(JSON.stringify(project)), past: [], future: [], gesture: null });
  for (let step = 0; step < UNDO_STEPS; step++)
    store.edit((draft) => {
      draft.name = `Step ${step}`;
    });
  return project;
}

/** Milliseconds of one run: the median of rounds that are long enough for a page's clock. */
function time(runs: number, run: (n: number) => void): number {
  const rounds = Array.from({ length: 15 }, () => {
    const from = performance.now();
    for (let n = 0; n < runs; n++) run(n);
    return (performance.now() - from) / runs;
  });
  return rounds.sort((a, b) => a - b)[rounds.length >> 1]!;
}

/** Takes ranges out of a mutable row of clips, the last range first. */
function cutPlain(clips: Record<string, Clip>, ranges: Span[]): void {
  let made = 0;
  for (const { start, end } of ranges.toReversed()) {
    for (const clip of Object.values(clips)) {
      const clipEnd = clip.start + clip.duration;
      if (clipEnd <= start) continue;
      if (clip.start >= end) {
        clip.start -= end - start;
        continue;
      }
      const rest = clipEnd - end;
      if (rest > 0) {
        const id = `piece-${made++}`;
        clips[id] = { ...clip, id, start, duration: rest, offset: clip.offset + end - clip.start };
      }
      if (clip.start < start) clip.duration = start - clip.start;
      else delete clips[clip.id];
    }
  }
}

type Row = { change: string; ms: number; 'times plain': number };

function compared(change: string, ms: number, plain: number): Row {
  const rounded = (n: number) => Number(n.toPrecision(2));
  return { change, ms: rounded(ms), 'times plain': rounded(ms / plain) };
}

export function compare(): Row[] {
  const rows: Row[] = [];
  for (const count of [50, 5000]) {
    const plain = open(count);
    const alone = time(1_000_000, (n) => {
      plain.clips[MOVED]!.start = n;
    });
    const moved = time(100, (n) => store.updateClip(MOVED, { start: n }));
    rows.push(compared(`Move 1 of ${count} clips`, moved, alone));
  }

  const plain = open(2000);
  const ranges = Array.from({ length: 500 }, (_, i) => ({ start: i * 8 + 1, end: i * 8 + 1.5 }));
  const copies = Array.from({ length: 15 }, () => structuredClone(plain.clips));
  const alone = time(1, () => cutPlain(copies.pop()!, ranges));
  const cut = time(1, () => {
    store.cutTimeRanges(ranges);
    store.undo();
  });
  rows.push(compared('Cut 500 ranges out of 2000 clips', cut, alone));
  return rows;
}

const WHOOSH = '/whoosh.wav';
let soundMadeAt = 0;
host.writeSfx = async () => {
  soundMadeAt = performance.now();
  return WHOOSH;
};

/** Opens a row of videos with sound, all alike and touching or of many lengths and with gaps. */
function openFilm(count: number, loose = false): void {
  const project = projectWith(
    Array.from({ length: count }, (_, i) => ({
      id: `clip-${i}`,
      start: i * LENGTH,
      duration: loose ? LENGTH * (0.3 + 0.06 * ((i * 7) % 11)) : LENGTH,
      assetId: 'film',
    })),
  );
  project.assets.film = asset({ id: 'film' });
  project.assets.whoosh = asset({ id: 'whoosh', kind: 'audio', path: WHOOSH, duration: 0.9 });
  store.set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null });
  store.selectAll();
}

type Film = { loose?: boolean; before?: () => void; act: () => unknown };

const FILMS: Record<string, Film> = {
  'Duplicate all': { act: store.duplicateSelection },
  'Duplicate all, with gaps between them': { loose: true, act: store.duplicateSelection },
  'Paste all': { before: store.copySelection, act: store.paste },
  'A transition with its sound on every cut': {
    act: async () => {
      const { project } = store.get();
      await store.setTransitions(store.cutsOnTrack(project, project.tracks[0]!.id), 'blur', 0.5, true);
    },
  },
  'Take all sounds out': { act: store.toggleDetachAudio },
  'Another speed for the first, with all sounds taken out': {
    before: store.toggleDetachAudio,
    act: () => store.setSpeed('clip-0', 2),
  },
  'Delete every second clip, with the magnet': {
    before: () => {
      store.toggleDetachAudio();
      store.select(store.get().selection.filter((_, i) => i % 2 === 0));
    },
    act: () => store.deleteSelection(),
  },
};

/** Milliseconds that an edit of a film takes, without making the sound of its transitions. */
async function timeFilm(count: number, rounds: number, { loose, before, act }: Film): Promise<number> {
  let total = 0;
  for (let round = 0; round < rounds; round++) {
    openFilm(count, loose);
    before?.();
    soundMadeAt = 0;
    const from = performance.now();
    await act();
    total += performance.now() - Math.max(from, soundMadeAt);
  }
  return total / rounds;
}

type Growth = { edit: string; '50 clips, ms': number; '5000 clips, ms': number; 'cost per clip, times': number };

export async function measureGrowth(): Promise<Growth[]> {
  const rows: Growth[] = [];
  const rounded = (n: number) => Number(n.toPrecision(2));
  for (const [edit, film] of Object.entries(FILMS)) {
    await timeFilm(50, 20, film);
    const few = await timeFilm(50, 100, film);
    const many = await timeFilm(5000, 5, film);
    rows.push({
      edit,
      '50 clips, ms': rounded(few),
      '5000 clips, ms': rounded(many),
      'cost per clip, times': rounded(many / few / 100),
    });
  }
  return rows;
}
