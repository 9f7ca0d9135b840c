import { expect, test, vi } from 'vitest';
import { MatteStream } from './MatteStream.ts';

/** The matte of a video without people: a single long frame. */
vi.mock('../exporter/DecodedVideo.ts', () => ({
  DecodedVideo: {
    open: async () => ({
      close: () => {},
      async *frames() {
        await new Promise((resolve) => setTimeout(resolve));
        yield { image: { close: () => {} }, width: 2, height: 2, start: 0 };
      },
    }),
  },
}));

test('returns a long frame also when the first request is late in it', async () => {
  const stream = new MatteStream('matte.mp4', Promise.resolve(false), () => {});
  await expect.poll(() => stream.at(4)).toMatchObject({ start: 0 });
  stream.close();
});
