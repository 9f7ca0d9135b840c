/** What the tests of titles use in the page. */

import { type Clip, newClip } from '#shared/project.ts';
import { layOutText } from '#window/engine/text/layout.ts';
import { setTextFont, textFont } from '#window/engine/text/lines.ts';
import { renderText } from '#window/engine/text/renderText.ts';
import { titlePieces } from '#window/engine/title/pieces.ts';
import { TitleCanvas } from '#window/engine/title/TitleCanvas.ts';
import { type Given, pixelsOf, style } from './kit.ts';

export { beginFrame, readSmall, showProject } from '../gl/frameKit.ts';
export { pixelsOf, TitleCanvas };

const WIDE = 10_000;

/** Four seconds of flat white text. */
export function title({ text = {}, ...given }: { text?: Given } & Pick<Partial<Clip>, 'anim'>): Clip {
  return newClip({
    ...given,
    id: 'title',
    kind: 'text',
    name: '',
    trackId: '',
    start: 0,
    duration: 4,
    text: style(text),
  });
}

/** The opacities of a title in the frame that the plain text has, row by row, and those of the plain text. */
export function opacities(clip: Clip, t: number): { title: number[]; plain: number[] } {
  const canvas = new TitleCanvas();
  canvas.render(clip, t, WIDE);
  const plain = renderText(clip.text!, WIDE);
  const { width, height } = plain;
  const x = (canvas.width - width) / 2;
  const y = (canvas.height - height) / 2;
  const read = (picture: HTMLCanvasElement, left: number, top: number) => {
    const { data } = picture.getContext('2d')!.getImageData(left, top, width, height);
    return Array.from({ length: width * height }, (_, i) => data[4 * i + 3]!);
  };
  return { title: read(canvas.canvas, x, y), plain: read(plain.canvas, 0, 0) };
}

/** Where the words of a line begin and end: in a title, and in the page's own text. */
export function wordPlaces(content: string): Record<'title' | 'page', [from: number, to: number][]> {
  const text = style({ content });
  const context = document.createElement('canvas').getContext('2d')!;
  setTextFont(context, text);
  const layout = layOutText(text, WIDE);
  const left = layout.lines[0]!.x;
  const pieces = titlePieces(context, layout).map(({ x, w }): [number, number] => [x - left, x + w - left]);

  const line = document.createElement('span');
  line.style.cssText = `font: ${textFont(text)}; position: absolute; white-space: pre; direction: ${layout.lines[0]!.rtl ? 'rtl' : 'ltr'}`;
  line.textContent = content;
  document.body.append(line);
  const start = line.getBoundingClientRect().left;
  const places = [...content.matchAll(/\S+/g)].flatMap(({ 0: word, index }) => {
    const range = document.createRange();
    range.setStart(line.firstChild!, index);
    range.setEnd(line.firstChild!, index + word.length);
    // Parts of a word that stand side by side are one.
    const parts = [...range.getClientRects()].sort((a, b) => a.left - b.left);
    return parts.reduce<[number, number][]>((all, { left: from, right: to }) => {
      const last = all.at(-1);
      if (last && from - start - last[1] < 1) last[1] = to - start;
      else all.push([from - start, to - start]);
      return all;
    }, []);
  });
  line.remove();
  const inOrder = (all: [number, number][]) => all.sort((a, b) => a[0] - b[0]);
  return { title: inOrder(pieces), page: inOrder(places) };
}
