/**
 * The colour space that the browser's player uses for a video. Many files don't name theirs, and players then guess it
 * from the codec and the size. `DecodedVideo` uses the same guess, so that an export has the colours of the viewer.
 */

import { ElementSource } from './ElementSource.ts';

/** By the video's address. */
const colorSpaces = new Map<string, Promise<VideoColorSpaceInit>>();

/** Rejects when the video doesn't play, which can also happen on a busy computer. The next call then tries again. */
export function playerColorSpace(url: string): Promise<VideoColorSpaceInit> {
  const colors = colorSpaces.get(url) ?? askPlayer(url);
  colorSpaces.set(url, colors);
  colors.catch(() => colorSpaces.delete(url));
  return colors;
}

async function askPlayer(url: string): Promise<VideoColorSpaceInit> {
  const player = await ElementSource.open(url);
  try {
    const shown = await player.frameAt(0);
    if (!shown) throw new Error('The video doesn’t play.');
    const frame = new VideoFrame(shown.image);
    const { primaries, transfer, matrix, fullRange } = frame.colorSpace;
    frame.close();
    // The player shows BT.601 where it names nothing.
    const standard = 'smpte170m';
    return {
      primaries: primaries ?? standard,
      transfer: transfer ?? standard,
      matrix: matrix ?? standard,
      fullRange: fullRange ?? false,
    };
  } finally {
    player.close();
  }
}
