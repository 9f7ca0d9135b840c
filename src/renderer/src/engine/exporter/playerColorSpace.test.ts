import { expect, it, vi } from 'vitest';
import { playerColorSpace } from './playerColorSpace.ts';

/** The frames that the players return, one after another. */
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

it('tries again when a player was too busy to show the video', async () => {
  await expect(playerColorSpace('film')).rejects.toThrow();
  const colors = { primaries: 'smpte170m', transfer: 'smpte170m', matrix: 'bt709', fullRange: false };
  expect(await playerColorSpace('film')).toEqual(colors);
  expect(await playerColorSpace('film')).toEqual(colors);
});
