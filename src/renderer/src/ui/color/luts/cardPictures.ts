/**
 * The pictures of the LUT cards: the frame at the playhead, seen through each LUT. They are made one by one while the
 * window is idle, and only for the cards that are there.
 */

import { type LutData, sampleLut } from '#shared/color/lut.ts';
import { getLut, lutFailed, onLutsChanged } from '#window/engine/loaded/luts.ts';
import { preview } from '#window/engine/preview.ts';
import { type EditorState, get, useStore } from '#window/state/store.ts';
import { paintShot } from '../board/shots.ts';

export const LUT_CARD_WIDTH = 96;
export const LUT_CARD_HEIGHT = 54;

/** How many LUTs are loaded at the same time. With more, cards that were scrolled past would hold up those in view. */
const AT_ONCE = 3;
/** The longest wait for an idle moment, in milliseconds. */
const LATEST = 100;

/** Which LUT each card shows. */
const cards = new Map<HTMLCanvasElement, string>();
/** The pictures by LUT; a LUT that can't be loaded has the plain frame. */
const pictures = new Map<string, ImageData>();
let frame: ImageData | null = null;
let idle = 0;

/** Shows the picture of a LUT on a card as soon as there is one; returns a function that ends that. */
export function showPicture(card: HTMLCanvasElement, id: string): () => void {
  cards.set(card, id);
  draw(card, pictures.get(id) ?? plainFrame());
  schedule();
  return () => {
    cards.delete(card);
  };
}

function draw(card: HTMLCanvasElement, picture: ImageData): void {
  card.getContext('2d')?.putImageData(picture, 0, 0);
}

function schedule(): void {
  idle ||= requestIdleCallback(makeNext, { timeout: LATEST });
}

function makeNext(): void {
  idle = 0;
  let awaited = 0;
  for (const id of new Set(cards.values())) {
    const picture = pictures.get(id);
    // A card that has its picture doesn't load its LUT again: with many cards, that would push another LUT out of the
    // cache.
    if (picture && (picture !== frame || lutFailed(id))) continue;
    const table = getLut(id);
    if (table || lutFailed(id)) {
      const next = table ? gradeImage(plainFrame(), table) : plainFrame();
      pictures.set(id, next);
      for (const [card, shown] of cards) if (shown === id) draw(card, next);
      schedule();
      return;
    }
    if (++awaited === AT_ONCE) return;
  }
}

function gradeImage({ data, width, height }: ImageData, table: LutData): ImageData {
  const seen = new ImageData(width, height);
  const colour: [number, number, number] = [0, 0, 0];
  for (let at = 0; at < data.length; at += 4) {
    sampleLut(table, data[at]! / 255, data[at + 1]! / 255, data[at + 2]! / 255, colour);
    seen.data[at] = colour[0] * 255;
    seen.data[at + 1] = colour[1] * 255;
    seen.data[at + 2] = colour[2] * 255;
    seen.data[at + 3] = 255;
  }
  return seen;
}

function plainFrame(): ImageData {
  frame ??= makeImage(drawTestChart);
  return frame;
}

function makeImage(paint: (canvas: HTMLCanvasElement) => void): ImageData {
  const canvas = document.createElement('canvas');
  canvas.width = LUT_CARD_WIDTH;
  canvas.height = LUT_CARD_HEIGHT;
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  paint(canvas);
  return context.getImageData(0, 0, LUT_CARD_WIDTH, LUT_CARD_HEIGHT);
}

/** Draws a test chart for when there is no frame: colours from skin to sky, from light to dark. */
function drawTestChart(canvas: HTMLCanvasElement): void {
  const context = canvas.getContext('2d')!;
  const fill = (x: number, y: number, ...colours: string[]) => {
    const gradient = context.createLinearGradient(0, 0, x, y);
    for (const [i, colour] of colours.entries()) gradient.addColorStop(i / (colours.length - 1), colour);
    context.fillStyle = gradient;
    context.fillRect(0, 0, LUT_CARD_WIDTH, LUT_CARD_HEIGHT);
  };
  fill(LUT_CARD_WIDTH, 0, '#a8543f', '#d9a07c', '#c9b458', '#5d9a63', '#4c93b8', '#5563a8');
  fill(0, LUT_CARD_HEIGHT, '#fffc', '#fff0', '#0000', '#000c');
}

/** The frame is taken once nothing has changed for so long, in milliseconds. */
const CALM = 320;
const LONG_SIDE = 224;

function isOtherFrame(now: EditorState, before: EditorState): boolean {
  if (now.playing) return false;
  const [a, b] = [now.project, before.project];
  return (
    now.playhead !== before.playhead ||
    before.playing ||
    (a !== b &&
      (a.assets !== b.assets ||
        a.width !== b.width ||
        a.height !== b.height ||
        (a.clips !== b.clips && Object.keys(a.clips).length !== Object.keys(b.clips).length)))
  );
}

/** Keeps the cards' pictures up to date with the frame at the playhead; returns a function that ends that. */
export function followFrame(): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const again = () => {
    clearTimeout(timer);
    timer = setTimeout(takeFrame, CALM);
  };
  again();
  const ends = [
    onLutsChanged(schedule),
    preview.onArrival(again),
    useStore.subscribe((now, before) => {
      if (isOtherFrame(now, before)) again();
    }),
  ];
  return () => {
    for (const end of ends) end();
    clearTimeout(timer);
    cancelIdleCallback(idle);
    idle = 0;
    pictures.clear();
  };
}

function takeFrame(): void {
  const { project, playing } = get();
  if (playing) return;
  const isFilmed = Object.values(project.clips).some(({ kind }) => kind === 'video' || kind === 'image');
  const scale = LONG_SIDE / Math.max(project.width, project.height);
  const [width, height] = [Math.round(project.width * scale), Math.round(project.height * scale)];
  const pixels = isFilmed ? preview.snapshot(width, height) : null;
  // The frame isn't complete yet. It is taken when its missing pictures arrive.
  if (isFilmed && !pixels && preview.isBehind) return;
  const next = makeImage(pixels ? (canvas) => paintShot(canvas, { pixels, width, height }) : drawTestChart);
  // A loaded LUT counts as an arrival too, but doesn't change the frame.
  if (frame && next.data.every((value, i) => value === frame!.data[i])) return;
  frame = next;
  pictures.clear();
  schedule();
}
