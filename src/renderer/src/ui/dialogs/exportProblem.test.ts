import { expect, it } from 'vitest';
import { problemOf } from './exportProblem.ts';

const REMOTE = "Error invoking remote method 'exportStart': Error: ";

it.each([
  ['cloud-not-ready', 'cloudNotReady', false],
  [`${REMOTE}target-in-project`, 'exportOverSource', false],
  ['[out#0/mp4 @ 0x1] av_interleaved_write_frame(): No space left on device', 'exportNoSpace', true],
  [`${REMOTE}ENOSPC: no space left on device, write`, 'exportNoSpace', true],
  [`${REMOTE}EACCES: permission denied, mkdir '/films'`, 'exportNoWrite', true],
  ['“beach.mov” is gone', 'exportFileGone', true],
  ['ffmpeg exited with -1', 'exportEncoderDied', true],
  ['spawn ffmpeg ENOENT', 'exportNoEncoder', true],
  ['WebGL2 is not available', 'exportStopped', true],
])('%s is told as %s', (error, text, withDetails) => {
  expect(problemOf(error)).toEqual({ text, details: withDetails ? error : null });
});
