/** Work survives whatever ends the program or keeps it from writing. */

import { execFileSync, spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { describe, expect, it } from 'vitest';
import { folder } from '#main/testMedia.ts';
import type { Project } from '#shared/project.ts';
import { type Program, startProgram } from './program.ts';

const newFolder = () => mkdtempSync(join(folder, 'data-'));

function storedProjects(data: string): Project[] {
  const projects = join(data, 'projects');
  return readdirSync(projects).map((name) => JSON.parse(readFileSync(join(projects, name), 'utf8')));
}

function rename(page: Page, name: string): Promise<void> {
  return page.evaluate((name) => {
    __zaverel.edit((draft) => {
      draft.name = name;
    });
  }, name);
}

const notice = (page: Page) => page.getByRole('alert').textContent();

describe.concurrent('work is kept', () => {
  it('when the program is killed at any moment of quick edits and saves', async () => {
    const data = newFolder();
    let saved = 0;
    for (let round = 0; round < 5; round++) {
      const { page, host, end } = await startProgram(data);
      const { name, clips } = await page.evaluate(() => __zaverel.get().project);
      const count = Object.keys(clips).length;
      expect(count).toBeGreaterThanOrEqual(saved);
      if (saved > 0) expect(name).toBe(`${count} clips`);

      const firstSave = page.waitForEvent('console', (message) => message.text().startsWith('saved'));
      page.on('console', (message) => {
        saved = Number(/^saved (\d+)/.exec(message.text())?.[1] ?? saved);
      });
      page.evaluate(editAndSave).catch(() => {});
      await firstSave;
      await pause(Math.random() * 300);
      await end(() => host.kill('SIGKILL'));
    }
    expect(saved).toBeGreaterThan(5);
  });

  it('when it ends right after an edit, in every way it can be ended', async () => {
    const data = newFolder();
    const ways = [
      ({ page }: Program) => page.keyboard.press('Control+Q'),
      ({ page }: Program) => page.close({ runBeforeUnload: true }),
      ({ host }: Program) => host.kill('SIGTERM'),
    ];
    for (const [n, way] of ways.entries()) {
      const program = await startProgram(data);
      await rename(program.page, `edit ${n}`);
      expect(await program.end(() => way(program))).toBe(0);
      expect(storedProjects(data)).toMatchObject([{ name: `edit ${n}` }]);
    }
  });

  it('when the last project’s file and the program’s own state are damaged', async () => {
    const data = newFolder();
    const damaged = join(data, 'projects', 'half.json');
    mkdirSync(join(data, 'projects'));
    writeFileSync(damaged, '{"id":"half","cli');
    writeFileSync(join(data, 'state.json'), '{"lastPro');
    const { page, end } = await startProgram(data);
    expect(await notice(page)).toContain('بايظ');
    await rename(page, 'new');
    await page.evaluate(() => __zaverel.saveNow());
    await end();
    expect(readFileSync(damaged, 'utf8')).toBe('{"id":"half","cli');

    const again = await startProgram(data);
    expect(await again.page.evaluate(() => __zaverel.get().project.name)).toBe('new');
    expect(await again.page.getByRole('alert').count()).toBe(0);
  });

  it('when its disk is full or read-only, and is saved once it can be', async ({ skip, onTestFinished }) => {
    const data = newFolder();
    skip(!mountDisk(data), 'needs root, to make a small disk');
    onTestFinished(() => {
      execFileSync('umount', ['--lazy', data]);
    });
    const { page, end } = await startProgram(data);
    const filler = join(data, 'filler');
    execFileSync('sh', ['-c', 'cat /dev/zero > "$0" 2> /dev/null || true', filler]);
    await rename(page, 'precious');
    expect(await notice(page)).toContain('مش راضي يتحفظ');
    expect(await page.evaluate(() => __zaverel.get().saveError)).toMatch(/the disk is full$/);
    rmSync(filler);
    await page.getByRole('alert').waitFor({ state: 'detached' });
    expect(storedProjects(data)).toMatchObject([{ name: 'precious' }]);
    await end();

    execFileSync('mount', ['-o', 'remount,ro', data]);
    const again = await startProgram(data);
    await rename(again.page, 'still precious');
    expect(await notice(again.page)).toContain('مش راضي يتحفظ');
    expect(await again.page.evaluate(() => __zaverel.get().saveError)).toMatch(/the disk is read-only$/);
    execFileSync('mount', ['-o', 'remount,rw', data]);
    await again.page.getByRole('alert').waitFor({ state: 'detached' });
    expect(storedProjects(data)).toMatchObject([{ name: 'still precious' }]);
    await again.end();
  });
});

/** Adds titles and counts them in the project's name, for ever, and says what was saved. */
async function editAndSave(): Promise<void> {
  for (let count = Object.keys(__zaverel.get().project.clips).length + 1; ; count++) {
    __zaverel.addTextClip();
    __zaverel.edit((draft) => {
      draft.name = `${count} clips`;
    });
    await __zaverel.saveNow();
    console.log(`saved ${count}`);
  }
}

/** Makes a folder a small disk in memory; false for who may not. */
function mountDisk(folder: string): boolean {
  return spawnSync('mount', ['-t', 'tmpfs', '-o', 'size=100m', 'tmpfs', folder]).status === 0;
}
