/** Captions that go with their talk, in any order of edits. `spokenLines.test.ts` has single ones. */

import '../testing.ts';
import { beforeEach, expect, test } from 'vitest';
import { listClips, withClips } from '#shared/motion/clipTime.ts';
import { piece, secondAt, timeOfSecond } from '#shared/motion/ramp.ts';
import { type Clip, newClip, type Project } from '#shared/project.ts';
import { newRandom, nextRandom } from '#shared/random.ts';
import { faultsIn } from '#shared/testFaults.ts';
import { defaultCaption } from '#shared/text/captionTemplates.ts';
import { isLine, lineWords, wordsOfLine } from '#shared/text/lines.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { withClipsMoved, withCopies } from '#shared/timeline/moving.ts';
import { flatten, groupWindow, owners } from '#shared/timeline/nest.ts';
import { withTheirLines } from '#shared/timeline/talk/spokenLines.ts';
import { clipEnd, ensureTrack, lockedTracks } from '#shared/timeline/tracks.ts';
import { type Edge, edgeRoom, frameWithin, rippleFollowers, trimInDraft } from '#shared/timeline/trimming.ts';
import * as store from '../store.ts';
import { asset, projectWith } from '../testing.ts';

const { edit, get, set } = store;

/** Each takes some 5 ms. */
const ROUNDS = Number(process.env.ROUNDS ?? 200);
const STEPS = 10;

/** Two people who talk for 12 seconds each, two words a second. */
const LENGTH = 12;
const PEOPLE = ['film', 'guest'];
const WORDS = Array.from({ length: 2 * LENGTH }, (_, i) => ({ start: i / 2 + 0.05, end: i / 2 + 0.45 }));
/** A long word takes no longer than the others: where it is said can't be told by its letters. */
const wordOf = (person: string, i: number) => `${person}${i}${'m'.repeat(12 * (i % 2))}`;

function captioned(): Project {
  const project = projectWith(
    PEOPLE.map((id, i) => ({ id, assetId: id, start: i * LENGTH, duration: LENGTH, offset: 0 })),
  );
  for (const id of PEOPLE) project.assets[id] = asset({ id, duration: LENGTH });
  project.assets.sea = asset({ id: 'sea', duration: 5 });
  return project;
}

/** Lines of three words for both. */
function caption(as: 'caption' | 'text'): void {
  edit((draft) => {
    const { id: trackId } = ensureTrack(draft, 'visual', 'top');
    const lines = PEOPLE.flatMap((person, i) =>
      WORDS.flatMap((first, from) => {
        if (from % 3) return [];
        const words = WORDS.slice(from, from + 3).map(({ start, end }, k) => ({
          text: wordOf(person, from + k),
          start: start - first.start + 0.05,
          end: end - first.start + 0.05,
        }));
        const content = words.map(({ text }) => text).join(' ');
        const timed = as === 'text' ? { wordTimes: words } : { caption: defaultCaption('pop', words) };
        const looks = { text: { ...DEFAULT_TEXT, content }, ...timed };
        const place = { trackId, start: i * LENGTH + from / 2, duration: 1.5 };
        return newClip({
          kind: 'text',
          name: content,
          ...place,
          ...looks,
          fromSpeech: true,
          heardIn: person,
        });
      }),
    );
    draft.clips = withClips(draft.clips, lines);
  });
}

beforeEach(() => {
  set({ ...store.CLIP_STATE, project: captioned(), past: [], future: [], gesture: null, magnet: false });
});

const clips = () => listClips(get().project.clips);
/** All clips, also those that are nested, as far as their nests play them. */
function seen(): Clip[] {
  const flat = flatten(get().project);
  return listClips(flat.clips).flatMap((clip) => {
    if (owners(flat, clip).some(({ disabled }) => disabled)) return [];
    const [from, to] = groupWindow(flat, clip);
    const [start, end] = [Math.max(from, clip.start), Math.min(to, clipEnd(clip))];
    if (!clip.group) return clip;
    // A nest can begin within a text: of its words, those count that are said from there on.
    const timed = isLine(clip) ? { ...clip, caption: defaultCaption('pop', wordsOfLine(clip)) } : clip;
    return end - start > 0.01 ? piece(timed, start, end) : [];
  });
}
const heard = () =>
  seen().filter(
    ({ assetId = '', kind, detached, disabled }) =>
      PEOPLE.includes(assetId) && !disabled && (kind === 'audio' || !detached),
  );

/** Seconds by which a word can be shown too early or too late: its line begins on a frame, and so does each clip. */
const NEAR = 0.05;
/** Two parts that are no further apart sound as one. */
const UNISON = 0.08;
const isNear = (a: number, b: number, by = NEAR) => Math.abs(a - b) < by;

type Saying = {
  text: string;
  start: number;
  end: number;
  isWhole: boolean;
  spoken: readonly [from: number, to: number];
  speed: number;
  isNested: boolean;
};

