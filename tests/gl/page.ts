/**
 * Runs the window's code in headless Chromium without the program around it, so that pictures can be checked pixel by
 * pixel. A test hands over a function, which runs in the page with the exports of a module of the test's choice.
 */

import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { build } from 'vite';
import { iconShapes } from '../../scripts/iconShapes.mjs';
import { WAIT_LIMIT } from '../limits.ts';

const ROOT = fileURLToPath(new URL('../..', import.meta.url));
const ADDRESS = 'http://localhost/';

export type TestPage<Kit> = {
  /** Runs `test` in the page, where it can only use `kit` and `input`, and nothing else from its file. */
  run<Result, Input>(test: (kit: Kit, input: Input) => Result | Promise<Result>, input?: Input): Promise<Result>;
  close(): Promise<void>;
};

/**
 * `kit` is the path of a module from the root of the repository. WebGL always draws without a GPU; with "--disable-gpu"
 * Chromium does everything as on a computer that has none.
 */
export async function openPage<Kit>(kit: string, drawing = '--use-angle=swiftshader'): Promise<TestPage<Kit>> {
  const [files, browser] = await Promise.all([
    bundle(kit),
    chromium.launch({
      executablePath: chromiumPath(),
      // The last flag lets the page connect to a server of the test.
      args: [drawing, '--enable-unsafe-swiftshader', '--disable-features=LocalNetworkAccessChecks'],
    }),
  ]);
  const page = await browser.newPage();
  page.setDefaultTimeout(WAIT_LIMIT);
  await page.route(`${ADDRESS}**`, (route) => {
    const path = new URL(route.request().url()).pathname.slice(1);
    const body = files.get(path);
    if (body === undefined) return route.fulfill({ contentType: 'text/html', body: '<!doctype html>' });
    return route.fulfill({
      contentType: path.endsWith('.js') ? 'text/javascript' : undefined,
      body: Buffer.from(body),
    });
  });
  await page.goto(ADDRESS);
  // Films use the interface's letters.
  await page.addStyleTag({ content: typeface() });
  await page.evaluate(() => Promise.all(Array.from(document.fonts, (face) => face.load())));

  // WebGL reports a refused draw in the console only.
  const refusals: string[] = [];
  page.on('console', (message) => {
    if (/INVALID_|RENDER WARNING/.test(message.text())) refusals.push(message.text());
  });
  return {
    async run<Result, Input>(test: (kit: Kit, input: Input) => Result | Promise<Result>, input?: Input) {
      const call = `import('/kit.js').then((kit) => (${test})(kit, ${JSON.stringify(input)}))`;
      const result = await page.evaluate<Result>(call);
      if (refusals.length > 0) throw new Error(refusals.splice(0).join('\n'));
      return result;
    },
    close: () => browser.close(),
  };
}

/** The interface's typeface with its files inside. */
function typeface(): string {
  const css = readFileSync(join(ROOT, 'src/renderer/src/ui/typeface.css'), 'utf8');
  const inside = (_: string, path: string) =>
    `url("data:font/woff2;base64,${readFileSync(join(ROOT, 'node_modules', path), 'base64')}")`;
  return css.replace(/url\("(.+?)"\)/g, inside);
}

async function bundle(entry: string): Promise<Map<string, string | Uint8Array>> {
  const results = await build({
    root: ROOT,
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    plugins: [iconShapes()],
    define: { 'process.env.NODE_ENV': '"production"' },
    oxc: { jsx: { runtime: 'automatic', development: false } },
    build: {
      write: false,
      minify: false,
      target: 'chrome130',
      lib: { entry: join(ROOT, entry), formats: ['es'], fileName: 'kit' },
      // In one file the modules run in their order: a kit puts the bridge there before the store asks for it.
      rollupOptions: { output: { codeSplitting: false } },
    },
  });
  const outputs = [results].flat().flatMap((result) => ('output' in result ? result.output : []));
  return new Map(outputs.map((file) => [file.fileName, file.type === 'chunk' ? file.code : file.source]));
}

export function chromiumPath(): string {
  const folders = (process.env.PATH ?? '').split(delimiter);
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable'];
  const found = [process.env.CHROMIUM ?? '', ...names.flatMap((name) => folders.map((folder) => join(folder, name)))];
  const path = found.find((candidate) => candidate && existsSync(candidate));
  if (!path) throw new Error('Chromium is needed: put it on the PATH, or its path in CHROMIUM');
  return path;
}
