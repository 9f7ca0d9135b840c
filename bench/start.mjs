/**
 * How long the program takes from its command to its painted editor, beside an empty page in the same Chromium:
 * `node bench/start.mjs`, once the program is built. It should take no more than 1.6 times as long.
 */

import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';

const ROUNDS = 7;
/** The page is left alone for so many milliseconds, until it is surely painted: questions would slow it down. */
const UNDISTURBED = 4000;

const data = mkdtempSync(join(tmpdir(), 'qirvane-start-'));
const browser = process.env.CHROMIUM ?? 'chromium';
const flags = ['--no-first-run', '--remote-debugging-port=0', '--window-size=1480,920', '--enable-unsafe-swiftshader'];
if (!process.env.DISPLAY && !process.env.WAYLAND_DISPLAY) flags.push('--headless');
if (process.getuid?.() === 0) flags.push('--no-sandbox');
flags.push(`--user-data-dir=${join(data, 'empty')}`, '--app=data:text/html,<p>empty');

/** @type {Record<string, [program: string, args: string[]]>} */
const programs = {
  'empty page': [browser, flags],
  editor: [process.execPath, [fileURLToPath(new URL('../dist/chromium/main.js', import.meta.url))]],
};

/**
 * Milliseconds from a command to the beginning of its page, and to the first picture with content.
 * @param {[program: string, args: string[]]} command
 */
async function start([program, args]) {
  // Without NODE_EXTRA_CA_CERTS: reading extra certificates would take Node longer than the rest of its start.
  const { NODE_EXTRA_CA_CERTS, ...variables } = process.env;
  const env = { ...variables, ZAVEREL_TEST: '1', ZAVEREL_USER_DATA: join(data, 'editor') };
  const begun = Date.now();
  const child = spawn(program, args, { env, stdio: ['ignore', 'pipe', 'pipe'] });
  const ended = once(child, 'exit');
  const address = await new Promise((resolve) => {
    for (const input of [child.stdout, child.stderr]) {
      createInterface({ input }).on('line', (line) => {
        const found = /ws:\S+/.exec(line)?.[0];
        if (found) resolve(found);
      });
    }
  });
  await pause(UNDISTURBED);
  const connected = await chromium.connectOverCDP(address);
  const times = await connected
    .contexts()[0]
    ?.pages()[0]
    ?.evaluate(() => {
      const [painted] = performance.getEntriesByName('first-contentful-paint');
      return { page: performance.timeOrigin, painted: performance.timeOrigin + (painted?.startTime ?? Number.NaN) };
    });
  child.kill('SIGTERM');
  await ended;
  if (!times) throw new Error(`${program} opened no page`);
  return { page: times.page - begun, painted: times.painted - begun };
}

/** @param {number[]} values */
function median(values) {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}

try {
  // The first start makes the profile, and with it the browser's caches.
  for (const command of Object.values(programs)) await start(command);
  /** @type {Record<string, { page: number, painted: number }[]>} */
  const runs = Object.fromEntries(Object.keys(programs).map((name) => [name, []]));
  for (let round = 0; round < ROUNDS; round++) {
    for (const [name, command] of Object.entries(programs)) runs[name]?.push(await start(command));
  }
  const rows = Object.entries(runs).map(([name, times]) => ({
    name,
    'page begins, ms': Math.round(median(times.map(({ page }) => page))),
    'painted, ms': Math.round(median(times.map(({ painted }) => painted))),
  }));
  console.table(rows);
  const [empty, editor] = rows.map((row) => row['painted, ms']);
  console.log(`The editor takes ${((editor ?? 0) / (empty ?? 1)).toFixed(2)} times as long as the empty page.`);
} finally {
  rmSync(data, { recursive: true, force: true });
}
process.exit();
