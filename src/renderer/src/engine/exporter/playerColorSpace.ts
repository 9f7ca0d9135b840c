/**
 * What the colours of a video mean. Many files leave it open, and a player then has a guess of its own, by their codec
 * and size: the film asks the player that the viewer shows.
 */

import { ElementSource } from './ElementSource.ts';

/** By the video's address: every cut of it asks again. */
const colorSpaces = new Map<string, Promise<VideoColorSpaceInit>>();

/** Fails for what can't be played, and on a busy computer for what can't be yet: the next time it is asked again. */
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
    // Where it says nothing it shows BT.601.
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
