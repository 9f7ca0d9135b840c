/** Makes motion tracks. */

import type { Asset } from '#shared/project.ts';
import type { TrackData, TrackSpec } from '#shared/tracking/trackName.ts';
import { frameLength, lookBothWays, type Span, type Tell } from '../film.ts';
import { sizeWithin } from '../frames.ts';
import { startThread } from '../threads.ts';

/** The longer side of the pictures that are looked at. */
const LONGEST = 640;

/** More digits than this, in shares of the picture, are noise. */
const DIGITS = 1e6;

export async function makeTrack(media: Asset, spec: TrackSpec, span: Span, tell: Tell): Promise<TrackData> {
  const size = sizeWithin(media, LONGEST);
  // What is known by its shape alone is looked for in grey.
  const colors = spec.mode === 'box' || spec.mode === 'quad' ? 'gray' : 'rgb24';
  // The camera moves everywhere: from the middle on, both halves take the same time.
  const t = spec.mode === 'camera' ? (span.start + span.end) / 2 : spec.t;
  const startLooker = () => startThread('follow', { size, spec });
  const sights = await lookBothWays(media, { ...size, colors }, span, t, startLooker, tell);

  const seen = sights.filter(({ found }) => found[4] === 1).length;
  if (seen === 1 && sights.length > 2) throw new Error('nothing-there');
  const round = (value: number) => Math.round(value * DIGITS) / DIGITS;
  const samples = sights.map(({ time, found }) => [time, ...found].map(round));
  return { start: samples[0]![0]!, end: round(sights.at(-1)!.time + frameLength(media)), samples };
}
