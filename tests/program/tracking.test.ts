/** What is tied to a video moves with what was tracked in it, in the viewer and in the film alike. */

import { join } from 'node:path';
import { expect, it } from 'vitest';
import { ffmpeg, lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { createProject } from '#shared/project.ts';
import { startProgram } from './program.ts';

const WIDTH = 320;
const HEIGHT = 180;

/** A speckled square that goes from left to right, 60 pixels a second. */
const SQUARE = { x: 40, y: 100, side: 60, pace: 60 };
const SCENE = [
  `color=0x303030:s=${WIDTH}x${HEIGHT}:r=10:d=2[wall]`,
  `color=0x888888:s=${SQUARE.side}x${SQUARE.side}:r=10:d=2,format=gray,noise=alls=100:all_seed=5,gblur=1[square]`,
  `[wall][square]overlay=x='${SQUARE.x}+${SQUARE.pace}*t':y=${SQUARE.y}`,
].join(';');

/** Where the red in a frame has its middle, from the left. */
function redIn(frame: Uint8Array): number {
  let sum = 0;
  let count = 0;
  for (let at = 0; at < WIDTH * HEIGHT; at++) {
    const [r, g] = [frame[4 * at]!, frame[4 * at + 1]!];
    if (r < 160 || g > 90) continue;
    sum += at % WIDTH;
    count++;
  }
  return sum / count;
}

it('a picture follows a thing in the video under it', async () => {
  const { page } = await startProgram();
  await page.waitForFunction(() => __zaverel.preview.grab(1, 1));
  const files = [
    makeMedia('moving.mp4', ...lavfiInput(SCENE), '-pix_fmt', 'yuv420p'),
    makeMedia('red.png', ...lavfiInput('color=red:s=320x180'), '-frames:v', '1'),
  ];
  const project = { ...createProject(), width: WIDTH, height: HEIGHT };
  const middle = [(SQUARE.x + SQUARE.side / 2) / WIDTH, (SQUARE.y + SQUARE.side / 2) / HEIGHT];
  const size = [SQUARE.side / WIDTH, SQUARE.side / HEIGHT];
  const track = `box@${[...middle, ...size].map((share) => share.toFixed(3)).join()},0.00`;
  const outPath = join(mediaFolder, 'follows.mp4');

  const film = () =>
    page.evaluate((outPath) => {
      const { project } = __zaverel.get();
      const { width, height, fps } = project;
      const settings = { outPath, width, height, fps, codec: 'h264', bitrate: 8000 } as const;
      return __zaverel.runExport(project, settings, () => {}, { cancelled: false });
    }, outPath);

  await page.evaluate(
    async ({ project, files, track }) => {
      __zaverel.set({ project, playhead: 0, selection: [] });
      __zaverel.preview.setViewport(project.width, project.height);
      const [moving, red] = await __zaverel.importPaths(files);
      const clipId = __zaverel.addAssetClip(moving!)!;
      const follower = __zaverel.addAssetClip(red!, { time: 0, newTrack: 'top' })!;
      const follow = { clipId, track, size: false, ref: 0, pending: true };
      __zaverel.updateClip(follower, { duration: 2, follow });
      __zaverel.updateTransform(follower, { x: -90, y: -60, scale: 0.1 });
    },
    { project, files, track },
  );
  expect(await film()).toMatchObject({ ok: false, error: 'track-not-ready', names: ['red.png'] });

  await page.waitForFunction(() =>
    Object.values(__zaverel.get().project.clips).some(({ follow }) => follow?.pending === false),
  );
  expect(await film()).toEqual({ ok: true, outPath });

  for (const time of [0, 0.5, 1.5]) {
    // It began 90 pixels left of the frame's middle.
    const place = WIDTH / 2 - 90 + SQUARE.pace * time;
    const seen = async () => {
      const pixels = await page.evaluate(([w, h]) => [...__zaverel.preview.grab(w!, h!)!], [WIDTH, HEIGHT]);
      return Math.abs(redIn(Uint8Array.from(pixels)) - place);
    };
    await page.evaluate((time) => __zaverel.seek(time), time);
    await expect.poll(seen).toBeLessThan(1.5);
    const frame = ffmpeg(
      '-ss',
      String(time),
      '-i',
      outPath,
      '-frames:v',
      '1',
      '-pix_fmt',
      'rgba',
      '-f',
      'rawvideo',
      '-',
    );
    expect(Math.abs(redIn(frame) - place)).toBeLessThan(1.5);
  }
});
