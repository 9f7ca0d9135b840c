/**
 * How smoothly colours change under the pointer: `node bench/grading.mjs`, once the program is built. Moving a slider of
 * the colour panel should draw as many frames of a 1080p film as playing it does.
 */

import { loadavg } from 'node:os';
import { openFilm } from './program.mjs';

/** Milliseconds. */
const SPAN = 2000;
const ROUNDS = 3;

const { page, end } = await openFilm();
await page.evaluate(() => {
  const { get, select, showColorTools } = __zaverel;
  select(Object.values(get().project.clips).flatMap(({ id, kind }) => (kind === 'video' ? [id] : [])));
  showColorTools();
  const { drawArrays } = WebGL2RenderingContext.prototype;
  let isNew = true;
  WebGL2RenderingContext.prototype.drawArrays = function (/** @type {Parameters<typeof drawArrays>} */ ...args) {
    drawArrays.apply(this, args);
    if (!isNew) return;
    isNew = false;
    performance.mark('frame');
    // Everything that is drawn in one task belongs to one frame.
    setTimeout(() => {
      isNew = true;
    });
  };
});
const drawn = () => page.evaluate(() => performance.getEntriesByName('frame').length);

const slider = page.locator('[data-pane="inspector"] input[type="range"]').nth(4);
await slider.scrollIntoViewIfNeeded();

async function slide() {
  await slider.hover();
  await page.mouse.down();
  // The pointer is moved by the page itself. Moves sent from outside would arrive too slowly, and skip frames.
  await slider.evaluate(async (element, span) => {
    const { left, width } = element.getBoundingClientRect();
    for (const from = performance.now(); performance.now() - from < span; ) {
      await new Promise(requestAnimationFrame);
      const clientX = left + width * (0.5 + 0.4 * Math.sin((performance.now() - from) / 300));
      dispatchEvent(new PointerEvent('pointermove', { pointerId: 1, clientX }));
    }
  }, SPAN);
  await page.mouse.up();
}

async function play() {
  await page.evaluate(() => __zaverel.set({ playing: true }));
  await page.waitForTimeout(SPAN);
  await page.evaluate(() => __zaverel.set({ playing: false }));
}

let sliding = 0;
let playing = 0;
for (let round = 0; round < ROUNDS; round++) {
  const before = await drawn();
  await slide();
  const between = await drawn();
  await play();
  sliding += between - before;
  playing += (await drawn()) - between;
}
console.log(`Moving a slider draws ${(sliding / playing).toFixed(2)} times as many frames as playing.`);
console.log(
  `It drew ${sliding} in ${(ROUNDS * SPAN) / 1000} seconds. The machine’s load is ${loadavg()[0]?.toFixed(1)}.`,
);
await end();
process.exit();
