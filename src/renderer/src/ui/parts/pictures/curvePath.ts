/** Draws a curve as an SVG path, for everything that lets the user choose one. */

const SAMPLES = 40;

/**
 * The line of a function from share 0 to 1, whose values lie mostly between 0 and 1, in a box of 100 by 100. Drawn with
 * `vector-effect: non-scaling-stroke`, it can be stretched to any size.
 */
export function curvePath(at: (share: number) => number): string {
  const points = Array.from({ length: SAMPLES + 1 }, (_, i) => {
    const share = i / SAMPLES;
    return `${(share * 100).toFixed(1)} ${((1 - at(share)) * 100).toFixed(1)}`;
  });
  return `M${points.join('L')}`;
}
