/** Measures the lines of icons with the browser, and caches the result. */

import type { IconBox } from './pose.ts';

type PathGeometry = {
  path: Path2D;
  /** The length of all its strokes together. */
  len: number;
  /** The box around it, without the line width. */
  box: IconBox;
};

const known = new Map<string, PathGeometry>();
let ruler: SVGPathElement | undefined;

/** Returns the geometry of an SVG path string. */
export function geo(d: string): PathGeometry {
  const before = known.get(d);
  if (before) return before;
  ruler ??= newRuler();
  ruler.setAttribute('d', d);
  const { x, y, width: w, height: h } = ruler.getBBox();
  const measured = { path: new Path2D(d), len: Math.max(0.01, ruler.getTotalLength()), box: { x, y, w, h } };
  known.set(d, measured);
  return measured;
}

/** The browser can measure only elements that are in the page. */
function newRuler(): SVGPathElement {
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  svg.setAttribute('aria-hidden', 'true');
  svg.style.cssText = 'position: fixed; left: -99px; top: 0; width: 24px; height: 24px; pointer-events: none';
  const path = document.createElementNS('http://www.w3.org/2000/svg', 'path');
  svg.append(path);
  document.body.append(svg);
  return path;
}
