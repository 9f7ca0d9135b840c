import { expect, test } from 'vitest';
import { openPage } from '../gl/page.ts';
import type * as Kit from './pathKit.ts';

test('words on a path become as large as the frame has room for, until somebody scales them', async () => {
  const page = await openPage<typeof Kit>('tests/text/pathKit.ts');
  const { scales, steps } = await page.run((store) => {
    const { addTextClip, edit, get, keepPathsInFrame, setTextPath, undo, updateClip, updateText } = store;
    edit((draft) => Object.assign(draft, { width: 1080, height: 1920 }));
    const id = addTextClip('عروض رمضان الكبرى');
    const opened = get();
    const begun = opened.past.length;
    const scaleAfter = (work: () => void) => {
      work();
      return get().project.clips[id]!.transform.scale;
    };
    const longer = { content: 'عروض رمضان الكبرى على كل المنتجات' };
    const scales = {
      // What was done before the words could be measured counts too.
      on: scaleAfter(() => {
        setTextPath(id, {});
        keepPathsInFrame(opened);
      }),
      longer: scaleAfter(() => updateText(id, longer)),
      larger: scaleAfter(() => updateText(id, { fontSize: 170 })),
      back: scaleAfter(() => [undo(), undo()]),
      turned: scaleAfter(() => edit((draft) => Object.assign(draft, { width: 540, height: 960 }))),
      turnedBack: scaleAfter(undo),
      off: scaleAfter(() => setTextPath(id, null)),
      scaled: scaleAfter(() => {
        setTextPath(id, {});
        updateClip(id, { transform: { ...get().project.clips[id]!.transform, scale: 2 } });
        updateText(id, longer);
      }),
    };
    return { scales, steps: get().past.length - begun };
  });
  await page.close();
  const { on, longer, turned } = scales;
  expect(on).toBeLessThan(0.9);
  expect(longer).toBeLessThan(0.8 * on);
  expect(turned).toBeCloseTo(on / 2);
  expect(scales).toEqual({ on, longer, larger: longer, back: on, turned, turnedBack: on, off: 1, scaled: 2 });
  expect(steps).toBe(5);
});
