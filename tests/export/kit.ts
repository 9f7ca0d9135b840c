/** What the tests of exports work with, in the page. */

// The store reads the bridge as it loads.
import '#window/state/testing.ts';

import { projectLutIds } from '#shared/color/projectLuts.ts';
import type { ExportResult } from '#shared/media.ts';
import type { Project } from '#shared/project.ts';
import { BYTES_PER_PIXEL, FrameReadback } from '#window/engine/exporter/FrameReadback.ts';
import { toYuv } from '#window/engine/exporter/yuv.ts';
import { Compositor } from '#window/engine/gl/Compositor.ts';
import { draw } from '#window/engine/gl/passes/layer.ts';
import { getLut } from '#window/engine/loaded/luts.ts';
import { preview } from '#window/engine/preview.ts';
import { type ExportSettings, runExport } from '#window/jobs/export.ts';
import { get, set } from '#window/state/store.ts';
import { host } from '#window/state/testing.ts';
import { WAIT_LIMIT } from '../limits.ts';

export { preview, runExport };

/** Sends the bridge's exports and all requests for media to the test's host (host.ts). */
export function connectHost(url: string): void {
  const ask = async (name: string, id = '', body?: BodyInit) => {
    const answer = await fetch(`${url}/${name}?id=${id}`, { method: 'POST', body });
    if (!answer.ok) throw new Error(await answer.text());
    return answer.json();
  };
  host.exportStart = (job) => ask('exportStart', '', JSON.stringify(job));
  // Requests that are under way together arrive in any order.
  let sent: Promise<ExportResult | null> = Promise.resolve(null);
  host.exportFrame = (id, pixels) => {
    const frame = new Uint8Array(pixels);
    sent = sent.catch(() => null).then(() => ask('exportFrame', id, frame));
    return sent;
  };
  host.exportFinish = (id) => ask('exportFinish', id);
  host.exportCancel = (id) => ask('exportCancel', id);
  host.fileExists = (path) => ask('fileExists', '', path);

  const served = (address: string) => address.replace('media://local', url);
  const load = window.fetch;
  window.fetch = (input, init) => load(typeof input === 'string' ? served(input) : input, init);
  for (const { prototype } of [HTMLMediaElement, HTMLImageElement]) {
    const src = Object.getOwnPropertyDescriptor(prototype, 'src');
    Object.defineProperty(prototype, 'src', {
      set(this: HTMLElement, address: string) {
        src?.set?.call(this, served(address));
      },
    });
  }
}

/** The decoded frames that nobody has closed yet. */
const openFrames = new Set<VideoFrame>();

const { close } = VideoFrame.prototype;
VideoFrame.prototype.close = function () {
  openFrames.delete(this);
  close.call(this);
};
globalThis.VideoFrame = new Proxy(VideoFrame, {
  construct(target, args) {
    const frame = Reflect.construct(target, args);
    openFrames.add(frame);
    return frame;
  },
});
let decoders = 0;

globalThis.VideoDecoder = new Proxy(VideoDecoder, {
  construct(target, [init]: [VideoDecoderInit]) {
    decoders++;
    const output = (frame: VideoFrame) => {
      openFrames.add(frame);
      init.output(frame);
    };
    return Reflect.construct(target, [{ ...init, output }]);
  },
});

/**
 * Exports a project. Returns the result, the reported progress, the LUTs that were loaded too late, the number of
 * decoders, and how many decoded frames were never closed.
 */
export async function renderFilm(project: Project, settings: ExportSettings) {
  const reports: number[] = [];
  let missingLuts: string[] = [];
  decoders = 0;
  const { exportStart } = host;
  host.exportStart = async (job) => {
    missingLuts = projectLutIds(project).filter((id) => !getLut(id));
    return exportStart!(job);
  };
  const result = await runExport(project, settings, ({ frame }) => reports.push(frame), { cancelled: false });
  host.exportStart = exportStart;
  return { result, reports, missingLuts, decoders, leaked: openFrames.size };
}

/** How much a byte may differ on average. A difference of 1 doesn't count, since GPUs round differently. */
const ROUNDING = 0.05;

/**
 * Compares a film's frames (base64) with what the viewer shows at their times. Returns those that differ, with the mean
 * difference in an encoder's bytes. The viewer gets some time to load its pictures.
 */
export async function framesUnlikeViewer(
  project: Project,
  film: { t: number; pixels: string }[],
): Promise<{ t: number; difference: number }[]> {
  const { width, height } = project;
  set({ project, playing: false });
  preview.attach(document.createElement('canvas'));
  preview.setViewport(width, height);
  const unlike = [];
  for (const { t, pixels } of film) {
    set({ playhead: t });
    const expected = Uint8Array.from(atob(pixels), (letter) => letter.charCodeAt(0));
    const yuv = new Uint8Array(expected.length);
    let difference = 255;
    const end = performance.now() + WAIT_LIMIT;
    while (difference > ROUNDING && performance.now() < end) {
      await new Promise((resolve) => setTimeout(resolve, 50));
      const shown = preview.grab(width, height);
      if (!shown) continue;
      toYuv(shown, { w: width, h: height }, yuv);
      const beyond = yuv.reduce((sum, value, i) => sum + Math.max(0, Math.abs(value - expected[i]!) - 1), 0);
      difference = beyond / yuv.length;
    }
    if (difference > ROUNDING) unlike.push({ t, difference });
  }
  preview.detach();
  return unlike;
}

/** Returns a frame's bytes as the encoder gets them. */
export async function encoderBytes(
  pixels: Uint8Array<ArrayBuffer>,
  width: number,
  height: number,
  format: 'nv12' | 'yuv420p',
): Promise<number[]> {
  const comp = new Compositor(document.createElement('canvas'));
  comp.setSize(width, height, width, height);
  comp.begin();
  comp.uploadPixels('frame', width, height, pixels);
  draw(comp, { key: 'frame', width, height, x: 0, y: 0, scale: 1, rotation: 0, opacity: 1 });
  const reader = new FrameReadback(comp, format);
  reader.begin(new Uint8Array(width * height * BYTES_PER_PIXEL[format]));
  const bytes = await reader.finish();
  comp.dispose();
  return [...bytes];
}

let exporting: WebGL2RenderingContext | null = null;

/** Makes the running export lose its GPU. */
export function loseGpu(): void {
  exporting?.getExtension('WEBGL_lose_context')?.loseContext();
}

// Only exports wait for the GPU.
const { fenceSync } = WebGL2RenderingContext.prototype;
WebGL2RenderingContext.prototype.fenceSync = function (...args) {
  exporting = this;
  return fenceSync.apply(this, args);
};

/** Plays a project slowly in the viewer, and returns the red values of one row of each frame. */
export async function playRows(project: Project): Promise<number[][]> {
  const { width, height } = project;
  const wait = () => new Promise((resolve) => setTimeout(resolve, 50));
  const rows: number[][] = [];
  set({ project, playhead: 0, playing: false });
  preview.attach(document.createElement('canvas'));
  preview.setViewport(width, height);
  while (!preview.grab(width, height)?.some((value, i) => i % 4 < 3 && value > 0)) await wait();
  preview.scopeSink = (pixels, w, h) => {
    const start = w * (h >> 1);
    rows.push(Array.from({ length: w }, (_, x) => pixels[4 * (start + x)]!));
  };
  set({ playing: true, playRate: 0.2 });
  while (get().playing) await wait();
  preview.scopeSink = null;
  preview.detach();
  return rows;
}
