/**
 * What generated pieces cost: `node bench/pieces.mjs`, once the program is built. While one stands still, a 1080p frame
 * should cost what it costs without it; one that moves should take at most a quarter of a sixtieth of a second, outside
 * the shaders. No gallery should keep the window from answering for longer than 50 ms while it opens.
 */

import { loadavg } from 'node:os';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';
import { longestTask, median } from './longestTask.mjs';
import { openProgram, viewerByHand } from './program.mjs';

const FRAME = 1000 / 60;
const LIMIT = 50;
const ROUNDS = 5;
const GALLERIES = ['text', 'icons'];

/** On a busy machine many frames take several times as long as the others. @param {number[]} list */
const undisturbed = (list) => list.toSorted((a, b) => a - b)[list.length >> 2] ?? 0;

/** @param {string} name */
async function shared(name) {
  return (await runnerImport(fileURLToPath(new URL(`../src/shared/pieces/${name}.ts`, import.meta.url)))).module;
}

/**
 * Plays each piece alone, and returns the milliseconds of its frames. Runs in the window.
 * @param {{ viewer: ReturnType<typeof viewerByHand>, pieces: any[] }} given
 */
async function measure({ viewer: { tick, gl }, pieces }) {
  const { seek, get, set, select, addUiPieceClip } = __zaverel;
  let uploads = 0;
  for (const name of /** @type {const} */ (['texImage2D', 'texSubImage2D'])) {
    const upload = gl[name];
    gl[name] = (/** @type {unknown[]} */ ...args) => {
      uploads++;
      Reflect.apply(upload, gl, args);
    };
  }
  gl.drawArrays = () => {};

  /** @param {number} t */
  const frame = (t) => {
    seek(t);
    uploads = 0;
    const from = performance.now();
    tick(from);
    return performance.now() - from;
  };
  const empty = get().project;
  const costs = [];
  // What is drawn first also loads fonts and code.
  for (const piece of [pieces[0], ...pieces]) {
    set({ project: empty });
    seek(0);
    addUiPieceClip(piece.kind, piece);
    select([]);
    /** @type {{ empty: number[], still: number[], moving: number[] }} */
    const cost = { empty: [], still: [], moving: [] };
    const { project } = get();
    frame(0);
    for (let i = 1; i < 45; i++) {
      const took = frame(i / 15);
      cost[uploads > 0 ? 'moving' : 'still'].push(took);
    }
    set({ project: { ...project, clips: {} } });
    for (let i = 0; i < 15; i++) cost.empty.push(frame(i / 15));
    costs.push(cost);
    await new Promise((resolve) => setTimeout(resolve));
  }
  return costs.slice(1);
}

const [{ UI_KINDS }, { styledUiPiece, defaultUiPiece }] = await Promise.all([shared('kinds'), shared('words')]);
const pieces = UI_KINDS.flatMap((/** @type {{ kind: string, styles?: string[] }} */ { kind, styles }) =>
  styles ? styles.map((style) => styledUiPiece(kind, style, 'ar')) : [defaultUiPiece(kind, 'ar')],
);

const { page, end } = await openProgram();
for (const binTab of GALLERIES) {
  const rounds = [];
  for (let round = 0; round < ROUNDS; round++) {
    await page.evaluate(() => __zaverel.set({ binTab: 'media' }));
    await page.waitForTimeout(500);
    rounds.push(await longestTask(page, () => page.evaluate((binTab) => __zaverel.set({ binTab }), binTab)));
  }
  const [first = 0, ...later] = rounds;
  const [once, again] = [first, median(later)].map((ms) => `×${(ms / LIMIT).toFixed(2)}`);
  console.log(`Opening “${binTab}” takes ${once} of ${LIMIT} ms the first time, then ${again}.`);
}

const costs = await page.evaluate(measure, { viewer: await page.evaluateHandle(viewerByHand), pieces });
const still = costs.map(({ still, empty }) => undisturbed(still) - undisturbed(empty));
console.log(`A piece that stands still takes ×${(median(still) / FRAME).toFixed(3)} of a frame.`);
const moving = pieces
  .map((/** @type {{ kind: string, style?: string }} */ { kind, style = '' }, /** @type {number} */ i) => ({
    piece: `${kind} ${style}`,
    share: Number(((undisturbed(costs[i]?.moving ?? []) - undisturbed(costs[i]?.empty ?? [])) / FRAME).toFixed(2)),
  }))
  .toSorted((/** @type {{ share: number }} */ a, /** @type {{ share: number }} */ b) => b.share - a.share);
console.log('What takes most while it moves, as a share of a frame:');
console.table(moving.slice(0, 12));
console.log(`The machine’s load is ${loadavg()[0]?.toFixed(1)}.`);
await end();
process.exit();
