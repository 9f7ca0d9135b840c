import { afterAll, beforeAll, expect, test } from 'vitest';
import { openPage, type TestPage } from '../gl/page.ts';
import type * as Kit from './pressKit.tsx';

let page: TestPage<typeof Kit>;
beforeAll(async () => {
  page = await openPage('tests/timeline/pressKit.tsx');
  await page.run(({ mount }) => mount());
});
afterAll(() => page.close());

test('no clip lies over another or on no track, and nothing is left of a press, whatever comes between', async () => {
  expect(await page.run(({ pressAnyhow }) => pressAnyhow(60, 25))).toBeNull();
});
