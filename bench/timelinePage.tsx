/** The page side of `timeline.mjs`: the timeline alone, its gestures, and what each of their frames costs. */

import '#window/ui/tokens.css';
import '#window/ui/base.css';
import { createRoot } from 'react-dom/client';
import { newMask } from '#shared/layers/mask.ts';
import type { Keyframe } from '#shared/motion/keyframes.ts';
import { putList } from '#shared/motion/keyPaths.ts';
import { type Asset, createProject, newClip, newTrack } from '#shared/project.ts';
import * as store from '#window/state/store.ts';
import * as parts from '#window/ui/lazyParts.ts';
import { useLazyParts } from '#window/ui/parts/panels/lazyPart.tsx';
import { timelineCommands } from '#window/ui/timeline/commands.ts';
import { sectionsFor } from '#window/ui/timeline/keys/rows.ts';
import { Timeline } from '#window/ui/timeline/Timeline.tsx';

const TRACKS = 20;
/** Seconds of footage, and of each clip cut from it. */
const LENGTH = 660;
const CUT = 6.6;
const TILES = 160;
/** Seconds of the clip that has keyframes. */
const SPAN = 15;

useLazyParts.setState({ parts });
const root = document.getElementById('root')!;
createRoot(root).render(<Timeline />);

/** A film strip and a waveform, under addresses of this page. */
async function makeMedia(): Promise<Record<string, Asset>> {
  const canvas = new OffscreenCanvas(96 * TILES, 54);
  const context = canvas.getContext('2d')!;
  for (let i = 0; i < TILES; i++) {
    context.fillStyle = `hsl(${i * 7} 40% 45%)`;
    context.fillRect(i * 96, 0, 96, 54);
  }
  const strip = URL.createObjectURL(await canvas.convertToBlob({ type: 'image/jpeg' }));
  const peaks = URL.createObjectURL(new Blob([Uint8Array.from({ length: LENGTH * 50 }, (_, i) => (i * 37) % 256)]));
  const file = {
    duration: LENGTH,
    width: 1280,
    height: 720,
    fps: 30,
    codec: 'h264',
    size: 1,
    hasAudio: true,
    thumb: strip,
  };
  const both = { ...file, peaks: { path: peaks, perSecond: 50 } };
  return {
    film: {
      ...both,
      id: 'film',
      path: 'film',
      name: 'film.mp4',
      kind: 'video',
      hasVideo: true,
      strip: { path: strip, count: TILES, tileW: 96, tileH: 54, interval: LENGTH / TILES },
    },
    sound: { ...both, id: 'sound', path: 'sound', name: 'sound.wav', kind: 'audio', hasVideo: false },
  };
}

const media = makeMedia();

export type Size = {
  /** The first tracks that have clips. */
  rows: number;
  /** On each of them, end to end. */
  clips: number;
};

async function show({ rows, clips }: Size): Promise<void> {
  const project = createProject();
  project.assets = await media;
  project.tracks = Array.from({ length: TRACKS }, (_, i) => newTrack(i < TRACKS / 2 ? 'visual' : 'audio'));
  for (const track of project.tracks.slice(0, rows)) {
    const sound = track.kind === 'audio';
    for (let i = 0; i < clips; i++) {
      const clip = newClip({
        kind: sound ? 'audio' : 'video',
        assetId: sound ? 'sound' : 'film',
        name: `Take ${i}`,
        trackId: track.id,
        start: i * CUT,
        duration: CUT,
        offset: (i * CUT) % LENGTH,
      });
      project.clips[clip.id] = clip;
    }
  }
  store.set({ ...store.CLIP_STATE, project, past: [], future: [], playhead: 0, pps: 80 });
}

function frame(): Promise<number> {
  return new Promise(requestAnimationFrame);
}

/** Milliseconds that a step takes until its frame is painted. */
async function cost(step: () => void): Promise<number> {
  const { port1, port2 } = new MessageChannel();
  const before = performance.now();
  step();
  // Frames are painted before the window hears anything else.
  const painted = new Promise((resolve) => {
    port1.onmessage = resolve;
  });
  port2.postMessage(null);
  await painted;
  return performance.now() - before;
}

type Step = (index: number) => void;

/** Presses a place of the window; the steps move the pointer to and fro. */
function dragFrom(element: Element, x: number, clientY: number): Step {
  const press = { bubbles: true, clientY, pointerId: 1, button: 0, buttons: 1 };
  const send = (type: string, clientX: number) => element.dispatchEvent(new PointerEvent(type, { ...press, clientX }));
  send('pointerdown', x);
  return (index) => send('pointermove', x + 150 * Math.sin((index + 1) / 12));
}

