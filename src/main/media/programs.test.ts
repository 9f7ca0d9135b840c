import { chmodSync, mkdirSync, writeFileSync } from 'node:fs';
import { isAbsolute, join } from 'node:path';
import { expect, test } from 'vitest';
import { mediaFolder } from './testMedia.ts';

const { FFMPEG, locate, run } = await import('./programs.ts');

test('a program that ships comes before the system’s, and only what can run counts', () => {
  expect(isAbsolute(FFMPEG)).toBe(true);
  expect(locate('no-such-program')).toBe('no-such-program');
  const shipped = join(mediaFolder, 'resources', 'bin', 'ffmpeg');
  mkdirSync(join(mediaFolder, 'resources', 'bin', 'ffprobe'), { recursive: true });
  writeFileSync(shipped, '#!/bin/sh\n');
  expect(locate('ffmpeg')).toBe(FFMPEG);
  chmodSync(shipped, 0o755);
  expect(locate('ffmpeg')).toBe(shipped);
  expect(locate('ffprobe')).not.toContain(mediaFolder);
});

test('a run never fails, whatever the program does', async () => {
  const script = (text: string) => run('/bin/sh', ['-c', text]);
  expect(await script('printf hello; printf why >&2; exit 3')).toEqual({
    code: 3,
    stdout: Buffer.from('hello'),
    stderr: 'why',
  });
  expect((await script('seq 1 20000 >&2')).stderr).toMatch(/^[\d\n]{7995,8000}20000\n$|^[\d\n]{8000}$/);
  expect(await script('kill -9 $$')).toMatchObject({ code: -1 });
  expect(await run('no-such-program', [])).toMatchObject({ code: -1, stderr: expect.stringContaining('ENOENT') });
  expect(await run('/bin/echo', ['x'.repeat(3_000_000)])).toMatchObject({
    code: -1,
    stderr: expect.stringContaining('E2BIG'),
  });
});

test('a stopped run ends at once, one stopped before it began never starts', async () => {
  const stop = new AbortController();
  let heard = '';
  const ended = run('/bin/sh', ['-c', 'echo on; exec sleep 60'], {
    signal: stop.signal,
    onStdout: (chunk) => {
      heard += chunk;
      stop.abort();
    },
  });
  expect(await ended).toMatchObject({ code: -1, stdout: Buffer.alloc(0) });
  expect(heard).toBe('on\n');
  expect(await run('/bin/echo', ['again'], { signal: stop.signal })).toMatchObject({ code: -1 });
});

test('a run that makes no progress ends, one that goes on doesn’t', async () => {
  const idleLimit = 2000;
  const steps = 'for step in 1 2 3; do echo $step; sleep 0.8; done';
  expect((await run('/bin/sh', ['-c', steps], { idleLimit })).code).toBe(0);
  const hanging = await run('/bin/sh', ['-c', 'echo 1; exec sleep 60'], { idleLimit });
  expect(hanging).toMatchObject({ code: -1, stdout: Buffer.from('1\n') });
});
