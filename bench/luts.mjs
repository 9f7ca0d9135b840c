/**
 * The window's longest task while the colour tab opens with 500 looks, beside 50 ms and beside the same with the ready
 * looks alone: `node bench/luts.mjs`, after a build. The first should stay below 1, the second near it.
 */

import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { longestTask, median } from './longestTask.mjs';
import { folder, openFilm } from './program.mjs';

const LIMIT = 50;
const ROUNDS = 7;
const SIDE = 33;

const levels = Array.from({ length: SIDE }, (_, i) => (i / (SIDE - 1)).toFixed(6));
const table = levels.flatMap((b) => levels.flatMap((g) => levels.map((r) => `${r} ${g} ${b}`))).join('\n');
const luts = Array.from({ length: 451 }, (_, i) => {
  const path = join(folder, `Look ${i}.cube`);
  writeFileSync(path, `LUT_3D_SIZE ${SIDE}\n${table}`);
  return { path, name: `Look ${i}` };
});

const { page, end } = await openFilm();

/** What the window's longest task takes of the processor while the tab opens. @param {{ path: string, name: string }[]} luts */
async function open(luts) {
  await page.evaluate((luts) => {
    const source = /** @type {const} */ ('folder');
    const group = { id: 'folder:/x', source, title: 'Looks', folder: '/x', luts, removable: true };
    __zaverel.set({ binTab: 'media', lutLibrary: luts.length > 0 ? [group] : [] });
  }, luts);
  await page.waitForTimeout(500);

  return longestTask(page, () => page.evaluate(() => __zaverel.set({ binTab: 'color' })));
}

await open(luts);
const rounds = [];
for (let round = 0; round < ROUNDS; round++) rounds.push({ many: await open(luts), few: await open([]) });
const many = median(rounds.map((round) => round.many));
const few = median(rounds.map((round) => round.few));
console.log(
  `500 looks: ×${(many / LIMIT).toFixed(2)} of ${LIMIT} ms, ×${(many / few).toFixed(2)} of the ready looks alone`,
);
await end();
