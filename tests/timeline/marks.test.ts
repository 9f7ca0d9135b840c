import { expect, test } from 'vitest';
import { openPage } from '../gl/page.ts';
import type * as Kit from './marksKit.ts';

test('a lane of which only what changed is drawn looks as if all of it were', async () => {
  const page = await openPage<typeof Kit>('tests/timeline/marksKit.ts');
  const differences = await page.run(({ drawnInParts }) => drawnInParts(300));
  await page.close();
  // Edges are rounded a little differently where a part ends. A missing mark or line would differ by more.
  expect(Math.max(...differences)).toBeLessThan(100);
});