/** All words that are heard, where a cut goes through one as far as it leaves it. */
function sayings(): Saying[] {
  const inOrder = heard().toSorted((a, b) => a.start - b.start);
  return inOrder.flatMap((clip) => {
    const end = secondAt(clip, clipEnd(clip));
    const { assetId, speed, group } = clip;
    return WORDS.flatMap((word, i): Saying[] => {
      if (word.end <= clip.offset || word.start >= end) return [];
      const isWhole = word.start >= clip.offset - 1e-6 && word.end <= end + 1e-6;
      const start = timeOfSecond(clip, Math.max(clip.offset, word.start));
      const over = timeOfSecond(clip, Math.min(end, word.end));
      const spoken = [timeOfSecond(clip, word.start), timeOfSecond(clip, word.end)] as const;
      return [{ text: wordOf(assetId!, i), start, end: over, isWhole, spoken, speed, isNested: !!group }];
    });
  });
}

/** Whether a copy plays in unison: it says nothing more. */
function isEcho(a: Saying, b: Saying): boolean {
  return (
    a.text === b.text &&
    isNear(a.speed, b.speed, 0.02) &&
    a.spoken.every((t, i) => isNear(t, b.spoken[i]!, UNISON / a.speed)) &&
    Math.min(a.end, b.end) - Math.max(a.start, b.start) > 0.01
  );
}

function withoutEchoes(all: readonly Saying[], isSame = isEcho): Saying[] {
  const said: Saying[] = [];
  for (const one of all) if (!said.some((other) => isSame(other, one))) said.push(one);
  return said;
}

function faults(): string[] {
  const lines = seen().filter(({ fromSpeech }) => fromSpeech);
  const shown = lines.flatMap((line) => lineWords(line));
  const all = sayings();
  const once = withoutEchoes(all);
  // A nest doesn't know that something beside it says the same: each can have its captions.
  const said = withoutEchoes(all, (a, b) => !a.isNested && !b.isNested && isEcho(a, b));
  const isSame = (a: { text: string; start: number }, b: { text: string; start: number }, by = NEAR) =>
    a.text === b.text && isNear(a.start, b.start, by);
  const at = ({ text, start }: { text: string; start: number }) => `${text} at ${start.toFixed(2)}`;
  // Where a copy goes on with a word, its caption begins there.
  const edges = heard().flatMap((clip) => [clip.start, clipEnd(clip)]);
  const isGoingOn = ({ text, start }: { text: string; start: number }) =>
    edges.some((edge) => isNear(edge, start)) &&
    said.some((word) => word.text === text && word.spoken[0] < start && start < word.spoken[1]);
  return [
    ...faultsIn(get().project),
    ...said.flatMap((word) => {
      const times = shown.filter((other) => isSame(word, other)).length;
      // Another talk can say the word so shortly after that its caption is near this one, or just not.
      const most = said.filter((other) => isSame(word, other, 2 * NEAR)).length;
      const least = once.filter((other) => other.isWhole && isSame(word, other, NEAR / 2)).length;
      const isRight = times >= least && times <= most;
      return isRight ? [] : [`${at(word)} is shown ${times} times`];
    }),
    ...shown
      .filter((word) => !said.some((other) => isSame(word, other)) && !isGoingOn(word))
      .map((word) => `${at(word)} isn’t said`),
  ];
}

/** A project that is dragged in steps, from the press to the release. */
function dragged(step: (before: Project, share: number) => void): void {
  store.duringGesture(store.beginGesture);
  for (const share of [0.3, 1]) store.duringGesture(() => step(store.beforeGesture(), share));
  store.endGesture();
}

