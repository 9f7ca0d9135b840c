/*
 * Presses icons in the media bin and lists the project's clips after each press; the presses build
 * on each other, as the store keeps the selection and `changingIcon` between them.
 */
import { expect, test } from 'vitest';
import { openPage } from '../gl/page.ts';
import type * as Kit from './kit.tsx';

test('a pressed icon is added, or takes the place of the selected one that is to be changed', async () => {
  const page = await openPage<typeof Kit>('tests/bin/kit.tsx');
  const steps = await page.run(async ({ openBin, nextDrawing, get, set }) => {
    await openBin();
    set({ binTab: 'icons' });
    await nextDrawing();
    const press = (name: string) => {
      document.querySelector<HTMLElement>(`[data-tip="${name}"]`)!.click();
      return Object.values(get().project.clips).map((clip) => `${clip.name} ${clip.icon?.name}`);
    };
    const added = [press('heart'), press('bell')];
    // The bell's clip is the selected one after its press, so both the star and the rocket replace
    // it.
    set({ changingIcon: get().selection[0]! });
    const changed = [press('star'), press('rocket')];
    // With nothing selected, the next press adds a clip and leaves the rocket alone.
    set({ selection: [] });
    return [...added, ...changed, press('sun')];
  });
  await page.close();
  expect(steps).toEqual([
    ['heart heart'],
    ['heart heart', 'bell bell'],
    ['heart heart', 'star star'],
    ['heart heart', 'rocket rocket'],
    ['heart heart', 'rocket rocket', 'sun sun'],
  ]);
});
