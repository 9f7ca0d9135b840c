/**
 * The viewer's canvas when there is no GPU. Footage is in memory then and is drawn straight on a 2D canvas; WebGL draws
 * only the layers over it, and only when they have changed. A WebGL canvas would block the window with every frame.
 */

import { BYTES_PER_PIXEL, FrameReadback } from '../exporter/FrameReadback.ts';
import { Overlay } from '../exporter/Overlay.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { areSameLayers, type DeferredFrame, type PlainLayer } from '../gl/deferredFrame.ts';
import { STRAIGHT_ALPHA_SHADER } from '../gl/shaders/plain.ts';
import { WHOLE_TARGET } from '../gl/shaders/shader.ts';

/** In pixels. */
type Size = Compositor['size'];

/**
 * Keeps a canvas in memory. Otherwise the browser draws it with the software that replaces the GPU, which is slower.
 */
const ON_PROCESSOR = { willReadFrequently: true };

export class SoftwareScreen {
  readonly canvas = document.createElement('canvas');
  private readonly context = this.canvas.getContext('2d', { alpha: false, ...ON_PROCESSOR })!;
  /** Pixels are put here first, since `putImageData` can't scale them. */
  private readonly sheet = new OffscreenCanvas(1, 1).getContext('2d', { alpha: false, ...ON_PROCESSOR })!;
  /** What lies over the footage. */
  private readonly over = new OffscreenCanvas(1, 1).getContext('2d', ON_PROCESSOR)!;
  private overlay: Overlay | null = null;
  /** The layers that the canvas shows; null when WebGL drew the whole frame. */
  private shown: PlainLayer[] | null = null;
  private readonly comp: Compositor;
  /** Reads the frames that WebGL draws whole. */
  private reader: FrameReadback | null = null;
  private pixels = new Uint8Array();
  private isReading = false;
  /** How long a picture takes until it is on screen, in seconds. The sound is delayed by this much. */
  lag = 0;

  constructor(comp: Compositor) {
    this.comp = comp;
    comp.canScaleFootage = true;
  }

  /** Whether the last frame is still being read. Another one would only delay it. */
  get isBusy(): boolean {
    return this.isReading;
  }

  /** Shows the frame that the compositor drew last. */
  show(): void {
    const { deferred, size } = this.comp;
    const layers = deferred && layersOf(deferred);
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
      this.drawLayers(layers);
    } catch (error) {
      if (!this.comp.lost) throw error;
    }
  }

  /** Follows a longer time slowly, so that a single slow frame hardly counts. */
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
      this.drawPixels(this.pixels, { w, h }, WHOLE_TARGET, 1);
      // A frame waits for the one before it, for half of its drawing time on average.
      this.noteLag((1.5 * (performance.now() - from)) / 1000);
    } catch {
      // The WebGL context is lost. When it is restored, the frame is drawn again.
    }
    this.isReading = false;
  }

  private drawLayers(layers: PlainLayer[]): void {
    const first = layers.findIndex(({ picture }) => !picture.pixels);
    const inMemory = first < 0 ? layers : layers.slice(0, first);
    for (const { picture, place, opacity } of inMemory) this.drawPixels(picture.pixels!, picture, place, opacity);
    const rest = layers.slice(inMemory.length);
    if (rest.length > 0) this.drawOverlay(rest);
  }

  /** Draws pixels over the canvas, the bottom row first. */
  private drawPixels(pixels: Uint8Array<ArrayBuffer>, size: Size, place: Float32Array, opacity: number): void {
    const { context, canvas, sheet } = this;
    putPixels(sheet, pixels, size);
    const [a = 0, b = 0, , c = 0, d = 0, , e = 0, f = 0] = place;
    const [x, y] = [canvas.width / 2, canvas.height / 2];
    context.setTransform(a * x, -b * y, c * x, -d * y, (1 + e) * x, (1 - f) * y);
    context.globalAlpha = opacity;
    context.drawImage(sheet.canvas, -1, -1, 2, 2);
  }

  private drawOverlay(layers: PlainLayer[]): void {
    const { comp, context, canvas, over } = this;
    if (!this.overlay?.hasLayers(layers)) {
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

/** Returns the footage and the layers over it, from the back to the front. */
function layersOf({ footage, layers }: DeferredFrame): PlainLayer[] {
  if (!footage) return layers;
  const box = { x: 0, y: 0, w: footage.w, h: footage.h };
  return [{ picture: footage, version: footage.version ?? 0, place: WHOLE_TARGET, opacity: 1, box }, ...layers];
}

/** Draws the overlay, and returns its pixels: RGBA with straight alpha, the bottom row first. */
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
  targets.giveBack(drawn);
  targets.giveBack(straight);
  return pixels;
}

/** Gives the canvas the size of these pixels, and puts them on it. */
function putPixels(context: OffscreenCanvasRenderingContext2D, pixels: Uint8Array<ArrayBuffer>, { w, h }: Size): void {
  resize(context.canvas, w, h);
  const bytes = new Uint8ClampedArray(pixels.buffer, pixels.byteOffset, pixels.length);
  context.putImageData(new ImageData(bytes, w, h), 0, 0);
}

/** Returns false when the canvas has this size already. Setting the size again would clear it. */
function resize(canvas: HTMLCanvasElement | OffscreenCanvas, width: number, height: number): boolean {
  if (canvas.width === width && canvas.height === height) return false;
  Object.assign(canvas, { width, height });
  return true;
}
