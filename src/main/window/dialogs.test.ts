import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { dialog } from 'electron';
import { afterAll, expect, test, vi } from 'vitest';
import { setFolders } from '../folders.ts';
import { pickExportPath } from './dialogs.ts';

const folder = mkdtempSync(join(tmpdir(), 'qirvane-dialogs-'));
setFolders({ data: join(folder, 'data'), resources: folder });
afterAll(() => rmSync(folder, { recursive: true }));

vi.mock('electron', () => ({
  app: { getPath: () => folder },
  dialog: { showSaveDialog: vi.fn(), showOpenDialog: vi.fn() },
}));
vi.mock('./window.ts', () => ({ editorWindow: () => ({}) }));

test('a film gets its ending, and its user is asked before it replaces another', async () => {
  const [taken, free] = [join(folder, 'taken'), join(folder, 'free')];
  writeFileSync(`${taken}.mp4`, '');
  const save = vi.mocked(dialog.showSaveDialog);
  for (const filePath of [taken, free]) save.mockResolvedValueOnce({ canceled: false, filePath });
  expect(await pickExportPath('film.mp4')).toBe(`${free}.mp4`);
  // Dialogs on Linux tell capitals from small letters.
  const asks = { properties: ['showOverwriteConfirmation'], filters: [{ name: 'MP4', extensions: ['mp4', 'MP4'] }] };
  expect(save.mock.calls).toMatchObject([
    [{}, { ...asks, defaultPath: join(folder, 'film.mp4') }],
    [{}, { ...asks, defaultPath: `${taken}.mp4` }],
  ]);

  // The dialog itself has asked about this name.
  save.mockResolvedValueOnce({ canceled: false, filePath: `${taken}.MP4` });
  expect(await pickExportPath('film.mp4')).toBe(`${taken}.MP4`);
  save.mockResolvedValueOnce({ canceled: true, filePath: '' });
  expect(await pickExportPath('film.mp4')).toBeNull();
});
