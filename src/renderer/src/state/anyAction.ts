/** For tests: random edits, as a user could make them, which are the same on every run. */

import { createProject } from '#shared/project.ts';
import * as store from './store.ts';
import { asset } from './testing.ts';

const { get, set } = store;

/** Copies of copies would fill the timeline. */
const MANY = 60;

let seed = 0;

/** 0 to 1. */
export function random(): number {
  seed = (seed * 1103515245 + 12345) % 2 ** 31;
  return seed / 2 ** 31;
}

export function pick<T>(list: readonly T[]): T {
  return list[Math.floor(random() * list.length)]!;
}

/** A time of the first 20 seconds, often between two frames. */
const time = () => Math.round(random() * 1000) / 50;
const clips = () => Object.values(get().project.clips);
const track = () => pick(get().project.tracks).id;
const sequence = () => pick(get().project.seqOrder);
const hasRoom = () => clips().length < MANY && get().project.seqOrder.length < 5;

/** Opens an empty project with media. The edits that follow are the same for each `round`. */
export function startRandomRun(round: number): void {
  seed = round * 7919;
  const media = [
    asset({ id: 'film' }),
    asset({ id: 'short', duration: 3.337, fps: 29.97 }),
    asset({ id: 'voice', kind: 'audio', duration: 7.77 }),
    asset({ id: 'picture', kind: 'image', duration: 0, hasAudio: false }),
  ];
  const project = { ...createProject('any'), assets: Object.fromEntries(media.map((item) => [item.id, item])) };
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 0 });
}

function place(): void {
  const places = [
    {},
    { time: time(), insert: true },
    { time: time(), overwrite: true, trackId: track() },
    { time: time(), newTrack: 'top' },
    { part: { from: time() / 4, to: time() } },
  ] as const;
  store.addAssetClip(pick(Object.keys(get().project.assets)), pick(places));
}

function ramp(): void {
  const points = [0, random(), 1].map((x) => ({ x, v: random() * 4 }));
  if (clips().length) store.setRamp(pick(clips()).id, pick([null, points]));
}

/** Adds keyframes to a clip at some times, and moves and copies them. */
function keys(): void {
  if (!clips().length) return;
  const { id, start, duration } = pick(clips());
  store.select([id]);
  for (let i = 0; i < 5; i++) {
    store.seek(start + random() * duration);
    store.toggleKey(id, pick(['x', 'opacity', 'volume']));
  }
  store.selectAllKeys();
  if (random() < 0.5) store.toggleKeysHere();
  store.moveSmart(pick([-100, -10, 1, 10]));
  store.copySmart();
}

/** A line made from the talk of any clip. */
function line(): void {
  const talk = clips().find(({ assetId }) => assetId);
  if (!talk || !hasRoom()) return;
  store.seek(talk.start + random() * talk.duration);
  store.updateClip(store.addTextClip('one two three'), { fromSpeech: true, heardIn: talk.id });
}

const ACTIONS: readonly (() => unknown)[] = [
  place,
  ramp,
  keys,
  () => store.moveSmart(pick([-100, -1, 1, 10])),
  () => store.pasteKeys(),
  () => store.seek(time()),
  () => store.select(clips().flatMap(({ id }) => (random() < 0.3 ? [id] : []))),
  () => set({ magnet: random() < 0.5 }),
  () => store.addTextClip('title'),
  line,
  () => hasRoom() && store.addAdjustmentClip(),
  () => store.splitAtPlayhead(random() < 0.5),
  () => store.trimToPlayhead(pick(['left', 'right'])),
  () => store.deleteSelection(random() < 0.5),
  () => store.cutTimeRanges([{ start: 1, end: time() }], pick([0, 0.05])),
  () => store.rippleDeleteAll(),
  () => clips().length && store.setSpeed(pick(clips()).id, random() * 5),
  () => store.toggleDetachAudio(),
  () => {
    const order = pick(store.STAGGER_ORDERS);
    store.staggerClips(get().selection, { step: random() * 4, order, what: pick(['clips', 'keys']), copyFirst: true });
  },
  () => store.closeGaps(track()),
  () => store.toggleTrack(track(), 'locked'),
  () => store.copySelection(),
  () => store.cutSelection(),
  () => hasRoom() && store.paste(),
  () => hasRoom() && store.duplicateSelection(),
  () => hasRoom() && store.nestSelection(),
  () => hasRoom() && store.newSequence({ fps: pick([24, 30, 50]) }),
  () => hasRoom() && store.duplicateSequence(sequence()),
  () => store.addNestClip(sequence(), pick([{}, { time: time(), trackId: track() }])),
  () => store.openSequence(sequence()),
  () => store.deleteSequence(sequence()),
  () => random() < 0.1 && store.removeAsset(pick(Object.keys(get().project.assets))),
  () => store.undo(),
  () => store.redo(),
];

/** Runs one random action. Returns its code, for the message of a test that fails. */
export function runRandomAction(): string {
  const action = pick(ACTIONS);
  action();
  return String(action);
}
