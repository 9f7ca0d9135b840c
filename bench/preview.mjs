/**
 * What a frame of the viewer costs beside its shaders: `node bench/preview.mjs`, once the program is built. In 1080p,
 * with a new picture of a video, a grade and a title, everything around the shaders should take less than 3 ms, and the
 * title should be neither drawn nor uploaded again.
 */

import { loadavg } from 'node:os';
import { openFilm, viewerByHand } from './program.mjs';

/**
 * Draws frames of the viewer one by one. Runs in the window.
 * @param {{ viewer: ReturnType<typeof viewerByHand>, rounds: number }} given
 */
async function measure({ viewer: { tick, gl }, rounds }) {
  const { seek } = __zaverel;

  const work = { uploads: 0, texts: 0, copying: 0 };
  const { texImage2D, drawArrays } = gl;
  gl.texImage2D = (/** @type {unknown[]} */ ...args) => {
    work.uploads++;
    Reflect.apply(texImage2D, gl, args);
  };
  const { fillText } = CanvasRenderingContext2D.prototype;
  CanvasRenderingContext2D.prototype.fillText = function (/** @type {Parameters<typeof fillText>} */ ...args) {
    work.texts++;
    fillText.apply(this, args);
  };
  // Without a GPU the picture's colours are worked out as it comes, before the frame.
  let copied = 0;
  globalThis.VideoFrame = new Proxy(VideoFrame, {
    construct(target, args) {
      copied = performance.now();
      return Reflect.construct(target, args);
    },
  });
  const { close } = VideoFrame.prototype;
  VideoFrame.prototype.close = function () {
    work.copying += performance.now() - copied;
    close.call(this);
  };

  const pixel = new Uint8Array(4);
  /** Milliseconds until what is drawn is there. @param {() => void} run */
  const time = (run) => {
    const from = performance.now();
    run();
    const target = gl.getParameter(gl.READ_FRAMEBUFFER_BINDING);
    gl.bindFramebuffer(gl.READ_FRAMEBUFFER, null);
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
    gl.bindFramebuffer(gl.READ_FRAMEBUFFER, target);
    return performance.now() - from;
  };
  let frame = 0;
  /** Milliseconds of the next frame that has a new picture. */
  const next = async () => {
    seek(++frame / 30);
    for (;;) {
      Object.assign(work, { uploads: 0, texts: 0 });
      const ms = time(() => tick(performance.now()));
      if (work.uploads > 0) return ms;
      work.copying = 0;
      await new Promise((resolve) => setTimeout(resolve, 10));
    }
  };

  const whole = [];
  const bare = [];
  const around = [];
  const copying = [];
  const titles = { uploads: 0, texts: 0 };
  for (let i = 0; i < 5; i++) await next();
  for (let round = 0; round < rounds; round++) {
    const ms = await next();
    whole.push(ms);
    copying.push(work.copying);
    titles.uploads += work.uploads - 1;
    titles.texts += work.texts;

    // The first thing drawn is the video, by the main program.
    let pass = 0;
    gl.drawArrays = (...args) => {
      drawArrays.apply(gl, args);
      if (pass > 0) return;
      time(() => {});
      pass = time(() => drawArrays.apply(gl, args));
    };
    await next();
    bare.push(pass);

    gl.drawArrays = () => {};
    around.push(await next());
    gl.drawArrays = drawArrays;
  }
  const median = (/** @type {number[]} */ list) => list.sort((a, b) => a - b)[list.length >> 1] ?? 0;
  return { whole: median(whole), bare: median(bare), around: median(around), copying: median(copying), titles };
}

const { page, end } = await openFilm();
const viewer = await page.evaluateHandle(viewerByHand);
const { whole, bare, around, copying, titles } = await page.evaluate(measure, { viewer, rounds: 30 });
console.log(`A frame takes ${whole.toFixed(1)} ms: ${(whole / bare).toFixed(2)} times one bare pass over its video.`);
console.log(`Everything around the shaders takes ${around.toFixed(1)} ms of it.`);
if (copying > 0) console.log(`Without a GPU, the video’s colours take another ${copying.toFixed(1)} ms.`);
console.log(`The title was drawn ${titles.texts} times again, and uploaded ${titles.uploads} times.`);
console.log(`The machine’s load is ${loadavg()[0]?.toFixed(1)}.`);
await end();
process.exit();
