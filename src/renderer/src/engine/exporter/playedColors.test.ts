import { expect, it, vi } from 'vitest';
import { playedColors } from './playedColors.ts';

/** What players show, one after the other. */
const shown: unknown[] = [null, { image: {} }];
vi.mock('./ElementSource.ts', () => ({
  ElementSource: { open: async () => ({ frameAt: async () => shown.shift(), close() {} }) },
}));
vi.stubGlobal(
  'VideoFrame',
  class {
    colorSpace = { primaries: null, transfer: null, matrix: 'bt709', fullRange: null };
    close() {}
  },
);

it('a player that was too busy to show a video is no answer: it is asked again', async () => {
  await expect(playedColors('film')).rejects.toThrow();
  const colors = { primaries: 'smpte170m', transfer: 'smpte170m', matrix: 'bt709', fullRange: false };
  expect(await playedColors('film')).toEqual(colors);
  expect(await playedColors('film')).toEqual(colors);
});
