/**
 * What a frame of the timeline costs with 20 clips, all of them in view, and with 2000 on 20 tracks:
 * `node bench/timeline.mjs`. Dragging, trimming, zooming and playing should cost at most 1.5 times as much, and no frame
 * more than 16 ms. The same holds for scrolling 50 clips and 2000, and for dragging one keyframe of 20, and 50 of 2000 that
 * are in view. To fit 5000 clips into view should cost at most twice what 50 cost.
 */

import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { createServer } from 'vite';

const CLIPS = { few: { rows: 5, clips: 4 }, many: { rows: 20, clips: 100 } };
const SCROLLED = { few: { rows: 5, clips: 10 }, many: { rows: 20, clips: 100 } };
const FITTED = { few: { rows: 5, clips: 10 }, many: { rows: 5, clips: 1000 } };
const KEYS = { few: { keys: 1, picked: 1 }, many: { keys: 100, picked: 50 } };
const ROUNDS = 5;
const FRAMES = 100;

/** @param {number[]} list @param {number} share */
function quantile(list, share) {
  return list.toSorted((a, b) => a - b)[Math.floor(share * (list.length - 1))] ?? 0;
}

/** The page makes its own media, under addresses that need no scheme. */
const plainAddresses = {
  name: 'plain-addresses',
  load: (/** @type {string} */ id) =>
    id.endsWith('/shared/mediaUrl.ts')
      ? 'export const mediaUrl = (path) => path; export const assetUrl = mediaUrl;'
      : null,
};

process.env.NODE_ENV = 'production';
const server = await createServer({
  mode: 'production',
  logLevel: 'error',
  plugins: [plainAddresses],
  server: { hmr: false, port: 0 },
});
await server.listen();
const address = server.resolvedUrls?.local[0] ?? '';
const browser = await chromium.launch({ executablePath: '/usr/bin/chromium', args: ['--no-sandbox'] });
try {
  const page = await browser.newPage({ viewport: { width: 1480, height: 330 } });
  page.on('pageerror', (error) => console.error(error.message));
  await page.route(address, (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: '<!doctype html><div id="root" style="display: grid; grid: 100% / 100%"></div>',
    }),
  );
  await page.addInitScript(() => {
    const host = { platform: 'linux', isTest: true };
    const answer = async () => null;
    Object.assign(globalThis, { zaverel: new Proxy(host, { get: (_, name) => Reflect.get(host, name) ?? answer }) });
  });
  await page.goto(address);

  const code = `/@fs${fileURLToPath(new URL('timelinePage.tsx', import.meta.url))}`;
  /** @typedef {Record<string, number[]>} Costs */
  /** @param {string} name @param {object} size @returns {Promise<Costs>} */
  const run = (name, size) =>
    page.evaluate(async ({ code, name, size, frames }) => (await import(code))[name](size, frames), {
      code,
      name,
      size,
      frames: FRAMES,
    });
  /** @param {string} name @param {{ few: object, many: object }} sizes */
  const compare = async (name, { few, many }) => {
    // The first run of each warms the code up.
    await run(name, few);
    await run(name, many);
    const rounds = [];
    for (let round = 0; round < ROUNDS; round++)
      rounds.push({ few: await run(name, few), many: await run(name, many) });
    for (const gesture of Object.keys(rounds[0]?.few ?? {})) {
      const less = rounds.flatMap((round) => round.few[gesture] ?? []);
      const more = rounds.flatMap((round) => round.many[gesture] ?? []);
      const [a, b] = [quantile(less, 0.5), quantile(more, 0.5)];
      const slow = quantile(more, 0.99).toFixed(1);
      console.log(
        `${gesture}: ${a.toFixed(2)} ms, ${b.toFixed(2)} ms with many: ×${(b / a).toFixed(2)}; 99 % under ${slow} ms`,
      );
    }
  };
  await compare('measure', CLIPS);
  await compare('measureScroll', SCROLLED);
  await compare('measureFit', FITTED);
  // High enough for twenty rows of keyframes.
  await page.setViewportSize({ width: 1480, height: 720 });
  await compare('measureKeys', KEYS);
} finally {
  await browser.close();
  await server.close();
}
