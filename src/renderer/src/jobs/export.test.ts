import '#window/state/testing.ts';
import { expect, test, vi } from 'vitest';
import type { CleanProgress } from '#shared/media.ts';
import { DEFAULT_CLEAN } from '#shared/sound/clean.ts';
import { cleanKey } from '#shared/sound/cleanGraph.ts';
import { asset, host, projectWith } from '#window/state/testing.ts';
import { type ExportSettings, framesOfRange, runExport } from './export.ts';

test.each([
  ['whole', 10.02, null, { from: 0, total: 301 }],
  ['whole', 10.01, null, { from: 0, total: 300 }],
  ['a part', 60, { start: 20, end: 25 }, { from: 20, total: 150 }],
  ['past the end', 60, { start: 58, end: 70 }, { from: 58, total: 60 }],
  ['nothing', 60, { start: 5, end: 5 }, { from: 5, total: 1 }],
  ['after the end', 60, { start: 70, end: 80 }, { from: 60, total: 1 }],
])('%s of %d seconds: the range %o is %o', (_, duration, range, span) => {
  const project = projectWith([{ id: 'clip', start: 0, duration }]);
  expect(framesOfRange(project, { range, fps: 30 })).toEqual(span);
});

test('a film tells how far the voice is that it waits for, and stops waiting at once', async () => {
  vi.stubGlobal('addEventListener', () => {});
  vi.stubGlobal('removeEventListener', () => {});
  let tell: (event: CleanProgress) => void = () => {};
  host.fileExists = async () => true;
  host.makeClean = () => new Promise(() => {});
  host.onClean = (callback) => {
    tell = callback;
    return () => {};
  };
  const project = projectWith([{ id: 'talk', start: 0, duration: 4, assetId: 'film', clean: DEFAULT_CLEAN.voice }]);
  const film = asset({ id: 'film' });
  const settings: ExportSettings = { outPath: '', width: 2, height: 2, fps: 30, codec: 'h264', bitrate: 1 };
  const told = vi.fn();
  const control = { cancelled: false };
  const made = runExport({ ...project, assets: { film } }, settings, told, control);
  await vi.waitFor(() => {
    tell({ path: film.path, key: cleanKey(DEFAULT_CLEAN.voice), progress: 0.4 });
    expect(told).toHaveBeenLastCalledWith({ frame: 0, total: 120, speed: 0, cleaning: 0.4 });
  });
  control.cancelled = true;
  expect(await made).toEqual({ ok: false, error: 'cancelled' });
});
