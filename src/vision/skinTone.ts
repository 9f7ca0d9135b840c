/** Measures the skin tone in a picture or film, at several moments. skin.ts reads the colours. */

import { hueDistance, keyCoords } from '#shared/color/keys.ts';
import type { Rgb } from '#shared/color/rgb.ts';
import type { SkinTone } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import type { Span } from '#shared/timeline/tracks.ts';
import { frameAt, sizeWithin } from './frames.ts';
import { POOL_SIZE, startThreadPool } from './threads.ts';

/** How many frames of a film are measured. */
const MOMENTS = 12;
const LONGEST = 960;

export async function measureSkinTone(media: Asset, { start, end }: Span): Promise<SkinTone> {
  const size = sizeWithin(media, LONGEST);
  const count = media.kind === 'image' ? 1 : MOMENTS;
  const pool = startThreadPool('skin', size, Math.min(POOL_SIZE, count));
  const colors = await Promise.all(
    Array.from({ length: count }, async (_, i) => {
      const time = start + ((i + 0.5) / count) * (end - start);
      const { pixels } = await frameAt(media, { ...size, colors: 'rgb24' }, time);
      return pool.ask(pixels);
    }),
  );
  if (colors.flat().length === 0) throw new Error('no-face');
  return toneOf(colors.flat());
}

function toneOf(colors: Rgb[]): SkinTone {
  const coords = colors.map((color) => keyCoords(...color));
  const sum = (part: (angle: number) => number) => coords.reduce((sum, { h, s }) => sum + part(2 * Math.PI * h) * s, 0);
  const hue = (Math.atan2(sum(Math.sin), sum(Math.cos)) / (2 * Math.PI) + 1) % 1;
  const [, hueSpread] = middleOf(coords.map(({ h }) => hueDistance(h, hue)));
  const [satLow, satHigh] = middleOf(coords.map(({ s }) => s));
  const [lumLow, lumHigh] = middleOf(coords.map(({ l }) => l));
  return { hue, hueSpread, satLow, satHigh, lumLow, lumHigh };
}

/** The range that holds the middle four fifths of the values. */
function middleOf(values: number[]): [low: number, high: number] {
  const sorted = values.toSorted((a, b) => a - b);
  const at = (share: number) => sorted[Math.round(share * (sorted.length - 1))]!;
  return [at(0.1), at(0.9)];
}
