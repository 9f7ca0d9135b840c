/**
 * What the viewer shows, and what that costs: `node bench/preview.mjs`, once the program is built. In a real window
 * without a GPU, at least 25 of the 30 pictures that a 720p video has in a second should be seen, with a title over them;
 * the browser's own player shows them all. In 1080p, with a new picture of a video, a grade and a title, everything around
 * the shaders should take less than 3 ms, and the title should be neither drawn nor uploaded again.
 */

import { execFile } from 'node:child_process';
import { loadavg } from 'node:os';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import { runnerImport } from 'vite';
import { make, openFilm, viewerByHand } from './program.mjs';

/** For how long pictures on the screen are counted, in seconds. */
const SPAN = 5;

/** How many pictures are seen in a second: in the viewer, and in a plain player in its place. */
async function countSeen() {
  const { module } = await runnerImport(fileURLToPath(new URL('../tests/program/realWindow.ts', import.meta.url)));
  /** @type {import('../tests/program/realWindow.ts').RealWindow} */
  const window = await module.openRealWindow();
  const video = make('talk.mp4', '-f lavfi -i testsrc2=s=1280x720:r=30:d=20 -pix_fmt yuv420p');
  const place = await window.run(async (video) => {
    const [id = ''] = await __zaverel.importPaths([video]);
    __zaverel.addAssetClip(id);
    __zaverel.select([]);
    __zaverel.seek(0);
    __zaverel.addTextClip('Title');
    for (const { id, kind } of Object.values(__zaverel.get().project.clips)) {
      if (kind === 'text') __zaverel.updateClip(id, { duration: 20 });
    }
    await new Promise((resolve) => setTimeout(resolve, 3000));
    const viewer = document.querySelector('[data-pane="preview"] canvas');
    if (!viewer) throw new Error('There is no viewer');
    const { left, top, width } = viewer.getBoundingClientRect();
    const border = (outerWidth - innerWidth) / 2;
    return { left: left + screenX + border, top: top + screenY + outerHeight - innerHeight - border, width };
  }, video);

  const seen = async () => {
    // The upper edge of the picture, where the video counts its time.
    const part = ['-video_size', `${2 * Math.floor(place.width / 2)}x60`];
    const corner = `${window.env.DISPLAY}+${Math.round(place.left)},${Math.round(place.top)}`;
    const screen = ['-f', 'x11grab', '-draw_mouse', '0', '-framerate', '60', ...part, '-i', corner];
    const { stdout } = await promisify(execFile)(
      'ffmpeg',
      ['-v', 'error', ...screen, '-t', `${SPAN}`, '-f', 'framemd5', '-'],
      { env: window.env },
    );
    const pictures = stdout.split('\n').flatMap((line) => (line.startsWith('#') ? [] : [line.split(',').at(-1)]));
    return pictures.filter((picture, i) => i > 0 && picture !== pictures[i - 1]).length / SPAN;
  };
  await window.run(() => __zaverel.set({ playing: true }));
  const viewer = await seen();
  await window.run((video) => {
    __zaverel.set({ playing: false });
    const viewer = document.querySelector('[data-pane="preview"] canvas');
    const player = document.createElement('video');
    player.src = __zaverel.mediaUrl(video);
    player.style.cssText = 'position: absolute; inset: 0; width: 100%';
    viewer?.after(player);
    return player.play();
  }, video);
  const player = await seen();
  await window.end();
  return { viewer, player };
}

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

const seen = await countSeen();
console.log(`The viewer shows ${seen.viewer.toFixed(1)} pictures a second, a plain player ${seen.player.toFixed(1)}.`);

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
