/**
 * What captions cost while a film plays: `node bench/captions.mjs`, once the program is built. An hour of them, word by
 * word over a 1080p video, should cost at most 1.3 times the same film without any, outside the shaders; and each should
 * be uploaded only when it has changed. A script that is pasted into one should hold up the window for 50 ms at most.
 */

import { loadavg } from 'node:os';
import { longestTask } from './longestTask.mjs';
import { openFilm, viewerByHand } from './program.mjs';

/**
 * Draws the film's frames one by one, with and without captions in turns. Runs in the window.
 * @param {{ viewer: ReturnType<typeof viewerByHand>, rounds: number, span: number }} given
 */
async function measure({ viewer: { tick, gl }, rounds, span }) {
  const { preview, seek, get, set, select, addCaptionClip } = __zaverel;
  const without = get().project;
  const id = addCaptionClip('pop', 'كل كلمة بتظهر لوحدها في وقتها بالظبط مع الصوت');
  select([]);
  const clips = { ...get().project.clips };
  const first = clips[id];
  if (!first) throw new Error('There is no caption');
  for (let i = 1; i < 900; i++) clips[`caption${i}`] = { ...first, id: `caption${i}`, start: 4 * i };
  const captioned = { ...get().project, clips };

  const uploads = { captions: 0, pictures: 0 };
  const { texImage2D, texSubImage2D } = gl;
  const count = (/** @type {unknown} */ source) => {
    if (source instanceof HTMLCanvasElement) uploads.captions++;
    else if (source) uploads.pictures++;
  };
  gl.texImage2D = (/** @type {unknown[]} */ ...args) => {
    count(args.at(-1));
    Reflect.apply(texImage2D, gl, args);
  };
  gl.texSubImage2D = (/** @type {unknown[]} */ ...args) => {
    const isFirstStrip = args[3] === 0;
    if (isFirstStrip) count(args.at(-1));
    Reflect.apply(texSubImage2D, gl, args);
  };
  gl.drawArrays = () => {};

  const rest = () => new Promise((resolve) => setTimeout(resolve, 5));
  const draw = () => {
    const from = performance.now();
    tick(from);
    return performance.now() - from;
  };
  let frame = 30;
  /**
   * Milliseconds of the next frame. It is drawn with its caption at once, and again when the video's picture has come:
   * what drawing it twice takes is found by drawing it once more.
   */
  const next = async () => {
    seek(++frame / 30);
    // The rest of the window follows first.
    await rest();
    uploads.pictures = 0;
    const first = draw();
    if (uploads.pictures > 0) return first;
    for (;;) {
      await rest();
      const last = draw();
      if (uploads.pictures === 0) continue;
      preview.invalidate();
      return first + last - draw();
    }
  };
  const everyFrame = () => Array.from({ length: span }, () => /** @type {number[]} */ ([]));
  /** What each frame cost in each round. */
  const costs = { without: everyFrame(), captioned: everyFrame() };
  let uploaded = 0;
  for (let i = 0; i < 5; i++) await next();
  for (let round = 0; round < rounds; round++) {
    for (const [way, project] of /** @type {const} */ ([
      ['without', without],
      ['captioned', captioned],
    ])) {
      set({ project });
      frame = 30;
      await next();
      uploads.captions = 0;
      for (const rounds of costs[way]) rounds.push(await next());
      uploaded += uploads.captions;
    }
  }
  // On a busy machine a frame takes many times as long now and then. One that has more to do does so in every round.
  const middle = (/** @type {number[]} */ all) => all.sort((a, b) => a - b)[all.length >> 1] ?? 0;
  const mean = (/** @type {number[][]} */ frames) => frames.reduce((sum, all) => sum + middle(all), 0) / span;
  return { without: mean(costs.without), captioned: mean(costs.captioned), uploaded };
}

const ROUNDS = 3;
/** Frames. */
const SPAN = 40;
const { page, end } = await openFilm();

const film = await page.evaluateHandle(() => __zaverel.get().project);
await page.evaluate(() => __zaverel.addCaptionClip('pop', 'كلمة'));
await page.locator('textarea').first().click();
const script = Array.from({ length: 3000 }, (_, i) => `كلمة${'ابتجحدرسشصعف'[i % 12]}${'قكلمنهوي'[i % 7]}`).join(' ');
const pasting = await longestTask(page, () => page.keyboard.insertText(script));
console.log(`A pasted script of 3000 words holds up the window for ${pasting.toFixed(0)} ms.`);
await page.evaluate((project) => __zaverel.set({ project }), film);

const viewer = await page.evaluateHandle(viewerByHand);
const { without, captioned, uploaded } = await page.evaluate(measure, { viewer, rounds: ROUNDS, span: SPAN });
console.log(`With captions a frame costs ${(captioned / without).toFixed(2)} times as much, outside the shaders.`);
console.log(`That is ${captioned.toFixed(1)} ms. In ${ROUNDS * SPAN} frames, ${uploaded} of its words were painted.`);
console.log(`The machine’s load is ${loadavg()[0]?.toFixed(1)}.`);
await end();
process.exit();
