/*
 * Checks the preview against a video whose brightness tells the number of each frame. ffmpeg makes
 * that video once, and the page then plays it in place of all media, which has to be arranged
 * before a test opens a project. Each test opens clips with their own offsets, waits for the frame
 * that these lead to, and then seeks, plays, suspends or loses the GPU. The preview and the store
 * are shared by all tests, so each begins with a fresh project, paused at 0.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { openPage, type TestPage } from './page.ts';
import type * as Kit from './previewKit.ts';

/** Five seconds of ten frames each, every frame brighter than the last, and a tone. */
function countingVideo(): string {
  const folder = mkdtempSync(join(tmpdir(), 'preview-'));
  const path = join(folder, 'counting.mp4');
  const sources = ['color=black:s=64x36:r=10:d=5', 'sine=440:d=5'].flatMap((source) => ['-f', 'lavfi', '-i', source]);
  // Fifty frames take the brightness from 16 to 212, within the 16 to 235 of video. Frame 10 has
  // 56, which the page sees as a grey of about 47, and frameIn turns that back into 47 * 219 / 255
  // / 4, about 10. Neutral cb and cr keep it grey.
  const picture = ['-vf', "geq=lum='16+4*N':cb=128:cr=128", '-pix_fmt', 'yuv420p'];
  execFileSync('ffmpeg', ['-v', 'error', ...sources, ...picture, path]);
  const video = readFileSync(path, 'base64');
  rmSync(folder, { recursive: true });
  return video;
}

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/previewKit.ts');
  await page.run(({ playEverywhere }, video) => playEverywhere(video ?? ''), countingVideo());
});
afterAll(() => page.close());

test('a seek shows the frame of that time, and the very end the last one', async () => {
  // Pairs of playhead and frame. At 3.3 the fast clip has run for 1.3 seconds at double speed,
  // which is 2.6 seconds of video and so frame 26. At 4 both clips are over, and the last frame
  // before the end is 39.
  const places = [
    [0, 20],
    [1.5, 35],
    [3.3, 26],
    [0.7, 27],
    [2.1, 2],
    [4, 39],
  ] as const;
  const shown = await page.run(async ({ open, set, until, frame }, wanted) => {
    open([
      { id: 'late', start: 0, duration: 2, offset: 2 },
      { id: 'fast', start: 2, duration: 2, offset: 0, speed: 2 },
    ]);
    const frames = [];
    for (const [playhead, number] of wanted ?? []) {
      set({ playhead });
      await until(() => frame() === number);
      frames.push([playhead, frame()]);
    }
    return frames;
  }, places);
  expect(shown).toEqual(places);
});

test('picture and sound play in time with the playhead, up to the end', async () => {
  const { behind, loudest, playhead } = await page.run(
    async ({ open, get, set, until, frame, frameIn, preview, viewerSound }) => {
      open([{ id: 'clip', start: 0, duration: 3, offset: 1 }]);
      // Waiting for the first frame, a second into the video, keeps loading out of the measured
      // delay.
      await until(() => frame() === 10);
      const behind: number[] = [];
      let loudest = 0;
      preview.scopeSink = (pixels) => {
        // The clip starts a second into the video, so the playhead plus 1, times ten, is the frame
        // that is due.
        behind.push(Math.abs((get().playhead + 1) * 10 - (frameIn(pixels) ?? 0)));
        loudest = Math.max(loudest, ...viewerSound.levels());
      };
      set({ playing: true });
      await until(() => !get().playing);
      preview.scopeSink = null;
      return { behind: behind.sort((a, b) => a - b), loudest, playhead: get().playhead };
    },
  );
  expect(behind.length).toBeGreaterThan(5);
  // The median is compared, so a few late frames do no harm. Three frames are 0.3 seconds.
  expect(behind[behind.length >> 1]).toBeLessThan(3);
  expect(loudest).toBeGreaterThan(0.05);
  expect(playhead).toBe(3);
});

test('an export silences and stops what plays', async () => {
  const after = await page.run(async ({ open, get, set, until, wait, preview, viewerSound }) => {
    open([{ id: 'clip', start: 0, duration: 5 }]);
    set({ playing: true });
    // The tone has to be heard first, or the silence afterwards would prove nothing.
    await until(() => viewerSound.levels()[0] > 0.05);
    preview.suspended = true;
    const stoppedAt = get().playhead;
    await wait(300);
    const { playing, playhead } = get();
    const silent = viewerSound.levels()[0] === 0;
    // The next test uses the same preview, so it must not stay suspended.
    preview.suspended = false;
    return { playing, moved: playhead - stoppedAt, silent };
  });
  expect(after).toEqual({ playing: false, moved: 0, silent: true });
});

test('the picture comes back after the GPU has lost it', async () => {
  const frames = await page.run(async ({ open, until, frame }) => {
    const canvas = open([{ id: 'clip', start: 0, duration: 1, offset: 3 }]);
    await until(() => frame() === 30);
    const gpu = canvas.getContext('webgl2')?.getExtension('WEBGL_lose_context');
    const isLost = new Promise((resolve) => {
      // The listener is added before the context is lost. The timeout lets the event's other
      // listeners finish before the frame is read.
      canvas.addEventListener('webglcontextlost', () => setTimeout(resolve));
    });
    gpu?.loseContext();
    await isLost;
    const lost = frame();
    gpu?.restoreContext();
    await until(() => frame() === 30);
    return [lost, frame()];
  });
  expect(frames).toEqual([null, 30]);
});
