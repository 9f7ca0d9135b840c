/** Ready styles of carousels: what each one changes of the default settings. */

import type { Carousel } from './carousel.ts';

export type CarouselPreset = {
  id: string;
  data: Partial<Carousel>;
  /** Degrees of the clip itself. */
  rotation?: number;
};

export const CAROUSEL_PRESETS: readonly CarouselPreset[] = [
  { id: 'cylinder', data: { layout: 'cylinder', tiltX: 8 } },
  { id: 'cylinderTop', data: { layout: 'cylinder', tiltX: 26, size: 0.36 } },
  { id: 'cylinderLean', data: { layout: 'cylinder', tiltX: 12, size: 0.38 }, rotation: 12 },
  { id: 'wheel', data: { layout: 'wheel', size: 0.24, aspect: 'square', tiltX: 0, dim: 0, speed: 0.35 } },
  {
    id: 'wheelSide',
    data: { layout: 'wheel', size: 0.26, aspect: 'square', tiltX: 6, tiltY: 42, perspective: 0.6, speed: 0.35 },
  },
  { id: 'ring', data: { layout: 'ring', aspect: 'landscape', size: 0.5, tiltX: 0 } },
  { id: 'ringSide', data: { layout: 'ring', aspect: 'landscape', size: 0.46, tiltX: 0, tiltY: 32, perspective: 0.6 } },
  { id: 'spiral', data: { layout: 'spiral', size: 0.3, tiltX: 6 } },
  { id: 'spiralLean', data: { layout: 'spiral', size: 0.28, tiltX: 10 }, rotation: -14 },
  {
    id: 'coverflow',
    data: { layout: 'coverflow', motion: 'step', speed: 0.6, size: 0.5, aspect: 'square', tiltX: 0, dim: 0.45 },
  },
  {
    id: 'coverflowSpin',
    data: { layout: 'coverflow', motion: 'spin', speed: 0.5, size: 0.5, aspect: 'square', tiltX: 0, dim: 0.45 },
  },
  { id: 'sphere', data: { layout: 'sphere', size: 0.26, aspect: 'square', tiltX: 10, dim: 0.6, speed: 0.4 } },
  {
    id: 'fan',
    data: { layout: 'fan', motion: 'step', speed: 0.6, size: 0.4, aspect: 'portrait', tiltX: 0, dim: 0, border: 0.25 },
  },
  { id: 'arc', data: { layout: 'arc', size: 0.4, tiltX: 0, speed: 0.4 } },
  {
    id: 'arcLean',
    data: { layout: 'arc', size: 0.36, tiltX: 0, tiltY: 24, perspective: 0.7, speed: 0.4 },
    rotation: -8,
  },
  { id: 'wave', data: { layout: 'wave', size: 0.34, tiltX: 0, dim: 0.3, speed: 0.45 } },
  { id: 'scurve', data: { layout: 'scurve', size: 0.32, aspect: 'landscape', tiltX: 4, dim: 0.5, speed: 0.45 } },
  {
    id: 'tunnel',
    data: { layout: 'tunnel', size: 0.34, aspect: 'square', tiltX: 0, perspective: 0.8, dim: 0.75, speed: 0.6 },
  },
  {
    id: 'stack',
    data: { layout: 'stack', motion: 'step', speed: 0.7, hold: 0.45, size: 0.5, tiltX: 0, dim: 0.35, border: 0.2 },
  },
  {
    id: 'grid',
    data: {
      layout: 'grid',
      size: 0.3,
      aspect: 'landscape',
      tiltX: 10,
      tiltY: 26,
      perspective: 0.7,
      dim: 0.3,
      speed: 0.5,
      gap: 0.08,
    },
  },
  { id: 'arch', data: { layout: 'arch', size: 0.28, aspect: 'square', tiltX: 0, dim: 0.4, speed: 0.4 } },
];

export function carouselPreset(id: string): CarouselPreset | undefined {
  return CAROUSEL_PRESETS.find((preset) => preset.id === id);
}
