/**
 * The table of motions that are made for one icon each, such as a bell that swings. Parts are numbered in the drawing
 * order of the icon set, so its version is fixed.
 */

import type { IconPivot, PartMotion, Primitive } from './motions.ts';

/** A line that is added to the icon. */
type ExtraPath = { d: string; move: PartMotion };

export type IconRecipe = {
  /** The parts in the accent colour. */
  accent: readonly number[];
  /** The motion of the whole icon, by default about its centre. */
  whole?: PartMotion;
  /** The motion of each part, by default about its own centre. */
  parts?: Readonly<Record<number, PartMotion>>;
  /** More lines, which are drawn over the icon and move with it. */
  extras?: readonly ExtraPath[];
};

/** Returns extra lines with the same motion, one after another. */
function extrasOf(list: readonly string[], prim: Primitive, pivot: IconPivot = 'center'): ExtraPath[] {
  return list.map((d, i) => ({ d, move: { prim, pivot, i } }));
}

const RAYS_TOP = ['M12 -2.6v1.6', 'M4.5 .5l1.1 1.1', 'M19.5 .5l-1.1 1.1', 'M1.4 8H3', 'M22.6 8H21'];
const FLASH = ['M2.5 2.5l1.5 1.5', 'M21.5 2.5L20 4', 'M12 0.8v1.4'];
/** Round line ends make dots of them. */
const TYPING = ['M8 11.5h.01', 'M12 11.5h.01', 'M16 11.5h.01'];
const SOUND_BARS = ['M2.5 9v4', 'M21.5 9v4'];
const SOUND_ARCS = ['M24.5 7.5a3 3 0 0 1 0 5', 'M26.5 5a6 6 0 0 1 0 10'];
const DROPS = ['M8 22v1.5', 'M12 22v1.5', 'M16 22v1.5'];

/** Returns small twinkling crosses at these places. The first one is the largest. */
function sparks(...places: [x: number, y: number][]): ExtraPath[] {
  const crosses = places.map(([x, y], i) => {
    const arm = 1.8 - 0.3 * i;
    return `M${x} ${y - arm}v${2 * arm}M${x - arm} ${y}h${2 * arm}`;
  });
  return extrasOf(crosses, 'twinkle');
}

/** Returns half circles that spread above a point. */
function ripples(x: number, y: number, r: number): ExtraPath[] {
  return extrasOf(Array(3).fill(`M${x - r} ${y}a${r} ${r} 0 0 1 ${2 * r} 0`), 'ripple', [x, y]);
}

