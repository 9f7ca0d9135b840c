import { expect, test, vi } from 'vitest';
import { MatteStream } from './MatteStream.ts';

/** As the matte of a film that shows nobody: one frame, however long it is. */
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

test('a frame that is shown for long is there for whoever begins late in it', async () => {
  const stream = new MatteStream('matte.mp4', Promise.resolve(false), () => {});
  await vi.waitFor(() => expect(stream.at(4)).toMatchObject({ start: 0 }));
  stream.close();
});
