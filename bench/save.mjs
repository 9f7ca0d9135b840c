/**
 * How long an autosave keeps the window from answering, beside writing the same project as JSON: `node bench/save.mjs`,
 * once the program is built. It should take less than the JSON does, also after a change of every clip.
 */

import { openProgram } from './program.mjs';

const ROUNDS = 9;
/** An autosave follows the change within so many milliseconds. */
const WAIT = 600;

const { page, end } = await openProgram();

/** @param {number} count */
function measure(count) {
  return page.evaluate(
    async ({ count, rounds, wait }) => {
      /** @param {() => unknown} work */
      const time = (work) => {
        const begun = performance.now();
        work();
        return performance.now() - begun;
      };
      /** @param {number[]} times */
      const median = (times) => (times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0).toFixed(1);
      /** How long a save takes that comes a while after a change of so many clips. @param {number} changed */
      const save = async (changed) => {
        __zaverel.edit((draft) => {
          const moved = Object.values(draft.clips)
            .slice(0, changed)
            .map((clip) => [clip.id, { ...clip, start: clip.start + 1 }]);
          draft.clips = { ...draft.clips, ...Object.fromEntries(moved) };
        });
        await new Promise((resolve) => setTimeout(resolve, wait));
        /** @type {Promise<void> | undefined} */
        let saved;
        const took = time(() => {
          saved = __zaverel.saveNow();
        });
        await saved;
        return took;
      };

      __zaverel.addTextClip('أهلًا وسهلًا');
      __zaverel.edit((draft) => {
        const clips = { ...draft.clips };
        const text = JSON.stringify(Object.values(clips)[0]);
        for (let n = Object.keys(clips).length; n < count; n++) {
          clips[`${n}`] = { ...JSON.parse(text), id: `${n}`, start: n * 3, name: `كليب ${n}` };
        }
        draft.clips = clips;
      });
      /** @type {{ one: number[], all: number[], json: number[] }} */
      const times = { one: [], all: [], json: [] };
      for (let round = 0; round < rounds; round++) {
        times.one.push(await save(1));
        times.all.push(await save(count));
        times.json.push(time(() => JSON.stringify(__zaverel.get().project)));
      }
      return {
        clips: count,
        'one clip changed, ms': median(times.one),
        'all changed, ms': median(times.all),
        'JSON, ms': median(times.json),
      };
    },
    { count, rounds: ROUNDS, wait: WAIT },
  );
}

const rows = [];
for (const count of [200, 2000, 8000]) rows.push(await measure(count));
console.table(rows);
await end();
process.exit();
