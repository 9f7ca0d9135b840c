import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { hostname, tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { forgetZoom, isInUse, removeStaleLock } from './profile.ts';

let profile = '';
beforeEach(() => {
  profile = mkdtempSync(join(tmpdir(), 'qirvane-profile-'));
});
afterEach(() => rmSync(profile, { recursive: true }));

it.each([
  ['another machine', 'old-name-1', []],
  ['this one, where Chromium looks itself', `${hostname()}-1`, ['SingletonLock']],
])('after a crash, the lock of %s', async (_, lock, left) => {
  symlinkSync(lock, join(profile, 'SingletonLock'));
  await removeStaleLock(profile);
  expect(readdirSync(profile)).toEqual(left);
});

it('leaves the lock of a browser that runs, though the machine has another name now', async () => {
  const socket = join(profile, 'socket');
  const browser = createServer().listen(socket);
  await once(browser, 'listening');
  symlinkSync(socket, join(profile, 'SingletonSocket'));
  symlinkSync('old-name-1', join(profile, 'SingletonLock'));
  await removeStaleLock(profile);
  expect(readdirSync(profile)).toContain('SingletonLock');
  expect(await isInUse(profile)).toBe(true);
  browser.close();
  expect(await isInUse(profile)).toBe(false);
});

it('starts the page at its own size, and keeps what else the browser remembers', async () => {
  const file = join(profile, 'Default', 'Preferences');
  mkdirSync(join(profile, 'Default'));
  const levels = { x: { 'qirvane.localhost': { zoom_level: 3.8 } } };
  writeFileSync(file, JSON.stringify({ browser: { theme: 1 }, partition: { per_host_zoom_levels: levels } }));
  await forgetZoom(profile);
  expect(JSON.parse(readFileSync(file, 'utf8'))).toEqual({ browser: { theme: 1 } });
});
