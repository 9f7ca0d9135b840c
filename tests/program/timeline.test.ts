/** The timeline and the inspector side by side, used with real presses and keys. */

import type { Page } from 'playwright-core';
import { beforeAll, beforeEach, expect, it } from 'vitest';
import { dict } from '#window/i18n/texts/index.ts';
import { startProgram } from './program.ts';

let page: Page;
beforeAll(async () => {
  ({ page } = await startProgram());
});

/** One title, three seconds long and picked. */
beforeEach(() =>
  page.evaluate(() => {
    __zaverel.newSequence();
    __zaverel.addTextClip('Title');
    __zaverel.set({ past: [], tool: 'select', inspectorAll: true });
  }),
);

const stateNow = () =>
  page.evaluate(() => {
    const { past, project, gesture, playhead } = __zaverel.get();
    return { steps: past.length, clips: Object.values(project.clips), running: gesture !== null, playhead };
  });

/** Moves the mouse to a place on the title, counted in pixels from its left edge, or from its right one. */
async function pointAt(x: number): Promise<void> {
  const title = (await page.locator('[data-clip-id]').first().boundingBox())!;
  await page.mouse.move(title.x + (x < 0 ? title.width + x : x), title.y + title.height / 2);
}

async function drag(from: number, to: number): Promise<void> {
  await pointAt(from);
  await page.mouse.down();
  await pointAt(to);
  await page.mouse.up();
}

it('a number being typed counts before the next press changes the same clip', async () => {
  await page.getByRole('button', { name: `${dict.rotation.ar}: ` }).click();
  await page.keyboard.type('٣٣');
  await drag(-3, -83);
  const { steps, clips } = await stateNow();
  expect(clips).toMatchObject([{ duration: 2, transform: { rotation: 33 } }]);
  expect(steps).toBe(2);
});

it('a cut right after typing is a step of its own', async () => {
  await page.getByRole('textbox', { name: dict.content.ar }).click();
  await page.keyboard.type('!');
  await page.evaluate(() => __zaverel.set({ tool: 'split' }));
  await drag(80, 80);
  expect(await stateNow()).toMatchObject({ steps: 2, running: false, clips: [{}, {}] });
});

it('undo right after a slider was moved by keys takes back that alone', async () => {
  await page.evaluate(() => __zaverel.setPropValue(__zaverel.get().selection[0]!, 'opacity', 0.5));
  await page.getByRole('slider', { name: dict.rotation.ar }).focus();
  for (const key of ['ArrowUp', 'ArrowUp', 'Control+Z']) await page.keyboard.press(key);
  expect(await stateNow()).toMatchObject({ steps: 1, clips: [{ transform: { opacity: 0.5, rotation: 0 } }] });
});

it('the mark of a transition takes hold of the edge that it lies on', async () => {
  await page.evaluate(() => {
    const [id] = __zaverel.get().selection;
    __zaverel.updateClip(id!, { start: 1, transitionIn: { id: 'blur', duration: 0.5 } });
  });
  await drag(2, 42);
  expect((await stateNow()).clips).toMatchObject([{ start: 1.5, duration: 2.5 }]);
});

it('a sequence opens where its playhead was left', async () => {
  const id = await page.evaluate(() => {
    __zaverel.updateClip(__zaverel.get().selection[0]!, { duration: 600 });
    __zaverel.seek(500);
    return __zaverel.get().project.seqId;
  });
  await page.evaluate(() => __zaverel.newSequence());
  await page.evaluate((id) => __zaverel.openSequence(id), id);
  const ruler = page.locator('[data-pane="timeline"] canvas').first();
  const pixels = await ruler.evaluate((canvas: HTMLCanvasElement) => canvas.offsetLeft);
  expect(pixels).toBeGreaterThan(450 * 80);
});