test.each([
  ['caption', 'its talk'],
  ['text', 'its talk'],
  ['text', 'the nest that its talk is in'],
] as const)('each word of a %s is shown once while it is said, whatever becomes of %s', (as, where) => {
  caption(as);
  const isNested = where !== 'its talk';
  if (isNested) [store.select(PEOPLE), store.nestSelection()];
  const start = get().project;
  for (let seed = 1; seed <= ROUNDS; seed++) {
    const random = newRandom(seed);
    const pick = <T>(list: readonly T[]): T => list[Math.floor(nextRandom(random) * list.length)]!;
    const upTo = (most: number) => Math.round(nextRandom(random) * most * 30) / 30;
    const half = () => nextRandom(random) < 0.5;
    const free = () => {
      const locked = lockedTracks(get().project);
      return clips().filter(({ assetId, nest, trackId }) => (assetId || nest) && !locked.has(trackId));
    };
    const some = (): Clip[] => (half() ? [pick(free())] : free().filter(half));
    // A copy of a part of a nest has only the lines of that part.
    const isFull = () => isNested || clips().length > 80;

    const move = () => {
      const moving = some();
      const by = upTo(12) - 6;
      const first = Math.min(...moving.map((clip) => clip.start));
      const copying = !isFull() && half();
      const going = copying ? withTheirLines(get().project.clips, moving) : moving;
      let left: Project | undefined;
      dragged((before, share) => {
        left ??= copying ? withCopies(before, going) : before;
        const shift = Math.max(-first, Math.round(by * share * 30) / 30);
        const placed = going.map(({ id }) => ({ ...left!.clips[id]!, start: left!.clips[id]!.start + shift }));
        store.editFrom(left, withClipsMoved(left, placed));
      });
    };
    const trim = () => {
      const clip = pick(free());
      const edge: Edge = half() ? 'left' : 'right';
      const isRipple = nextRandom(random) < 0.3;
      const { project } = get();
      const room = edgeRoom(project, clip, edge, isRipple);
      const followers = isRipple ? rippleFollowers(project, clip) : null;
      const to = (edge === 'left' ? clip.start : clipEnd(clip)) + upTo(8) - 4;
      dragged((before, share) => {
        const after = { ...before };
        const from = edge === 'left' ? clip.start : clipEnd(clip);
        trimInDraft(after, after.clips[clip.id]!, edge, frameWithin(room, from + (to - from) * share, 30), followers);
        store.editFrom(before, after);
      });
    };
    const done: string[] = [];
    const edits: Record<string, () => unknown> = {
      split: () => [store.select(half() ? [] : [pick(free()).id]), store.splitAtPlayhead(half(), upTo(24))],
      splitAndNudge: () => [
        store.select([]),
        store.splitAtPlayhead(false, upTo(24)),
        store.moveSelection(Math.round(upTo(40))),
      ],
      nudge: () => [store.select(some().map(({ id }) => id)), store.moveSelection(Math.round(upTo(60)) - 30)],
      move,
      trim,
      side: () => [store.select([]), store.seek(upTo(24)), store.trimToPlayhead(half() ? 'left' : 'right')],
      magnet: () => set({ magnet: half() }),
      remove: () => free().length > 2 && [store.select([pick(free()).id]), store.deleteSelection(half())],
      cutTime: () =>
        store.cutTimeRanges(
          [
            { start: upTo(6), end: 6 + upTo(2) },
            { start: 10, end: 10 + upTo(1) },
          ],
          0.02,
        ),
      cutAndPaste: () =>
        !isNested && [store.select([pick(free()).id]), store.cutSelection(), store.seek(upTo(40)), store.paste()],
      copy: () =>
        !isFull() && [store.select([pick(free()).id]), store.copySelection(), store.seek(upTo(40)), store.paste()],
      duplicate: () => !isFull() && [store.select([pick(free()).id]), store.duplicateSelection()],
      speed: () => store.setSpeed(pick(free()).id, 0.5 + nextRandom(random)),
      insert: () => store.addAssetClip('sea', { time: upTo(24), insert: true }),
      overwrite: () =>
        store.addAssetClip('sea', { time: upTo(24), overwrite: true, trackId: pick(get().project.tracks).id }),
      closeGaps: () => store.closeGaps(pick(get().project.tracks).id),
      lock: () => store.toggleTrack(pick(get().project.tracks).id, 'locked'),
      off: () => [store.select([pick(free()).id]), store.toggleDisabled()],
      detach: () => [store.select([pick(free()).id]), store.toggleDetachAudio()],
      nest: () => {
        if (isNested) return [];
        const ids = new Set((half() ? free() : some()).map(({ id }) => id));
        const lines = half() ? clips().filter(({ heardIn }) => ids.has(heardIn ?? '')) : [];
        return [store.select([...ids, ...lines.map(({ id }) => id)]), store.nestSelection()];
      },
      stagger: () =>
        store.staggerClips(
          some().map(({ id }) => id),
          { step: upTo(2), order: 'time', what: 'clips' },
        ),
      inNest: () => {
        const nests = isNested ? free().flatMap(({ nest }) => nest ?? []) : [];
        if (!nests.length) return;
        store.openSequence(pick(nests).seqId);
        const within = pick(['split', 'nudge', 'move', 'side', 'remove', 'cutTime', 'speed', 'insert']);
        done.push(within);
        if (free().length) edits[within]!();
        store.openSequence(start.seqId);
      },
      undo: () => [store.undo(), store.openSequence(start.seqId)],
      redo: () => [store.redo(), store.openSequence(start.seqId)],
    };
    set({ project: start, past: [], future: [], selection: [], magnet: false });
    for (let step = 0; step < STEPS && free().length; step++) {
      const name = isNested && half() ? 'inNest' : pick(Object.keys(edits));
      done.push(name);
      edits[name]!();
      expect(faults(), `seed ${seed}: ${done.join(', ')}`).toEqual([]);
    }
  }
});