const RECIPES: Record<string, IconRecipe> = {
  bell: {
    accent: [0],
    whole: { prim: 'swing', pivot: 'iconTop' },
    parts: { 0: { prim: 'swing', pivot: 'iconTop' } },
  },
  'bell-ring': {
    accent: [1, 3],
    whole: { prim: 'swing', pivot: 'iconTop' },
    parts: { 1: { prim: 'blink' }, 3: { prim: 'blink' } },
  },
  heart: { accent: [0], whole: { prim: 'beat' } },
  lightbulb: {
    accent: [],
    whole: { prim: 'swingSoft', pivot: 'iconTop' },
    extras: extrasOf(RAYS_TOP, 'blink'),
  },
  'phone-call': {
    accent: [0, 1],
    parts: { 1: { prim: 'wave' }, 0: { prim: 'wave', i: 1 }, 2: { prim: 'shake' } },
  },
  rocket: { accent: [1], whole: { prim: 'launch' }, parts: { 1: { prim: 'flicker', pivot: [4, 20] } } },
  check: { accent: [0], parts: { 0: { prim: 'drawLoop', fromEnd: true } } },
  'circle-check': {
    accent: [1],
    parts: { 0: { prim: 'drawLoop' }, 1: { prim: 'drawLoop', i: 2, fromEnd: true } },
  },
  'badge-check': { accent: [1], whole: { prim: 'beat' }, parts: { 1: { prim: 'drawLoop', i: 1, fromEnd: true } } },
  wifi: {
    accent: [1],
    parts: { 3: { prim: 'blink' }, 2: { prim: 'blink', i: 1 }, 1: { prim: 'blink', i: 2 } },
  },
  star: { accent: [0], whole: { prim: 'beat' }, extras: sparks([20.5, 3.5], [3, 4.5], [22, 16.5]) },
  sparkles: {
    accent: [1, 2, 3],
    whole: { prim: 'swingSoft' },
    parts: { 1: { prim: 'twinkle' }, 2: { prim: 'twinkle' }, 3: { prim: 'twinkle', i: 1 } },
  },
  flame: { accent: [0], whole: { prim: 'flicker', pivot: 'iconBottom' } },
  'thumbs-up': { accent: [1], whole: { prim: 'like', pivot: 'iconBottom' } },
  send: { accent: [1], whole: { prim: 'fly' } },
  mail: { accent: [0], whole: { prim: 'bounce' }, parts: { 0: { prim: 'drawLoop' } } },
  'message-circle': { accent: [], whole: { prim: 'float' }, extras: extrasOf(TYPING, 'blink') },
  gift: {
    accent: [2, 3],
    whole: { prim: 'shake', pivot: 'iconBottom' },
    parts: { 2: { prim: 'rise' }, 3: { prim: 'rise' } },
  },
  trophy: { accent: [4], whole: { prim: 'beat' }, extras: sparks([24.5, 1], [0, 1], [22.5, 15.5]) },
  camera: { accent: [1], whole: { prim: 'tap' }, extras: extrasOf(FLASH, 'blink') },
  'alarm-clock': {
    accent: [2, 3],
    whole: { prim: 'shake', pivot: 'center' },
    parts: { 1: { prim: 'spinSlow', pivot: [12, 13] } },
  },
  hourglass: { accent: [2, 3], whole: { prim: 'hourglass' } },
  download: { accent: [0, 2], parts: { 0: { prim: 'bounceDown' }, 2: { prim: 'bounceDown' } } },
  upload: { accent: [0, 1], parts: { 0: { prim: 'bounceUp' }, 1: { prim: 'bounceUp' } } },
  'refresh-cw': { accent: [1, 3], whole: { prim: 'spin' } },
  settings: { accent: [1], parts: { 0: { prim: 'spinSlow', pivot: 'icon' }, 1: { prim: 'beat' } } },
  search: { accent: [0], whole: { prim: 'wiggle', pivot: [10, 10] } },
  'shopping-cart': { accent: [2, 3], whole: { prim: 'roll' } },
  coins: { accent: [3], parts: { 0: { prim: 'bounce' }, 3: { prim: 'bounce' } } },
  wallet: { accent: [0], parts: { 0: { prim: 'rise' } } },
  'trending-up': { accent: [0], parts: { 1: { prim: 'drawLoop', fromEnd: true }, 0: { prim: 'drawLoop', i: 3 } } },
  'chart-column': {
    accent: [2],
    parts: {
      3: { prim: 'grow', pivot: 'bottom' },
      2: { prim: 'grow', pivot: 'bottom', i: 1 },
      1: { prim: 'grow', pivot: 'bottom', i: 2 },
    },
  },
  'battery-charging': { accent: [0], parts: { 0: { prim: 'blink' } } },
  sun: {
    accent: [1, 2, 3, 4, 5, 6, 7, 8],
    whole: { prim: 'spinSlow' },
    parts: Object.fromEntries([1, 2, 3, 4, 5, 6, 7, 8].map((ray) => [ray, { prim: 'blink', i: (ray + 1) % 2 }])),
  },
  moon: { accent: [], whole: { prim: 'float' }, extras: sparks([19, 5], [2, 3], [23.5, 18]) },
  zap: { accent: [0], whole: { prim: 'blink' } },
  'map-pin': { accent: [1], whole: { prim: 'bounce' } },
  pointer: { accent: [], whole: { prim: 'tap' }, extras: ripples(8, 4, 5) },
  hand: { accent: [], whole: { prim: 'swingSoft', pivot: 'iconBottom' } },
  eye: { accent: [1], whole: { prim: 'blinkEye' } },
  lock: { accent: [1], parts: { 1: { prim: 'unlock' } } },
  'volume-2': { accent: [1, 2], parts: { 1: { prim: 'wave' }, 2: { prim: 'wave', i: 1 } } },
  mic: { accent: [2], whole: { prim: 'float' }, extras: extrasOf(SOUND_BARS, 'blink') },
  'user-plus': { accent: [2, 3], parts: { 2: { prim: 'pop' }, 3: { prim: 'pop' } } },
  'party-popper': {
    accent: [0, 1, 4],
    whole: { prim: 'shake', pivot: 'iconBottom' },
    parts: {
      2: { prim: 'pop' },
      3: { prim: 'pop', i: 1 },
      5: { prim: 'pop', i: 2 },
      8: { prim: 'pop', i: 3 },
      0: { prim: 'drawLoop' },
      1: { prim: 'drawLoop', i: 1 },
      4: { prim: 'drawLoop', i: 2 },
    },
  },
  megaphone: { accent: [], whole: { prim: 'shake', pivot: 'center' }, extras: extrasOf(SOUND_ARCS, 'wave') },
  calendar: { accent: [0, 1], whole: { prim: 'bounce' } },
  plane: { accent: [0], whole: { prim: 'fly' } },
  cloud: { accent: [], whole: { prim: 'float' }, extras: extrasOf(DROPS, 'rain') },
  cake: {
    accent: [6, 7, 8],
    parts: {
      6: { prim: 'flicker', pivot: 'bottom' },
      7: { prim: 'flicker', pivot: 'bottom' },
      8: { prim: 'flicker', pivot: 'bottom' },
    },
  },
  'dollar-sign': { accent: [0], whole: { prim: 'flip' } },
  coffee: {
    accent: [0, 1, 3],
    parts: { 3: { prim: 'steam' }, 0: { prim: 'steam', i: 1 }, 1: { prim: 'steam', i: 2 } },
  },
};

export const ICON_RECIPES: ReadonlyMap<string, IconRecipe> = new Map(Object.entries(RECIPES));

export function hasRecipe(name: string): boolean {
  return ICON_RECIPES.has(name);
}
