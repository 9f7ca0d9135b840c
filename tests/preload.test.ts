/** The bridge as it is built for Electron, whose sandbox leaves its script little more than the page has. */

import { readFileSync } from 'node:fs';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';

test('the bridge reaches the host from within the sandbox', () => {
  const asked: unknown[] = [];
  const page: Record<string, Record<string, (...args: unknown[]) => unknown>> = {};
  const electron = {
    contextBridge: {
      exposeInMainWorld: (name: string, value: (typeof page)[string]) => Object.assign(page, { [name]: value }),
    },
    ipcRenderer: { invoke: (...message: unknown[]) => asked.push(message) },
    webUtils: { getPathForFile: () => '/a.mp4' },
  };
  runInNewContext(readFileSync('dist/electron/preload.cjs', 'utf8'), {
    process: { platform: 'linux', env: {} },
    require: (name: string) => {
      if (name === 'electron') return electron;
      throw new Error(`The sandbox has no ${name}`);
    },
  });
  page.zaverel?.probe?.('/a.mp4');
  expect(asked).toEqual([['probe', '/a.mp4']]);
  expect(page.zaverel).toMatchObject({ platform: 'linux', isTest: false });
  expect(page.zaverel?.pathForFile?.({})).toBe('/a.mp4');
});
