/** Work survives whatever ends the program or keeps it from writing. */

import { execFileSync, spawnSync } from 'node:child_process';
import { chmodSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { describe, expect, it } from 'vitest';
import { mediaFolder, mountDisk, unmount } from '#main/media/testMedia.ts';
import type { Project } from '#shared/project.ts';
import { dict } from '#window/i18n/texts/index.ts';
import { type Program, startProgram } from './program.ts';

const newFolder = () => mkdtempSync(join(mediaFolder, 'data-'));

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

/** Waits for the notice that work isn't safe. */
async function isTold(page: Page, notice: keyof typeof dict): Promise<void> {
  await page.getByRole('alert').getByText(dict[notice].ar).waitFor();
}

const openProject = (page: Page) => page.evaluate(() => __zaverel.get().project);

describe.concurrent('work is kept', () => {
  it('when the program is killed at any moment of quick edits and saves', async () => {
    const data = newFolder();
    let saved = 0;
    for (let round = 0; round < 4; round++) {
      const { page, host, end } = await startProgram(data);
      const { name, clips } = await openProject(page);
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
  });

  it('when it is ended right after an edit, in every way', async () => {
    const data = newFolder();
    const ways = [
      ({ page }: Program) => page.close({ runBeforeUnload: true }),
      ({ host }: Program) => host.kill('SIGTERM'),
    ];
    for (const [n, way] of ways.entries()) {
      const program = await startProgram(data);
      if (n > 0) expect((await openProject(program.page)).name).toBe(`edit ${n - 1}`);
      await rename(program.page, `edit ${n}`);
      expect(await program.end(() => way(program))).toBe(0);
      expect(storedProjects(data)).toMatchObject([{ name: `edit ${n}` }]);
    }
  });

  it('from other users of the computer', async () => {
    const data = newFolder();
    chmodSync(data, 0o755);
    const { end } = await startProgram(data);
    expect(statSync(data).mode & 0o777).toBe(0o700);
    await end();
  });

  it('when it is started twice', async () => {
    const { page, data, end } = await startProgram();
    await rename(page, 'mine');
    await expect(startProgram(data)).rejects.toThrow('Qirvane is open already');
    await rename(page, 'still mine');
    await end();
    expect(storedProjects(data)).toMatchObject([{ name: 'still mine' }]);
  });

  it('when the last project’s file and the program’s own state are damaged', async () => {
    const data = newFolder();
    const damaged = join(data, 'projects', 'half.json');
    const state = join(data, 'state.json');
    mkdirSync(join(data, 'projects'));
    writeFileSync(damaged, '{"id":"half","cli');
    writeFileSync(state, '{"lastPro');
    const { page, end } = await startProgram(data);
    await isTold(page, 'damaged');
    await rename(page, 'new');
    const { id } = await openProject(page);
    await end();
    expect(readFileSync(damaged, 'utf8')).toBe('{"id":"half","cli');
    expect(JSON.parse(readFileSync(state, 'utf8'))).toMatchObject({ lastProjectId: id });
  });

  it('when the window fails: its project comes back, and after another failure only on request', async () => {
    const data = newFolder();
    const first = await startProgram(data);
    await rename(first.page, 'dear');
    await first.page.evaluate(() => __zaverel.saveNow());
    expect((await openProject(await first.crash())).name).toBe('dear');
    await isTold(await first.crash(), 'doubted');
    // The third time it asks whether to go on, and here nobody does.
    expect(await first.end(first.crash)).toBe(0);

    const second = await startProgram(data);
    await isTold(second.page, 'doubted');
    await second.page.getByRole('alert').getByText(dict.open.ar).click();
    await second.page.getByRole('alert').waitFor({ state: 'detached' });
    expect((await openProject(second.page)).name).toBe('dear');
    await second.end();

    // A window that could still close had stood its project; one that is killed at once may not have.
    const third = await startProgram(data);
    expect((await openProject(third.page)).name).toBe('dear');
    await third.end(() => third.host.kill('SIGKILL'));
    const fourth = await startProgram(data);
    await isTold(fourth.page, 'doubted');
    await fourth.end();
  });

  it('when a handler in the host throws', async () => {
    const fault = 'process.on("SIGUSR2", () => { throw new Error("A fault that the program survives"); })';
    const { page, host, data, end } = await startProgram(newFolder(), fault);
    host.kill('SIGUSR2');
    await rename(page, 'still here');
    expect(await end()).toBe(0);
    expect(storedProjects(data)).toMatchObject([{ name: 'still here' }]);
  });

  it('when its disk is full, and is saved once there is room', async ({ skip, onTestFinished }) => {
    const data = newFolder();
    const projects = join(data, 'projects');
    mkdirSync(projects);
    skip(!mountDisk(projects), 'needs root, to make a small disk');
    onTestFinished(() => unmount(projects));
    const filler = join(projects, 'filler');
    const program = await startProgram(data);
    spawnSync('sh', ['-c', 'cat /dev/zero > "$0"', filler]);
    await editUnsaved(program, 'the disk is full', () => rmSync(filler));
    await program.end();
  });

  it('when its folder is read-only, and is saved once it isn’t', async ({ skip, onTestFinished }) => {
    const data = newFolder();
    skip(!mountDisk(data), 'needs root, to make a small disk');
    onTestFinished(() => unmount(data));
    execFileSync('mount', ['-o', 'remount,ro', data]);
    const program = await startProgram(data);
    await editUnsaved(program, 'the disk is read-only', () => execFileSync('mount', ['-o', 'remount,rw', data]));
    await program.end();
  });
});

/** An edit that can't be saved for that reason, until `mend` has taken it away. */
async function editUnsaved({ page, data }: Program, reason: string, mend: () => void): Promise<void> {
  await rename(page, reason);
  await isTold(page, 'saveFailed');
  expect(await page.evaluate(() => __zaverel.get().saveError)).toContain(reason);
  mend();
  await page.getByRole('alert').waitFor({ state: 'detached' });
  expect(storedProjects(data)).toMatchObject([{ name: reason }]);
}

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
