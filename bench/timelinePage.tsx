/** The page side of `timeline.mjs`: the timeline alone, its gestures, and what each of their frames costs. */

import '#window/ui/tokens.css';
import '#window/ui/base.css';
import { createRoot } from 'react-dom/client';
import { type Asset, createProject, newClip, newTrack } from '#shared/project.ts';
import * as store from '#window/state/store.ts';
import { Timeline } from '#window/ui/timeline/Timeline.tsx';

const TRACKS = 20;
/** Seconds of footage, and of each clip cut from it. */
const LENGTH = 660;
const CUT = 6.6;
const TILES = 160;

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
        offset: i * CUT,
      });
      project.clips[clip.id] = clip;
    }
  }
  store.set({ ...store.CLIP_STATE, project, past: [], future: [], playhead: 0, pps: 80 });
}

function frame(): Promise<number> {
  return new Promise(requestAnimationFrame);
}

/** Milliseconds that a step takes in scripts, and then in styles and layout. */
async function cost(step: () => void): Promise<number> {
  const before = performance.now();
  step();
  // What the step changed is drawn when it has returned.
  await Promise.resolve();
  root.getBoundingClientRect();
  return performance.now() - before;
}

type Step = (index: number) => void;

/** Presses the first clip, at a place from its left edge; the steps move the pointer to and fro. */
function drag(x: number): Step {
  const clip = document.querySelector('[data-clip-id]')!;
  const { left, top, height } = clip.getBoundingClientRect();
  const clientY = top + 0.7 * height;
  const send = (type: string, clientX: number) =>
    clip.dispatchEvent(new PointerEvent(type, { bubbles: true, clientX, clientY, pointerId: 1, button: 0 }));
  send('pointerdown', left + x);
  return (index) => send('pointermove', left + x + 150 * Math.sin((index + 1) / 12));
}

const GESTURES: Record<string, () => Step> = {
  drag: () => drag(200),
  trim: () => drag(2),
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

/** The cost of every frame of each gesture in a sequence of that size. */
export async function measure(size: Size, frames: number): Promise<Record<string, number[]>> {
  const costs: Record<string, number[]> = {};
  for (const [name, begin] of Object.entries(GESTURES)) {
    await show(size);
    await frame();
    await frame();
    const step = begin();
    const list: number[] = [];
    for (let index = 0; index < frames; index++) {
      await frame();
      list.push(await cost(() => step(index)));
    }
    costs[name] = list;
    dispatchEvent(new PointerEvent('pointerup', { pointerId: 1 }));
    store.set({ playing: false });
  }
  return costs;
}
