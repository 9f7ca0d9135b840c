/** The Chromium shell with a small program of its own, from its start to its end. */

import { type ChildProcess, spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { copyFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import { build } from 'vite';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { browserFlags } from '../src/chromium/host/flags.ts';
import { ORIGIN } from '../src/chromium/wire.ts';
import { chromiumPath } from './gl/page.ts';
import { WAIT_LIMIT } from './limits.ts';

declare global {
  var host: typeof import('./shell/preload.ts').host;
  function answerDialog(answer: object): void;
}

const FRAME = 1920 * 1080 * 4;
const root = fileURLToPath(new URL('..', import.meta.url));

type Run = { program: ChildProcess; address: string; browser: Browser; browserPid: number; page: Page };

let run: Run;

function bundle(entry: string, file: string, electron: string, node: boolean) {
  return build({
    root,
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    define: { 'process.env': 'process.env' },
    resolve: { alias: { electron: join(root, electron) } },
    ssr: { noExternal: true },
    build: {
      ssr: node && join(root, entry),
      target: node ? 'node20' : 'chrome130',
      outDir: mediaFolder,
      emptyOutDir: false,
      minify: false,
      rollupOptions: {
        input: join(root, entry),
        output: { entryFileNames: file, format: node ? 'es' : 'iife', codeSplitting: false },
      },
    },
  });
}

async function start(): Promise<Run> {
  // A locale that isn't installed, as after a login from another computer.
  const env = { ...process.env, LC_ALL: 'missing.UTF-8', ZAVEREL_TEST: '1', ZAVEREL_USER_DATA: mediaFolder };
  const program = spawn(process.execPath, [join(mediaFolder, 'main.mjs')], {
    env,
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const address = await new Promise<string>((resolve) => {
    createInterface({ input: program.stdout }).on('line', (line) => {
      if (line.startsWith('debugging address ')) resolve(line.slice('debugging address '.length));
    });
  });
  return connect(program, address);
}

async function connect(program: ChildProcess, address: string): Promise<Run> {
  const browser = await chromium.connectOverCDP(address);
  const page = browser.contexts()[0]!.pages()[0]!;
  page.setDefaultTimeout(WAIT_LIMIT);
  await page.waitForFunction(() => document.readyState === 'complete' && 'host' in window);
  const session = await browser.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  return { program, address, browser, page, browserPid: processInfo.find(({ type }) => type === 'browser')!.id };
}

const notes = () => readFileSync(join(mediaFolder, 'notes'), 'utf8').trimEnd().split('\n');

function mediaAddress(path: string): string {
  return `media://local${path.split('/').map(encodeURIComponent).join('/')}`;
}

beforeAll(async () => {
  copyFileSync(join(root, 'tests/shell/index.html'), join(mediaFolder, 'index.html'));
  await Promise.all([
    bundle('tests/shell/host.ts', 'main.mjs', 'src/chromium/electron.ts', true),
    bundle('tests/shell/preload.ts', 'page.js', 'src/chromium/page.ts', false),
  ]);
  run = await start();
});
afterAll(async () => {
  await run?.browser.close();
  run?.program.kill('SIGKILL');
});

it('carries plain data, errors and pushes', async () => {
  const sent = [1, undefined, { nan: Number.NaN, list: [-0, null], نص: 'كلمة' }];
  expect(await run.page.evaluate((sent) => host.ask('echo', ...sent), sent)).toStrictEqual(sent);
  const bytes = await run.page.evaluate(async () => {
    const [{ deep }] = (await host.ask('echo', { deep: [new Uint8Array([7, 8])] })) as [{ deep: Uint8Array[] }];
    return [deep[0] instanceof Uint8Array, ...deep[0]!];
  });
  expect(bytes).toEqual([true, 7, 8]);
  await expect(run.page.evaluate(() => host.ask('fail'))).rejects.toThrow('It can’t be done');
  expect(await run.page.evaluate(() => host.isTest)).toBe(true);
});

it('hands frames over whole and in order', async () => {
  // At first they go through the socket; files take over as soon as the browser has opened them.
  const lastFile = () =>
    run.page.evaluate(async (length) => {
      await host.ask('frame', -1, new Uint8Array(length));
      const folder = await navigator.storage.getDirectory();
      const file = await folder.getFileHandle('slot-1', { create: true });
      return (await file.getFile()).size;
    }, FRAME);
  await expect.poll(lastFile).toBe(FRAME);

  const hashes = await run.page.evaluate(async (length) => {
    const frames = [];
    for (let i = 0; i < 6; i++) {
      const pixels = new Uint8Array(length).fill(i);
      frames.push(host.ask('frame', i, pixels));
      // The caller may use its memory again at once.
      pixels.fill(99);
      host.tell('note', `after ${i}`);
      if (i > 1) await frames[i - 2];
    }
    return Promise.all(frames);
  }, FRAME);
  const expected = hashes.map((_, i) => createHash('sha1').update(new Uint8Array(FRAME).fill(i)).digest('hex'));
  expect(hashes).toEqual(expected);
  expect(notes().slice(-12)).toEqual(hashes.flatMap((_, i) => [`frame ${i}`, `after ${i}`]));
});

it('runs no script but its own and the page’s, whoever wrote it there', async () => {
  const file = join(mediaFolder, 'evil.js');
  writeFileSync(file, 'foreign = "ran"');
  const seen = await run.page.evaluate(async (file) => {
    const script = document.createElement('script');
    document.body.style.backgroundImage = `url("media://local${file}")`;
    script.src = getComputedStyle(document.body).getPropertyValue('background-image').slice(5, -2);
    const ended = new Promise<string>((resolve) => {
      script.onload = () => resolve('ran');
      script.onerror = () => resolve('refused');
    });
    document.head.append(script);
    return [await ended, 'foreign' in window];
  }, file);
  expect(seen).toEqual(['refused', false]);
});

it('has a browser that finds nobody but the host', async () => {
  const flags = browserFlags({ name: '', profile: '', port: 1, width: 1, height: 1 });
  const args = flags.filter((flag) => flag.startsWith('--host-resolver-rules'));
  const browser = await chromium.launch({ executablePath: chromiumPath(), args });
  const page = await browser.newPage();
  const visit = (url: string) => page.goto(url).catch((error: Error) => /ERR_\w+/.exec(error.message)?.[0]);
  expect(await visit('http://localhost:8123/')).toBe('ERR_NAME_NOT_RESOLVED');
  expect(await visit(ORIGIN)).toBe('ERR_CONNECTION_REFUSED');
  await browser.close();
});

it('shows and plays the media scheme’s files', async () => {
  const picture = makeMedia('صورة (1).png', ...lavfiInput('color=red:s=32x18'), '-frames:v', '1');
  const film = makeMedia('film.mp4', ...lavfiInput('testsrc=s=64x36:r=10:d=20'), '-pix_fmt', 'yuv420p');
  const seen = await run.page.evaluate(
    async ({ picture, film }) => {
      const pixel = (image: CanvasImageSource) => {
        const context = new OffscreenCanvas(32, 18).getContext('2d')!;
        context.drawImage(image, 0, 0);
        return [...context.getImageData(5, 5, 1, 1).data];
      };
      const image = new Image();
      image.crossOrigin = 'anonymous';
      image.src = picture;
      await image.decode();

      document.body.insertAdjacentHTML('beforeend', `<img id="written" src="${picture}"><div id="styled"></div>`);
      const written = document.querySelector<HTMLImageElement>('#written')!;
      await new Promise((resolve) => written.addEventListener('load', resolve));
      const styled = document.querySelector<HTMLElement>('#styled')!;
      styled.style.backgroundImage = `url("${picture}")`;

      // As on Electron, files have another origin than the page, and can't be read unasked.
      const isReadable = await Promise.resolve(written)
        .then(pixel)
        .then(Boolean, () => false);

      const video = document.createElement('video');
      video.crossOrigin = 'anonymous';
      video.setAttribute('src', film);
      video.currentTime = 15;
      await new Promise((resolve) => video.addEventListener('seeked', resolve));
      const part = await fetch(film, { headers: { Range: 'bytes=4-7' } });
      return {
        pixel: pixel(image),
        source: image.src,
        written: [written.naturalWidth, isReadable],
        style: styled.style.backgroundImage,
        painted: getComputedStyle(styled)
          .getPropertyValue('background-image')
          .startsWith('url("http://media.localhost/'),
        video: [video.getAttribute('src'), video.videoWidth, video.currentTime, pixel(video).length],
        part: [part.status, await part.text()],
        missing: await fetch('media://local/none').catch((error: Error) => error.name),
      };
    },
    { picture: mediaAddress(picture), film: mediaAddress(film) },
  );
  expect(seen.pixel[0]).toBeGreaterThan(250);
  expect(seen).toMatchObject({
    source: mediaAddress(picture),
    written: [32, false],
    style: `url("${mediaAddress(picture)}")`,
    painted: true,
    video: [mediaAddress(film), 64, 15, 4],
    part: [206, 'ftyp'],
    missing: 'TypeError',
  });
});

it('knows the paths of dropped and chosen files', async () => {
  const { page } = run;
  const files = ['index.html', 'ملف.txt'].map((name) => join(mediaFolder, name));
  writeFileSync(files[1]!, '');
  const heard = page.evaluate(() => {
    const paths: string[] = [];
    return new Promise<string[]>((resolve) => {
      document.addEventListener('drop', (event) => paths.push(...[...event.dataTransfer!.files].map(host.pathOf)));
      document.querySelector<HTMLInputElement>('[type=file]')!.onchange = ({ target }) => {
        paths.push(...[...(target as HTMLInputElement).files!].map(host.pathOf));
        resolve([...paths, host.pathOf(new File(['x'], 'made.txt'))]);
      };
      document.addEventListener('dragover', (event) => event.preventDefault());
    });
  });
  const session = await page.context().newCDPSession(page);
  const data = { items: [], files, dragOperationsMask: 1 };
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
    await session.send('Input.dispatchDragEvent', { type, x: 200, y: 300, data });
  }
  const { root } = await session.send('DOM.getDocument');
  const { nodeId } = await session.send('DOM.querySelector', { nodeId: root.nodeId, selector: '[type=file]' });
  await session.send('DOM.setFileInputFiles', { nodeId, files: [files[0]!] });
  expect(await heard).toEqual([...files, files[0], '']);
});

it('has menu keys, dialogs and one window', async () => {
  const { page } = run;
  await page.evaluate(() => {
    window.name = '';
    host.hear('menu', (command) => {
      window.name += command;
    });
  });
  await page.focus('[type=text]');
  await page.keyboard.press('Control+S');
  await page.waitForFunction(() => window.name === 'save');
  // The page has a use of its own for it.
  await page.evaluate(() => addEventListener('keydown', (event) => event.preventDefault()));
  await page.keyboard.press('Control+S');

  await page.evaluate(() => answerDialog({ canceled: false, filePaths: ['/a.mp4'] }));
  const pick = () => page.evaluate(() => host.ask('pick'));
  expect([await pick(), await pick()]).toEqual([
    { canceled: false, filePaths: ['/a.mp4'] },
    { canceled: true, filePaths: [] },
  ]);
  expect(await page.evaluate(() => window.name)).toBe('save');

  await page.evaluate(() => {
    window.open('https://example.com/1');
    document.body.insertAdjacentHTML('beforeend', '<a id="out" target="_blank" href="https://example.com/2">x</a>');
    document.querySelector<HTMLElement>('#out')!.click();
    location.href = 'https://example.com/3';
  });
  await page.evaluate(() => host.ask('echo'));
  expect(notes().slice(-3)).toEqual([
    'no window for https://example.com/1',
    'no window for https://example.com/2',
    'stays, not to https://example.com/3',
  ]);
});

it('tells of a page that has crashed, which can be loaded again', async () => {
  const { program, address, page } = run;
  const session = await page.context().newCDPSession(page);
  const crashed = page.waitForEvent('crash');
  session.send('Page.crash').catch(() => {});
  await crashed;
  run = await connect(program, address);
  expect(await run.page.evaluate(() => host.ask('echo', 'back'))).toEqual(['back']);
});

function isRunning(pid: number): boolean {
  return existsSync(`/proc/${pid}`) && !/^State:\s+Z/m.test(readFileSync(`/proc/${pid}/status`, 'utf8'));
}

it('started again while it closes, opens once the last one has ended, which may still be saving', async () => {
  // The second start comes while the window is still there.
  await run.page.evaluate(() => {
    addEventListener('beforeunload', () => {
      for (const end = performance.now() + 2000; performance.now() < end; );
    });
  });
  run.program.kill('SIGTERM');
  run = await start();
  const whole = ['before-quit', 'before-quit', 'closed', 'loaded'];
  expect(notes().slice(-4)).toEqual(whole);

  const { program, browserPid } = run;
  program.kill('SIGSTOP');
  process.kill(browserPid, 'SIGKILL');
  const again = start();
  // It would have its page by then.
  await pause(3000);
  program.kill('SIGCONT');
  run = await again;
  expect(notes().slice(-5)).toEqual(['closed', 'window-all-closed', 'before-quit', 'before-quit', 'loaded']);
});

it('ends with everything said and nothing left, also when it is killed', async () => {
  await run.page.evaluate(() => {
    localStorage.kept = 'yes';
    addEventListener('beforeunload', () => {
      host.tell('note', 'x'.repeat(2_000_000));
      host.ask('frame', 99, new Uint8Array(2_000_000));
      host.tell('note', 'last');
    });
  });
  run.program.kill('SIGTERM');
  const [code] = await once(run.program, 'exit');
  expect(code).toBe(0);
  const said = ['2000000 letters', 'frame 99', 'last'];
  expect(notes().slice(-6)).toEqual(['before-quit', 'before-quit', ...said, 'closed']);
  expect(isRunning(run.browserPid)).toBe(false);

  run = await start();
  expect(await run.page.evaluate(() => localStorage.kept)).toBe('yes');
  run.program.kill('SIGKILL');
  await expect.poll(() => isRunning(run.browserPid)).toBe(false);
});
