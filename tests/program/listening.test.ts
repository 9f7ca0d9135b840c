/** What is heard while a talk with cuts plays in a real window: the film, and nothing else. */

import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { lavfiInput, makeMedia } from '#main/media/testMedia.ts';
import { openRealWindow, type RealWindow, SAMPLE_RATE } from './realWindow.ts';

/** What stays is followed by as much that is cut away, and sounds higher. In Hz. */
const KEPT = 400;
const CUT_AWAY = 2000;
const CUTS = 7;
/** Seconds that stay between two cuts. */
const LENGTH = 1.5;

let editor: RealWindow;
beforeAll(async () => {
  const tone = `0.3*sin(2*PI*t*if(lt(mod(t\\,${2 * LENGTH})\\,${LENGTH})\\,${KEPT}\\,${CUT_AWAY}))`;
  const seconds = 2 * LENGTH * (CUTS + 1);
  const inputs = [`testsrc2=s=1280x720:r=30:d=${seconds}`, `aevalsrc=${tone}:s=48000:d=${seconds}`].flatMap(lavfiInput);
  // Whole pictures come half a second after each clip's start: to find one before that, a player decodes for a while.
  const whole = ['-g', '1000', '-force_key_frames', `expr:gte(t,${2 * LENGTH}*(n_forced-1)+0.5)`];
  const talk = makeMedia('talk.mp4', ...inputs, '-pix_fmt', 'yuv420p', '-preset', 'ultrafast', ...whole);
  editor = await openRealWindow();
  await editor.run(
    async ({ talk, cuts, length }) => {
      const [id] = await __zaverel.importPaths([talk]);
      __zaverel.addAssetClip(id!);
      const starts = Array.from({ length: cuts }, (_, i) => length * (2 * i + 1));
      __zaverel.cutTimeRanges(starts.map((start) => ({ start, end: start + length })));
    },
    { talk, cuts: CUTS, length: LENGTH },
  );
});
afterAll(() => editor?.end());

/**
 * Plays the film past its last cut. Returns the sound for every 5 ms: how loud it was, and whether it had been cut
 * away.
 */
async function hear(meanwhile = () => Promise.resolve()): Promise<{ level: number; isCutAway: boolean }[]> {
  await editor.run(() => __zaverel.seek(0));
  await pause(500);
  const stop = await editor.listen();
  await editor.run(() => __zaverel.set({ playing: true }));
  await meanwhile();
  while (await editor.run((end) => __zaverel.get().playhead < end, LENGTH * (CUTS + 0.9))) await pause(50);
  const sound = await stop();
  await editor.run(() => __zaverel.set({ playing: false }));
  const length = SAMPLE_RATE / 200;
  const moments = Array.from({ length: Math.floor(sound.length / length) }, (_, i) => {
    const moment = sound.subarray(i * length, (i + 1) * length);
    return {
      level: Math.max(...moment.map(Math.abs)),
      isCutAway: strength(moment, CUT_AWAY) > strength(moment, KEPT),
    };
  });
  return moments.slice(moments.findIndex(({ level }) => level > 0.1));
}

/** How much of a tone there is in a sound. */
function strength(sound: Float32Array, tone: number): number {
  let [x, y] = [0, 0];
  for (const [i, sample] of sound.entries()) {
    const turn = (2 * Math.PI * tone * i) / SAMPLE_RATE;
    x += sample * Math.cos(turn);
    y += sample * Math.sin(turn);
  }
  return Math.hypot(x, y);
}

test('what was cut away is not heard while the window is minimised', { retry: 3 }, async () => {
  const heard = await hear(() => editor.setState('minimized'));
  await editor.setState('normal');
  const cutAway = heard.filter(({ level, isCutAway }) => level > 0.05 && isCutAway);
  // Played on, half of the file would be that.
  expect(cutAway.length / heard.length).toBeLessThan(0.1);
  expect(heard.length * 5).toBeGreaterThan(1000 * LENGTH * CUTS);
});

/** The number of the cut around which a second of the film lies; 0 when there is none. */
function cutAt(second: number): number {
  const fromCut = (second + 0.1) % LENGTH;
  return fromCut < 0.6 ? Math.floor((second + 0.1) / LENGTH) : 0;
}

test('a steady tone over seven cuts has no hole, though each next clip’s frame comes late', async ({ skip }) => {
  await editor.run((length) => {
    const { requestAnimationFrame } = window;
    window.requestAnimationFrame = (draw) => {
      const { playhead, playing } = __zaverel.get();
      const toCut = length - (playhead % length);
      if (!playing || toCut > 0.2) return requestAnimationFrame(draw);
      return window.setTimeout(() => requestAnimationFrame(draw), 1000 * (toCut + 0.12));
    };
  }, LENGTH);
  for (let tries = 0; tries < 4; tries++) {
    const moments = (await hear()).map(({ level }) => (level < 0.05 ? '_' : ' ')).join('');
    const holes = [...moments.matchAll(/_{8,}/g)].map(({ index }) => cutAt(index / 200));
    const cuts = new Set(holes.filter((cut) => cut > 0));
    // Sought anew, nearly every clip would begin with one.
    if (cuts.size < 5) return;
    // A machine without time for sound makes holes anywhere, and then nobody can tell what a cut does.
    const elsewhere = holes.filter((cut) => cut === 0).length;
    expect(elsewhere, `holes at the cuts ${[...cuts]}`).toBeGreaterThan(2);
  }
  skip('needs a machine that has time to play sound');
});
