/** What is heard while a talk with cuts plays in a real window: the film, and nothing else. */

import { setTimeout as pause } from 'node:timers/promises';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { make, source } from '#main/media/testMedia.ts';
import { openRealWindow, type RealWindow, SAMPLE_RATE } from './realWindow.ts';

/** A second that stays is followed by half a second that is cut away, and sounds higher. In Hz. */
const KEPT = 400;
const CUT_AWAY = 2000;
const CUTS = 7;

let editor: RealWindow;
beforeAll(async () => {
  const tone = `0.3*sin(2*PI*t*if(lt(mod(t\\,1.5)\\,1)\\,${KEPT}\\,${CUT_AWAY}))`;
  const inputs = [...source('testsrc2=s=1280x720:r=30:d=12'), ...source(`aevalsrc=${tone}:s=48000:d=12`)];
  // A player takes its time to find a picture that depends on hundreds before it.
  const talk = make('talk.mp4', ...inputs, '-pix_fmt', 'yuv420p', '-preset', 'ultrafast', '-g', '400');
  editor = await openRealWindow();
  await editor.run(
    async ({ talk, cuts }) => {
      const [id] = await __zaverel.importPaths([talk]);
      __zaverel.addAssetClip(id!);
      __zaverel.cutTimeRanges(Array.from({ length: cuts }, (_, i) => ({ start: 1.5 * i + 1, end: 1.5 * i + 1.5 })));
    },
    { talk, cuts: CUTS },
  );
});
afterAll(() => editor?.end());

/** Plays the film to its last cut but one second, and gives what was heard every 5 ms: how loud, and whether it was cut away. */
async function hear(meanwhile: () => unknown): Promise<{ level: number; isCutAway: boolean }[]> {
  await editor.run(() => __zaverel.seek(0));
  await pause(500);
  const stop = await editor.listen();
  await editor.run(() => __zaverel.set({ playing: true }));
  await meanwhile();
  while (await editor.run((end) => __zaverel.get().playhead < end, CUTS + 0.9)) await pause(50);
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

// On a busy machine the sound can break off by itself.
test('a steady tone over seven cuts has no hole, however slowly the window draws', { retry: 3 }, async () => {
  const heard = await hear(() =>
    editor.run(() => {
      const draw = () => {
        const from = performance.now();
        while (performance.now() - from < 45);
        if (__zaverel.get().playing) requestAnimationFrame(draw);
      };
      draw();
    }),
  );
  const silences =
    heard
      .map(({ level }) => (level < 0.05 ? '_' : ' '))
      .join('')
      .match(/_+/g) ?? [];
  expect(Math.max(0, ...silences.map((silence) => 5 * silence.length))).toBeLessThan(30);
});

test('what was cut away is not heard while the window is minimised', { retry: 3 }, async () => {
  const heard = await hear(() => editor.setState('minimized'));
  await editor.setState('normal');
  const cutAway = heard.filter(({ level, isCutAway }) => level > 0.05 && isCutAway);
  // Played on, the file would have had a third of it.
  expect(cutAway.length / heard.length).toBeLessThan(0.1);
  expect(heard.length * 5).toBeGreaterThan(CUTS * 1000);
});
