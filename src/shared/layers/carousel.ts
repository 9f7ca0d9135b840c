/** Carousels: pictures as cards that turn in space. */

export const CAROUSEL_LAYOUTS = [
  'cylinder',
  'wheel',
  'ring',
  'spiral',
  'coverflow',
  'sphere',
  'fan',
  'arc',
  'wave',
  'scurve',
  'tunnel',
  'stack',
  'grid',
  'arch',
] as const;
export type CarouselLayout = (typeof CAROUSEL_LAYOUTS)[number];

export const CARD_ASPECTS = ['portrait', 'square', 'landscape', 'source'] as const;
export type CardAspect = (typeof CARD_ASPECTS)[number];

export const MAX_ITEMS = 12;

export type Carousel = {
  /** Media ids, at most `MAX_ITEMS`. */
  items: string[];
  layout: CarouselLayout;
  motion: 'spin' | 'step';
  /** Cards per second. */
  speed: number;
  reverse: boolean;
  hold: number;
  /** Degrees. */
  tiltX: number;
  tiltY: number;
  perspective: number;
  size: number;
  aspect: CardAspect;
  corner: number;
  gap: number;
  border: number;
  borderColor: string;
  dim: number;
  backs: boolean;
  turn?: number;
  reflect?: number;
  glow?: number;
  glowColor?: string;
  around?: boolean;
};
