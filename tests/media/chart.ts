/** A film whose frames tell their number and their colours, whatever is done to it, and whose sound is one short tone. */

import { lavfiInput } from '#main/media/testMedia.ts';

/** The lower third has these, side by side. */
export const COLOURS = [
  [200, 40, 40],
  [40, 160, 60],
  [50, 60, 200],
  [230, 230, 230],
] as const;

/** The tone's place in the file, in seconds, and its pitch. */
export const TONE = { from: 0.5, to: 0.7, pitch: 440 };

const [WIDTH, HEIGHT] = [128, 72];

/** The number is written in the upper part: a white column for every bit that is set. */
function channel(i: 0 | 1 | 2): string {
  const colour = COLOURS.reduceRight((other, rgb, place) => `if(lt(4*X/W,${place + 1}),${rgb[i]},${other})`, '0');
  return `'if(lt(Y,H*2/3),255*gt(bitand(N,pow(2,floor(8*X/W))),0),${colour})'`;
}

/** An input of ffmpeg. */
export function chart(fps: number | string = 30, seconds = 1.2): string[] {
  const picture = `color=s=${WIDTH}x${HEIGHT}:r=${fps}:d=${seconds},format=gbrp`;
  return lavfiInput(`${picture},geq=r=${channel(0)}:g=${channel(1)}:b=${channel(2)}`);
}

export function tone(pitch = TONE.pitch, seconds = 1.2): string[] {
  return lavfiInput(`aevalsrc=0.5*sin(2*PI*${pitch}*t)*between(t\\,${TONE.from}\\,${TONE.to}):s=48000:d=${seconds}`);
}

/** What a frame of `width` pixels shows: RGBA, the bottom row first. */
export function readChart(frame: Uint8Array, width: number): { number: number; colours: number[][] } {
  const height = frame.length / 4 / width;
  const at = (x: number, y: number) => {
    const place = 4 * (Math.floor((1 - y) * height) * width + Math.floor(x * width));
    return [...frame.subarray(place, place + 3)];
  };
  const bits = Array.from({ length: 8 }, (_, bit) => (at((bit + 0.5) / 8, 1 / 3)[0]! > 127 ? 2 ** bit : 0));
  return { number: bits.reduce((sum, bit) => sum + bit), colours: COLOURS.map((_, i) => at((i + 0.5) / 4, 5 / 6)) };
}
