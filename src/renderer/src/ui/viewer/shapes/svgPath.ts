/** The outlines of masks as SVG paths, so that the handles lie on the very shape that the picture is cut to. */

import type { Mask } from '#shared/layers/mask.ts';
import { outline } from '#window/engine/masks/drawMasks.ts';

type Path = Parameters<typeof outline>[0];

/** A mask of w × h pixels around the origin; one without an end reaches `far`. */
export function maskSvgPath(mask: Mask, w: number, h: number, far: number): string {
  const commands: string[] = [];
  const add =
    (command: string) =>
    (...numbers: number[]) => {
      commands.push(command + numbers.map((number) => Math.round(number * 10) / 10).join(' '));
    };
  const [moveTo, lineTo, bezierCurveTo, closePath] = [add('M'), add('L'), add('C'), add('Z')];
  const [go, curve] = [add('l'), add('a')];
  const path: Path = {
    moveTo,
    lineTo,
    bezierCurveTo,
    closePath,
    rect: (x, y, width, height) => path.roundRect(x, y, width, height, 0),
    roundRect: (x, y, width, height, radius = 0) => {
      const r = Number(radius);
      moveTo(x + r, y);
      go(width - 2 * r, 0);
      curve(r, r, 0, 0, 1, r, r);
      go(0, height - 2 * r);
      curve(r, r, 0, 0, 1, -r, r);
      go(2 * r - width, 0);
      curve(r, r, 0, 0, 1, -r, -r);
      go(0, 2 * r - height);
      curve(r, r, 0, 0, 1, r, -r);
      closePath();
    },
    ellipse: (x, y, rx, ry) => {
      moveTo(x - rx, y);
      curve(rx, ry, 0, 0, 1, 2 * rx, 0);
      curve(rx, ry, 0, 0, 1, -2 * rx, 0);
      closePath();
    },
  };
  outline(path, mask, w, h, far);
  return commands.join('');
}
