/**
 * The window's longest task while the tab of sound effects opens, beside 50 ms and beside the tab of the user's own clips:
 * `node bench/sounds.mjs`, after a build. The first should stay below 1.
 */

import { longestTask, median } from './longestTask.mjs';
import { openProgram } from './program.mjs';

const LIMIT = 50;
const ROUNDS = 7;

const { page, end } = await openProgram();

/** @param {string} binTab */
async function open(binTab) {
  await page.evaluate(() => __zaverel.set({ binTab: 'media' }));
  await page.waitForTimeout(500);
  return longestTask(page, () => page.evaluate((binTab) => __zaverel.set({ binTab }), binTab));
}

const first = await open('sfx');
const rounds = [];
for (let round = 0; round < ROUNDS; round++) rounds.push({ sounds: await open('sfx'), own: await open('mine') });
const sounds = median(rounds.map((round) => round.sounds));
const own = median(rounds.map((round) => round.own));
console.log(
  `sound tab: the first time ×${(first / LIMIT).toFixed(2)}, then ×${(sounds / LIMIT).toFixed(2)} of ${LIMIT} ms; ×${(sounds / own).toFixed(2)} of the tab of own clips`,
);
await end();
