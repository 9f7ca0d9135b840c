/**
 * What the scopes cost: `node bench/scopes.mjs`, once the program is built. Each of them should take at most a fifth of
 * the frame that it measures, and gets only some of them while the film plays.
 */

import { openFilm } from './program.mjs';

/** What measuring adds to a frame, as a share of it. Runs in the window. @param {number} rounds */
async function measure(rounds) {
  const { preview } = __zaverel;
  const { scopeSink } = preview;
  if (!scopeSink) throw new Error('The scopes are closed');
  preview.scopeSink = null;
  /** Milliseconds. @param {() => void} run */
  const time = (run) => {
    const from = performance.now();
    run();
    return performance.now() - from;
  };
  /** @type {Record<'bare' | 'read' | 'paint', number[]>} */
  const took = { bare: [], read: [], paint: [] };
  for (let i = 0; i < rounds; i++) {
    /** @type {Uint8Array} */
    let pixels = new Uint8Array();
    // A frame is there only when something is read from it.
    took.bare.push(time(() => preview.grab(1, 1)));
    took.read.push(time(() => (pixels = preview.grab(256, 144) ?? pixels)));
    took.paint.push(time(() => scopeSink(pixels, 256, 144)));
    await new Promise((resolve) => setTimeout(resolve));
  }
  preview.scopeSink = scopeSink;
  // What else the machine does makes many of them slower.
  const quarter = (/** @type {number[]} */ list) => list.sort((a, b) => a - b)[list.length >> 2] ?? 0;
  return (quarter(took.read) + quarter(took.paint)) / quarter(took.bare) - 1;
}

const { page, end } = await openFilm();
await page.evaluate(() => __zaverel.set({ scopesOpen: true }));
for (const tab of await page.locator('section:has(> canvas) [role="radio"]').all()) {
  await tab.click();
  const share = await page.evaluate(measure, 100);
  console.log(`${await tab.innerText()}: ${(share * 100).toFixed(0)} % of a frame`);
}
await end();
process.exit();
