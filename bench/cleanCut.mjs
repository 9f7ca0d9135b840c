/**
 * The window's longest task while a slider of the clean cut is moved, for an hour of talk, beside 50 ms:
 * `node bench/cleanCut.mjs`, after a build. All should stay below 1.
 */

import { longestTask, median } from './longestTask.mjs';
import { make, openProgram } from './program.mjs';
import { installRecogniser } from './recogniser.mjs';

const LIMIT = 50;
const ROUNDS = 5;
/** Seconds, and from one word to the next. */
const LENGTH = 3600;
const PACE = 0.5;

const WORDS = ['النهارده', 'هنتكلم', 'يعني', 'عن', 'المونتاج', 'ااه', 'وازاي', 'تخلي', 'الفيديو', 'أسرع', 'وأسهل'];
installRecogniser(LENGTH, PACE, (i) => WORDS[(i * i) % WORDS.length] ?? '');
// A pause after every eight words.
const sound = 'aevalsrc=0.3*sin(900*t)*lt(mod(t\\,0.5)\\,0.45)*lt(mod(t\\,5)\\,4):s=8000';
const talk = make('talk.wav', `-f lavfi -i ${sound}:d=${LENGTH}`);
const { page, end } = await openProgram();
await page.evaluate(async (path) => {
  const [id = ''] = await __zaverel.importPaths([path]);
  __zaverel.addAssetClip(id);
  __zaverel.setLang('en');
  __zaverel.openCleanCut();
}, talk);
await page.getByRole('button', { name: 'More settings' }).click({ timeout: 120_000 });

/** @param {string} name */
async function move(name) {
  const slider = page.getByRole('dialog').getByRole('slider', { name });
  await slider.scrollIntoViewIfNeeded();
  const { x, y, width, height } = (await slider.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  await page.mouse.move(x + width * 0.3, y + height / 2);
  await page.mouse.down();
  for (let i = 0; i < 20; i++) {
    await page.mouse.move(x + width * (0.3 + i / 100), y + height / 2);
    await page.waitForTimeout(50);
  }
  await page.mouse.up();
}

for (const name of ['Cut pauses longer than', 'Keep around speech', 'Quieter than this is silence']) {
  const rounds = [];
  for (let round = 0; round < ROUNDS; round++) rounds.push(await longestTask(page, () => move(name)));
  console.log(`${name}: ×${(median(rounds) / LIMIT).toFixed(2)} of ${LIMIT} ms`);
}
await end();
