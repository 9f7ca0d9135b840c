/** What the tests of the viewer's canvas without a GPU work with, in the page. */

import type { Compositor } from '#window/engine/gl/Compositor.ts';
import { draw, type LayerDraw } from '#window/engine/gl/passes/layer.ts';
import { readSmall } from '#window/engine/gl/readback.ts';
import { SoftwareScreen } from '#window/engine/preview/SoftwareScreen.ts';
import { beginFrame, HEIGHT, picture, WIDTH } from './kit.ts';

const screen = new SoftwareScreen(beginFrame());
const context = screen.canvas.getContext('2d')!;

/** Uploads footage that gets redder to the right and greener upwards. */
function lendFootage(comp: Compositor, w: number, h: number): void {
  const pixels = new Uint8Array(w * h * 4);
  for (let i = 0; i < w * h; i++) pixels.set([(255 * (i % w)) / w, (255 * Math.floor(i / w)) / h, 90, 255], 4 * i);
  comp.lendPixels('footage', w, h, pixels);
}

/**
 * Draws these layers over footage, in a viewer of the whole size and then of half of it. Returns for both the mean
 * difference between the screen's colours and those of WebGL.
 */
export async function differences(layers: Partial<LayerDraw>[]): Promise<number[]> {
  const comp = beginFrame();
  lendFootage(comp, 480, 270);
  const title = picture(comp, 'title', (c) => {
    c.fillStyle = 'rgb(255 128 0 / 50%)';
    c.fillRect(40, 30, 100, 60);
    c.fillStyle = '#fff';
    c.fillRect(100, 60, 120, 20);
  });
  const drawAll = () => {
    comp.begin(true);
    for (const layer of layers) draw(comp, { ...title, key: 'footage', ...layer });
  };
  const found: number[] = [];
  for (const [w, h] of [
    [WIDTH, HEIGHT],
    [WIDTH / 2, HEIGHT / 2],
  ] as const) {
    comp.setSize(w, h, WIDTH, HEIGHT);
    drawAll();
    screen.show();
    while (screen.isBusy) await new Promise((resolve) => setTimeout(resolve));
    const shown = context.getImageData(0, 0, w, h).data;
    drawAll();
    const drawn = readSmall(comp, w, h);
    let sum = 0;
    for (let y = 0; y < h; y++) {
      const [above, below] = [4 * w * y, 4 * w * (h - 1 - y)];
      for (let i = 0; i < 4 * w; i++) sum += Math.abs(shown[above + i]! - drawn[below + i]!);
    }
    found.push(sum / drawn.length);
  }
  return found;
}

/** Counts the draws of WebGL for frames in which only the footage changes. */
export function passesOfPlaying(frames: number): number {
  const comp = beginFrame();
  const title = picture(comp, 'title', '#08f');
  const { gl } = comp.gpu;
  const { drawArrays } = gl;
  let passes = 0;
  for (let frame = 0; frame <= frames; frame++) {
    comp.begin(true);
    lendFootage(comp, 480, 270);
    draw(comp, { ...title, key: 'footage' });
    draw(comp, { ...title, scale: 0.3 });
    screen.show();
    // The first one has the title drawn.
    gl.drawArrays = (...args) => {
      passes++;
      drawArrays.apply(gl, args);
    };
  }
  gl.drawArrays = drawArrays;
  return passes;
}

/**
 * Shows a frame that only WebGL can draw. Returns whether it is still being read back, and how often the window was
 * blocked.
 */
export function askForGraded(): { isBusy: boolean; waits: number } {
  const comp = beginFrame();
  const { gl } = comp.gpu;
  const { readPixels } = gl;
  let waits = 0;
  gl.readPixels = (...args: unknown[]) => {
    // Into a buffer of the GPU's own, nothing has to be there yet.
    if (typeof args.at(-1) === 'object') waits++;
    Reflect.apply(readPixels, gl, args);
  };
  comp.begin();
  draw(comp, picture(comp, 'title', '#08f'));
  screen.show();
  gl.readPixels = readPixels;
  return { isBusy: screen.isBusy, waits };
}
