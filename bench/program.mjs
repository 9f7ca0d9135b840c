/** The built program for benchmarks, in a data folder of its own. */

import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { runnerImport } from 'vite';

/** A temporary folder, which is deleted when the benchmark ends. */
export const folder = mkdtempSync(join(tmpdir(), 'qirvane-bench-'));
process.on('exit', () => rmSync(folder, { recursive: true, force: true }));

/** Makes a file with ffmpeg, and returns its path. @param {string} name @param {string} args */
export function make(name, args) {
  const path = join(folder, name);
  execFileSync('ffmpeg', ['-y', '-v', 'error', ...args.split(' '), path]);
  return path;
}

export async function openProgram() {
  const main = fileURLToPath(new URL('../dist/chromium/main.js', import.meta.url));
  const env = { ...process.env, ZAVEREL_TEST: '1', ZAVEREL_USER_DATA: join(folder, 'data') };
  const host = spawn(process.execPath, [main], { env, stdio: ['ignore', 'pipe', 'inherit'] });
  process.on('exit', () => host.kill());
  const ended = once(host, 'exit');
  /** @type {string} */
  const address = await new Promise((resolve) => {
    createInterface({ input: host.stdout }).on('line', (line) => {
      if (line.startsWith('debugging address ')) resolve(line.slice('debugging address '.length));
    });
  });
  const browser = await chromium.connectOverCDP(address);
  const page = browser.contexts()[0]?.pages()[0];
  if (!page) throw new Error('The program has no window');
  // The viewer appears a moment after the rest of the window.
  await page.waitForFunction(() => '__zaverel' in globalThis && __zaverel.get().ready && __zaverel.preview.grab(1, 1));
  const end = () => {
    host.kill();
    return ended;
  };
  return { page, host, end };
}

/** The program with ten seconds of a 1080p video with a grade, a title and music. */
export async function openFilm() {
  const program = await openProgram();
  const paths = [
    // With many whole pictures: benchmarks that go from frame to frame would wait for the player otherwise.
    make('video.mp4', '-f lavfi -i testsrc2=s=1920x1080:r=30:d=10 -pix_fmt yuv420p -g 15'),
    make('music.wav', '-f lavfi -i anoisesrc=d=10:c=pink:a=0.3'),
  ];
  const { module } = await runnerImport(fileURLToPath(new URL('../src/shared/color/grade.ts', import.meta.url)));
  const grade = { ...module.defaultGrade(), temp: 0.2, contrast: 0.3, saturation: 0.2 };
  await program.page.evaluate(
    async ({ paths, grade }) => {
      const [video = '', music = ''] = await __zaverel.importPaths(paths);
      __zaverel.addAssetClip(video);
      __zaverel.addAssetClip(music, { time: 0 });
      __zaverel.select([]);
      __zaverel.seek(0);
      __zaverel.addTextClip('Title');
      for (const { id, kind } of Object.values(__zaverel.get().project.clips)) {
        if (kind === 'video') __zaverel.updateClip(id, { color: grade });
        if (kind === 'text') __zaverel.updateClip(id, { duration: 10 });
      }
    },
    { paths, grade },
  );
  return program;
}

/**
 * Makes a 1080p canvas for the viewer, whose frames are only drawn when `tick` is called. Runs in the window: pass the
 * result of `page.evaluateHandle(viewerByHand)` to the function that measures there.
 */
export function viewerByHand() {
  const { preview } = __zaverel;
  /** @type {FrameRequestCallback} */
  let tick = () => {};
  const { requestAnimationFrame } = globalThis;
  globalThis.requestAnimationFrame = (callback) => {
    tick = callback;
    return 0;
  };
  const canvas = document.createElement('canvas');
  preview.detach();
  preview.attach(canvas);
  globalThis.requestAnimationFrame = (callback) => (callback === tick ? 0 : requestAnimationFrame(callback));
  preview.setViewport(1920, 1080);
  const gl = canvas.getContext('webgl2');
  if (!gl) throw new Error('There is no WebGL');
  return { tick, gl };
}
