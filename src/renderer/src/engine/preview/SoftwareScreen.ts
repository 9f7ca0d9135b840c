/**
 * The viewer's canvas without a GPU. Footage is in memory there, and goes straight onto it; WebGL draws only what lies
 * over that, and only when it has changed. A canvas of WebGL's own would keep the window waiting with every frame.
 */

import { BYTES_PER_PIXEL, FrameReadback } from '../exporter/FrameReadback.ts';
import { Overlay } from '../exporter/Overlay.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { areSameLayers, type DeferredFrame, type PlainLayer } from '../gl/deferredFrame.ts';
import { STRAIGHT_ALPHA_SHADER } from '../gl/shaders/plain.ts';
import { WHOLE_TARGET } from '../gl/shaders/shader.ts';

/** In pixels. */
type Size = Compositor['size'];

/** Where the browser takes WebGL's stand-in for a GPU, it would draw with that here too. */
const ON_PROCESSOR = { willReadFrequently: true };

export class SoftwareScreen {
  readonly canvas = document.createElement('canvas');
  private readonly context = this.canvas.getContext('2d', { alpha: false, ...ON_PROCESSOR })!;
  /** Holds pixels while they are drawn: by themselves they can't be scaled. */
  private readonly sheet = new OffscreenCanvas(1, 1).getContext('2d', { alpha: false, ...ON_PROCESSOR })!;
  /** What lies over the footage. */
  private readonly over = new OffscreenCanvas(1, 1).getContext('2d', ON_PROCESSOR)!;
  private overlay: Overlay | null = null;
  /** What the canvas shows; null where WebGL drew all of it. */
  private shown: PlainLayer[] | null = null;
  private readonly comp: Compositor;
  /** Brings the frames that WebGL draws whole. */
  private reader: FrameReadback | null = null;
  private pixels = new Uint8Array();
  private isReading = false;
  /** How long pictures take to the screen, in seconds. */
  lag = 0;

  constructor(comp: Compositor) {
    this.comp = comp;
    comp.isScaled = true;
  }

  /** Whether the last frame is still being drawn: another one would only make it later. */
  get isBusy(): boolean {
    return this.isReading;
  }

  /** Shows the frame that was drawn last, as soon as it is there. */
  show(): void {
    const { ground, size } = this.comp;
    const layers = ground && layersOf(ground);
    if (!layers) {
      this.showScene(size);
      return;
    }
    const { shown } = this;
    const isResized = resize(this.canvas, size.w, size.h);
    this.shown = layers;
    if (!isResized && shown && areSameLayers(layers, shown)) return;
    this.noteLag(0);
    this.context.resetTransform();
    this.context.clearRect(0, 0, size.w, size.h);
    try {
      this.layAll(layers);
    } catch (error) {
      if (!this.comp.lost) throw error;
    }
  }

  /** A single slow frame doesn't count for much, like the first of a kind. */
  private noteLag(seconds: number): void {
    this.lag += (seconds - this.lag) / (seconds < this.lag ? 3 : 15);
  }

  private async showScene({ w, h }: Size): Promise<void> {
    const length = w * h * BYTES_PER_PIXEL.rgba;
    if (!this.reader || this.pixels.length !== length) {
      this.reader = new FrameReadback(this.comp);
      this.pixels = new Uint8Array(length);
    }
    this.isReading = true;
    const from = performance.now();
    this.reader.begin(this.pixels);
    try {
      await this.reader.finish();
      resize(this.canvas, w, h);
      this.shown = null;
      this.lay(this.pixels, { w, h }, WHOLE_TARGET, 1);
      // A picture comes while the one before is drawn, and waits half of that time.
      this.noteLag((1.5 * (performance.now() - from)) / 1000);
    } catch {
      // WebGL has stopped: the frame is drawn again once it goes on.
    }
    this.isReading = false;
  }

  private layAll(layers: PlainLayer[]): void {
    const first = layers.findIndex(({ picture }) => !picture.pixels);
    const inMemory = first < 0 ? layers : layers.slice(0, first);
    for (const { picture, place, opacity } of inMemory) this.lay(picture.pixels!, picture, place, opacity);
    const rest = layers.slice(inMemory.length);
    if (rest.length > 0) this.layOverlay(rest);
  }

  /** Lays pixels over the canvas, the bottom row first. */
  private lay(pixels: Uint8Array<ArrayBuffer>, size: Size, place: Float32Array, opacity: number): void {
    const { context, canvas, sheet } = this;
    putPixels(sheet, pixels, size);
    const [a = 0, b = 0, , c = 0, d = 0, , e = 0, f = 0] = place;
    const [x, y] = [canvas.width / 2, canvas.height / 2];
    context.setTransform(a * x, -b * y, c * x, -d * y, (1 + e) * x, (1 - f) * y);
    context.globalAlpha = opacity;
    context.drawImage(sheet.canvas, -1, -1, 2, 2);
  }

  private layOverlay(layers: PlainLayer[]): void {
    const { comp, context, canvas, over } = this;
    if (!this.overlay?.isOf(layers)) {
      this.overlay = new Overlay(layers, comp.size);
      const { box } = this.overlay;
      if (box.w * box.h > 0) putPixels(over, readOverlay(comp, this.overlay), box);
    }
    const { x, y, w, h } = this.overlay.box;
    if (w * h === 0) return;
    context.setTransform(1, 0, 0, -1, x, canvas.height - y);
    context.globalAlpha = 1;
    context.drawImage(over.canvas, 0, 0);
  }
}

/** From the back to the front. */
function layersOf({ footage, layers }: DeferredFrame): PlainLayer[] {
  if (!footage) return layers;
  const box = { x: 0, y: 0, w: footage.w, h: footage.h };
  return [{ picture: footage, version: footage.version ?? 0, place: WHOLE_TARGET, opacity: 1, box }, ...layers];
}

/** RGBA, the bottom row first. */
function readOverlay(comp: Compositor, overlay: Overlay): Uint8Array<ArrayBuffer> {
  const { gpu, targets, size } = comp;
  const { x, y, w, h } = overlay.box;
  const drawn = overlay.draw(comp);
  const straight = targets.take(size.w, size.h, true);
  gpu.into(straight, false, overlay.box);
  gpu.use(STRAIGHT_ALPHA_SHADER);
  gpu.draw(drawn.tex);
  const pixels = new Uint8Array(w * h * 4);
  gpu.read(x, y, w, h, pixels);
  targets.give(drawn);
  targets.give(straight);
  return pixels;
}

/** Makes these pixels all that is on the canvas. */
function putPixels(context: OffscreenCanvasRenderingContext2D, pixels: Uint8Array<ArrayBuffer>, { w, h }: Size): void {
  resize(context.canvas, w, h);
  const bytes = new Uint8ClampedArray(pixels.buffer, pixels.byteOffset, pixels.length);
  context.putImageData(new ImageData(bytes, w, h), 0, 0);
}

/** Returns false for a canvas that has this size already: another one would empty it. */
function resize(canvas: HTMLCanvasElement | OffscreenCanvas, width: number, height: number): boolean {
  if (canvas.width === width && canvas.height === height) return false;
  Object.assign(canvas, { width, height });
  return true;
}
