/**
 * Draws captions on the GPU, for the viewer and exports. Each part of a page is painted and uploaded once. When one
 * moves, only the page is composited again.
 */

import type { Clip } from '#shared/project.ts';
import { newSurface, type Surface } from '../drawing/surface.ts';
import type { Compositor } from '../gl/Compositor.ts';
import type { Target } from '../gl/Gpu.ts';
import { type CompositedPicture, compositePicture, newTransparentTarget } from '../gl/passes/composite.ts';
import { type Affine, inverse, multiply, transformPoint } from './affine.ts';
import { CaptionParts, type CaptionView, type ShownCaption, type ShownPage } from './CaptionParts.ts';
import { setLineAlignment } from './page.ts';
import type { CaptionPart } from './paint.ts';

/**
 * An uploaded part. `place` converts from its picture's corners (−1 to 1, y upwards) to the units in which it was
 * painted.
 */
type PartTexture = { key: string; place: Affine };

/** `words` are those of the part's page. */
type CachedPartTexture = PartTexture & { words: ShownPage['words'] };

export class CaptionPicture extends CaptionParts {
  /** The texture keys of the page and its parts. */
  readonly keys = new Set<string>();
  private readonly painted = new Map<string, CachedPartTexture>();
  private paintings = 0;
  private words: ShownPage['words'] | null = null;
  private detail = 0;

  /** Draws the caption into the texture `key`, if it has changed. `seen` is the moment and the size. */
  draw(comp: Compositor, key: string, clip: Clip, seen: CaptionView): void {
    if (!comp.hasTexture(key)) this.forget();
    const shown = this.change(clip, seen);
    if (!shown) return;
    const { page, width, height } = shown;
    this.keys.add(key);
    if (page?.words !== this.words || shown.detail !== this.detail) this.turnTo(page, shown.detail);
    const target = newTransparentTarget(comp, width, height);
    if (page) this.compositeParts(comp, target, key, shown, page);
    comp.adopt(key, page && page.scale < 1 ? arrivingPage(comp, target, page) : target);
  }

  /** Paints one part of the next word in advance, so that no frame has to paint many parts at once. */
  paintAhead(comp: Compositor, key: string, clip: Clip, t: number): void {
    const page = this.coming(clip, t);
    const part = page?.parts.find(({ name }) => name !== null && !this.ready(comp, name, page));
    if (page && part) this.paintedPart(comp, key, part, page);
  }

  /** Releases the parts of other pages, except for those of the next page. */
  private turnTo(page: ShownPage | null, detail: number): void {
    for (const [name, { key, words }] of this.painted) {
      const isDone = page ? words !== page.words : words === this.words;
      if (!isDone && detail === this.detail) continue;
      this.painted.delete(name);
      this.keys.delete(key);
    }
    this.words = page?.words ?? null;
    this.detail = detail;
  }

  private compositeParts(
    comp: Compositor,
    target: Target,
    key: string,
    { detail }: ShownCaption,
    page: ShownPage,
  ): void {
    const toTarget: Affine = [(2 * detail) / target.w, 0, 0, (-2 * detail) / target.h, -1, 1];
    for (const part of page.parts) {
      const { matrix, opacity, inside } = part;
      const { key: partKey, place } = this.paintedPart(comp, key, part, page);
      const picture = comp.picture(partKey);
      if (!picture) continue;
      compositePicture(comp, target, {
        ...{ picture, opacity, fade: fadeOfPicture(part, place) },
        matrix: multiply(multiply(toTarget, matrix), place),
        inside: inside && {
          x: inside.x * detail,
          y: inside.y * detail,
          w: inside.w * detail,
          h: inside.h * detail,
        },
      });
    }
  }

  private ready(comp: Compositor, name: string, { words }: ShownPage): PartTexture | null {
    const known = this.painted.get(name);
    return known?.words === words && comp.hasTexture(known.key) ? known : null;
  }

  private paintedPart(comp: Compositor, key: string, part: CaptionPart, page: ShownPage): PartTexture {
    const { name } = part;
    if (name === null) return paintAndUpload(comp, `${key}:now`, part, part.matrix, this.detail);
    const known = this.ready(comp, name, page);
    if (known) return known;
    // Letters are sharpest at the scale at which they are painted, so it is that of their final place.
    const rest = page.settled().find((other) => other.name === name)?.matrix ?? part.matrix;
    const ownKey = this.painted.get(name)?.key ?? `${key}:${this.paintings++}`;
    const painted = paintAndUpload(comp, ownKey, part, rest, this.detail);
    this.painted.set(name, { ...painted, words: page.words });
    this.keys.add(ownKey);
    return painted;
  }
}

function arrivingPage(comp: Compositor, whole: Target, { opacity, scale }: ShownPage): Target {
  const coming = newTransparentTarget(comp, whole.w, whole.h);
  compositePicture(comp, coming, { picture: whole, matrix: [scale, 0, 0, scale, 0, 0], opacity });
  comp.targets.giveBack(whole);
  return coming;
}

let sharedSurface: Surface | undefined;

/** Paints a part at the place of `matrix`, and uploads it. */
function paintAndUpload(
  comp: Compositor,
  key: string,
  { area, paint }: CaptionPart,
  matrix: Affine,
  detail: number,
): PartTexture {
  const { x, y, w: width, h: height } = area();
  const toPixels = multiply([detail, 0, 0, detail, 0, 0], matrix);
  const corners = [x, x + width].flatMap((x) => [y, y + height].map((y) => transformPoint(toPixels, x, y)));
  const left = Math.floor(Math.min(...corners.map(([x]) => x)));
  const top = Math.floor(Math.min(...corners.map(([, y]) => y)));
  const w = Math.max(1, Math.ceil(Math.max(...corners.map(([x]) => x))) - left);
  const h = Math.max(1, Math.ceil(Math.max(...corners.map(([, y]) => y))) - top);

  sharedSurface ??= newSurface();
  const { canvas } = sharedSurface;
  canvas.width = w;
  canvas.height = h;
  setLineAlignment(sharedSurface);
  sharedSurface.setTransform(...multiply([1, 0, 0, 1, -left, -top], toPixels));
  paint(sharedSurface);
  comp.upload(key, canvas, w, h);
  return { key, place: multiply(inverse(toPixels), [w / 2, 0, 0, -h / 2, left + w / 2, top + h / 2]) };
}

function fadeOfPicture({ fade }: CaptionPart, place: Affine): CompositedPicture['fade'] {
  if (!fade) return null;
  const [fromX, fromY] = fade.from;
  const [dx, dy] = [fade.to[0] - fromX, fade.to[1] - fromY];
  const wayOf = (right: number, up: number) => {
    const [x, y] = transformPoint(place, right, up);
    return ((x - fromX) * dx + (y - fromY) * dy) / (dx * dx + dy * dy);
  };
  return {
    bottomLeft: wayOf(-1, -1),
    bottomRight: wayOf(1, -1),
    topLeft: wayOf(-1, 1),
    band: fade.band,
  };
}
