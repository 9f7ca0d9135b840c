/**
 * What changes of the project cost as it grows, beside the same change made in a plain mutable copy:
 * `node bench/edits.mjs`. Moving a clip among 5000 should take under a millisecond, and cutting 500 ranges out of 2000
 * clips under 100. The second table is of edits of whole selections: a clip among 5000 may cost twice as much as one
 * among 50. The third: with 50 clips that follow, are cut out and have masks, a drag may cost 1.2 times as much as
 * without.
 */

import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';

process.env.NODE_ENV = 'production';
const server = await createServer({ mode: 'production', logLevel: 'error', server: { hmr: false, port: 0 } });
await server.listen();
const address = server.resolvedUrls?.local[0] ?? '';
const browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] });
try {
  const page = await browser.newPage();
  page.on('pageerror', (error) => console.error(error.message));
  await page.route(address, (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }));
  await page.goto(address);
  const code = `/@fs${fileURLToPath(new URL('editsPage.ts', import.meta.url))}`;
  console.table(await page.evaluate(async (path) => (await import(path)).compare(), code));
  console.table(await page.evaluate(async (path) => (await import(path)).measureGrowth(), code));
  const links = `/@fs${fileURLToPath(new URL('linksPage.ts', import.meta.url))}`;
  console.table(await page.evaluate(async (path) => (await import(path)).measureLinks(), links));
} finally {
  await browser.close();
  await server.close();
}