/** Drags the first clip, at a place from its left edge. */
function dragClip(x: number): Step {
  const clip = document.querySelector('[data-clip-id]')!;
  const { left, top, height } = clip.getBoundingClientRect();
  return dragFrom(clip, left + x, top + 0.7 * height);
}

const GESTURES: Record<string, () => Step> = {
  drag: () => dragClip(200),
  trim: () => dragClip(2),
  zoom: () => {
    const lane = document.querySelector('[data-track-id]')!;
    const turn = { bubbles: true, cancelable: true, ctrlKey: true, clientX: 500 };
    return (index) =>
      lane.dispatchEvent(new WheelEvent('wheel', { ...turn, deltaY: -6 * Math.sign(Math.sin((index + 1) / 8)) }));
  },
  play: () => {
    store.set({ playing: true });
    return (index) => store.setPlayhead(index / 60);
  },
};

async function frameCosts(step: Step, frames: number): Promise<number[]> {
  const costs: number[] = [];
  for (let index = 0; index < frames; index++) {
    await frame();
    costs.push(await cost(() => step(index)));
  }
  dispatchEvent(new PointerEvent('pointerup', { pointerId: 1 }));
  return costs;
}

/** The cost of every frame of each gesture in a sequence of that size. */
export async function measure(size: Size, frames: number): Promise<Record<string, number[]>> {
  const costs: Record<string, number[]> = {};
  for (const [name, begin] of Object.entries(GESTURES)) {
    await show(size);
    await frame();
    await frame();
    costs[name] = await frameCosts(begin(), frames);
    store.set({ playing: false });
  }
  return costs;
}

/** The cost of every frame while a sequence of that size is scrolled. */
export async function measureScroll(size: Size, frames: number): Promise<Record<string, number[]>> {
  await show(size);
  const area = document.querySelector('[data-track-id]')!.closest('section')!.querySelector('[data-tool]')!;
  const scroll = await frameCosts((index) => {
    area.scrollLeft = 1500 - 1500 * Math.cos(index / 8);
  }, frames);
  return { scroll };
}

/** The cost of fitting a sequence of that size into view, again and again. */
export async function measureFit(size: Size, frames: number): Promise<Record<string, number[]>> {
  await show(size);
  const fit: number[] = [];
  for (let count = 0; count < frames / 5; count++) {
    store.setZoom(80);
    await frame();
    await frame();
    fit.push(await cost(timelineCommands.fitTimeline.run));
  }
  return { fit };
}

export type KeySize = {
  /** On each of twenty properties of a picture. */
  keys: number;
  /** As many of them are dragged, from all rows. */
  picked: number;
};

/** The cost of every frame of a drag of keyframes, all of them in view. */
export async function measureKeys({ keys, picked }: KeySize, frames: number): Promise<Record<string, number[]>> {
  await show({ rows: 1, clips: 1 });
  const id = Object.keys(store.get().project.clips)[0]!;
  store.updateClip(id, { kind: 'image', duration: SPAN, masks: [newMask('mask', 'rect', 1)] });
  store.setUniformScale(id, false);
  const { project } = store.get();
  const rows = sectionsFor(project.clips[id]!, project).flatMap((section) => section.rows);
  const props = rows.slice(0, 20).map(({ prop }) => prop);
  const times = Array.from({ length: keys }, (_, i) => Math.round((30 * SPAN * (i + 0.5)) / keys) / 30);
  const list = times.map((t): Keyframe => ({ t, v: t / SPAN, ease: 'smooth' }));
  store.editClip(id, (clip) => {
    for (const prop of props) putList(clip, prop, list);
  });
  store.select([id]);
  store.toggleKeyRows(true);

  const all = times.flatMap((t) => props.map((prop) => ({ prop, t })));
  const from = Math.floor((all.length - picked) / 2);
  const grabbed = all[from]!;
  store.selectKeys(id, all.slice(from, from + picked));
  await frame();
  await frame();
  const lane = document.querySelector(`[data-prop="${grabbed.prop}"]`)!;
  const { left, top } = lane.getBoundingClientRect();
  return { 'keyframe drag': await frameCosts(dragFrom(lane, left + 80 * grabbed.t, top + 12), frames) };
}
