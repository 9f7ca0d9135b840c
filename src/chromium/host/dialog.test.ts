import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { dialog } from './dialog.ts';

/** A zenity that answers what stands in the files "choice0", "choice1" and so on, and nothing for a cancelled dialog. */
const ZENITY = `#!/bin/sh
cd "$(dirname "$0")"
printf '%s\\n' "$@" > asked
next=$(ls choice* | head -n 1)
cat "$next"
test -s "$next"; code=$?
rm "$next"
exit $code`;

const folder = mkdtempSync(join(tmpdir(), 'qirvane-dialog-'));
writeFileSync(join(folder, 'zenity'), ZENITY, { mode: 0o755 });
vi.stubEnv('PATH', `${folder}:${process.env.PATH}`);
afterAll(() => rmSync(folder, { recursive: true }));

function willChoose(...choices: string[]): void {
  for (const [i, choice] of choices.entries()) writeFileSync(join(folder, `choice${i}`), choice && `${choice}\n`);
}

const asked = () => readFileSync(join(folder, 'asked'), 'utf8').split('\n');
const enabled = vi.fn();
const owner = { title: 'Editor', setEnabled: enabled };
const FILM = { filters: [{ name: 'MP4', extensions: ['mp4'] }] };

it('opens files', async () => {
  willChoose('/a b.mp4\n/ج.mp4', '');
  const options = { ...FILM, properties: ['openFile', 'multiSelections'] };
  expect(await dialog.showOpenDialog(owner, options)).toEqual({ canceled: false, filePaths: ['/a b.mp4', '/ج.mp4'] });
  expect(asked()).toEqual(expect.arrayContaining(['--title=Editor', '--file-filter=MP4 | *.mp4', '--multiple']));
  // The window takes no presses while the dialog is open.
  expect(enabled.mock.calls).toEqual([[false], [true]]);
  expect(await dialog.showOpenDialog(options)).toEqual({ canceled: true, filePaths: [] });
});

it('names a file that is saved', async () => {
  willChoose('/film.mp4', '');
  const options = { ...FILM, defaultPath: '/new.mp4' };
  expect(await dialog.showSaveDialog(owner, options)).toEqual({ canceled: false, filePath: '/film.mp4' });
  expect(asked()).toEqual(expect.arrayContaining(['--filename=/new.mp4', '--confirm-overwrite']));
  expect(await dialog.showSaveDialog(owner, FILM)).toEqual({ canceled: true, filePath: '' });
});

it('answers which button was pressed, and has Enter press the default one', async () => {
  const options = { message: 'Delete it?', buttons: ['Delete', 'Keep'], defaultId: 1, cancelId: 1 };
  willChoose('Delete', '');
  expect((await dialog.showMessageBox(options)).response).toBe(0);
  // Enter presses the first that zenity is given.
  expect(asked().filter((arg) => arg.startsWith('--extra-button'))).toEqual([
    '--extra-button=Keep',
    '--extra-button=Delete',
  ]);
  expect((await dialog.showMessageBox(options)).response).toBe(1);
});

it('doesn’t take a question that can’t be shown for an answered one', async () => {
  vi.stubEnv('PATH', '/nowhere');
  await expect(dialog.showMessageBox({ message: 'Delete it?' })).rejects.toThrow('takes zenity and a display');
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(await dialog.showOpenDialog(FILM)).toEqual({ canceled: true, filePaths: [] });
  expect(log).toHaveBeenCalledWith(expect.stringContaining('takes zenity'));
});
