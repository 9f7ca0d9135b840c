/**
 * The built program, run by a test in a data folder of its own. What still runs after the file's last test is ended
 * then, and the file fails if that, or anything before it, went wrong unheard.
 */

import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium, type Page } from 'playwright-core';
import { afterAll, expect, vi } from 'vitest';
import { mediaFolder } from '#main/media/testMedia.ts';
import { WAIT_LIMIT } from '../limits.ts';
import { debuggingAddress } from './debuggingAddress.ts';

const MAIN = fileURLToPath(new URL('../../dist/chromium/main.js', import.meta.url));

export type Program = {
  /** The editor's window. In it, `__zaverel` has the store with its actions. */
  page: Page;
  data: string;
  host: ChildProcess;
  /** Crashes the window's page, and returns the page that is loaded after it. */
  crash(): Promise<Page>;
  /**
   * Ends the program, by SIGTERM unless `way` does it otherwise, and returns its exit code. Fails when the page has
   * thrown an error, or a process is left.
   */
  end(way?: () => unknown): Promise<number | null>;
};

const running = new Set<Program['end']>();
afterAll(() => Promise.all([...running].map((end) => end())));

/** Starts the program and waits until its editor can be used. Node runs `hostCode` in the host before the program's own. */
export async function startProgram(data = mkdtempSync(join(mediaFolder, 'data-')), hostCode = ''): Promise<Program> {
  const host = spawn(process.execPath, ['--import', `data:text/javascript,${encodeURIComponent(hostCode)}`, MAIN], {
    env: { ...process.env, ZAVEREL_TEST: '1', ZAVEREL_NO_MODEL: '1', ZAVEREL_USER_DATA: data },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const ended = once(host, 'exit');
  const errors: Error[] = [];

  const end: Program['end'] = async (way = () => host.kill('SIGTERM')) => {
    running.delete(end);
    // The window may be gone before it has answered.
    await Promise.allSettled([way(), ended]);
    await vi.waitFor(() => expect(processesOf(data)).toEqual([]), WAIT_LIMIT);
    expect(errors).toEqual([]);
    return host.exitCode;
  };
  running.add(end);

  const address = await debuggingAddress(host);
  const connect = async () => {
    // After a crash the next page may be a moment away. Who waits for it from before keeps it from recording.
    let page: Page | undefined;
    while (!page) {
      const browser = await chromium.connectOverCDP(address);
      [page] = browser.contexts()[0]!.pages();
      if (!page) await browser.close();
    }
    page.setDefaultTimeout(WAIT_LIMIT);
    page.on('pageerror', (error) => errors.push(error));
    errors.push(...(await page.pageErrors()));
    await page.waitForFunction(() => '__zaverel' in globalThis && __zaverel.get().ready);
    return page;
  };
  let page = await connect();
  const crash = async () => {
    const crashed = page.waitForEvent('crash');
    const session = await page.context().newCDPSession(page);
    session.send('Page.crash').catch(() => {});
    await crashed;
    await page.context().browser()?.close();
    page = await connect();
    return page;
  };
  return { page, data, host, crash, end };
}

/** The commands of all processes that were started with a data folder. */
function processesOf(data: string): string[] {
  if (!existsSync('/proc')) return [];
  return readdirSync('/proc').flatMap((id) => {
    try {
      const command = readFileSync(`/proc/${id}/cmdline`, 'utf8');
      return `${command}${readFileSync(`/proc/${id}/environ`, 'utf8')}`.includes(data) ? [command] : [];
    } catch {
      // Not a process, or one that has just ended.
      return [];
    }
  });
}
