import { expect, test } from 'vitest';
// The program's folders are set with it.
import './testMedia.ts';

const { ffmpegFeatures, videoEncoder } = await import('./ffmpeg.ts');

test('ffmpeg says what it can do', async () => {
  const { encoders } = await ffmpegFeatures();
  expect(encoders).toContain('aac');
  expect(encoders).toContain('png');
});

test('the platform’s encoder is taken before the software one', () => {
  const all = new Set(['libx264', 'h264_videotoolbox', 'libx265']);
  expect(videoEncoder('h264', all)).toContain('h264_videotoolbox');
  expect(videoEncoder('hevc', all)).toContain('libx265');
});
