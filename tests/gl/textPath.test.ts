/** Words on a path, in the frame. */

import { afterAll, beforeAll, expect, test } from 'vitest';
import { DEFAULT_TEXT_PATH, type TextPath } from '#shared/layers/textPath.ts';
import { createProject, newClip, newTrack } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import type * as Kit from './frameKit.ts';
import { openPage, type TestPage } from './page.ts';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/gl/frameKit.ts');
});
afterAll(() => page.close());

const SIZE = { width: 320, height: 180 };

function film(content: string, path: Partial<TextPath>, scale = 1) {
  const text = { ...DEFAULT_TEXT, content, fontSize: 30, shadow: false };
  const textPath: TextPath = { ...DEFAULT_TEXT_PATH, motion: 'none', ...path };
  const clip = newClip({ id: 'words', kind: 'text', name: '', trackId: 'top', start: 0, duration: 5, text, textPath });
  clip.transform.scale = scale;
  return { ...createProject(), ...SIZE, tracks: [{ ...newTrack('visual'), id: 'top' }], clips: { words: clip } };
}

/** For some columns of the frame, the row in the middle of what is white there; null for none. */
function rowsOf(projects: [project: ReturnType<typeof film>, t: number][]) {
  return page.run(({ beginFrame, showProject, frameColors, WIDTH, HEIGHT }, projects) => {
    const comp = beginFrame();
    return projects.map(([project, t]) => {
      showProject(comp, project, t);
      return [0.25, 0.5, 0.75].map((x) => {
        const column = Array.from({ length: HEIGHT }, (_, y): [number, number] => [Math.round(x * WIDTH), y]);
        const rows = frameColors(comp, ...column).flatMap(([r], y) => (r! > 128 ? y : []));
        return rows.length > 0 ? rows.reduce((sum, y) => sum + y, 0) / rows.length : null;
      });
    });
  }, projects);
}

const BAR = '█'.repeat(11);

test('words follow their curve, however long they are', async () => {
  const long = BAR.repeat(30);
  const [up, down, far] = await rowsOf([
    [film(BAR, { bend: 0.5 }), 0],
    [film(BAR, { bend: 0.5, flip: true }), 0],
    // Each of them is narrower than a pixel: what counts is that they reach as far as the short ones do.
    [film(long, { bend: 0 }, 1 / 30), 0],
  ]);
  expect(up![0]! - up![1]!).toBeGreaterThan(15);
  expect(up![2]).toBeCloseTo(up![0]!, -1);
  expect(down![0]! - down![1]!).toBeLessThan(-15);
  expect(far).not.toContain(null);
});

test('words come in from the side on which they begin', async () => {
  const [before, latin, arabic, there] = await rowsOf([
    [film(BAR, { bend: 0, motion: 'in' }), 0],
    [film(BAR, { bend: 0, motion: 'in' }), 0.2],
    [film(`${BAR}\u061c`, { bend: 0, motion: 'in' }), 0.2],
    [film(BAR, { bend: 0, motion: 'in' }), 1],
  ]);
  expect(before).toEqual([null, null, null]);
  expect([latin![0], latin![2]]).toEqual([expect.any(Number), null]);
  expect([arabic![0], arabic![2]]).toEqual([null, expect.any(Number)]);
  expect(there).not.toContain(null);
});

test('a line of thousands of letters is measured in a few looks', async () => {
  const looks = await page.run(
    ({ beginFrame, showProject }, project) => {
      const surfaces = CanvasRenderingContext2D.prototype;
      const { measureText } = surfaces;
      let looks = 0;
      surfaces.measureText = function (text) {
        looks++;
        return measureText.call(this, text);
      };
      showProject(beginFrame(), project);
      surfaces.measureText = measureText;
      return looks;
    },
    film('words that somebody has pasted '.repeat(160), {}),
  );
  expect(looks).toBeLessThan(200);
});
