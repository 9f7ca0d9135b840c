/** Ready styles of glass panels: what each one changes of the default settings. */

import { DEFAULT_LOGO, type Glass } from './glass.ts';

export type GlassPreset = {
  id: string;
  /** Copy it deeply before it goes into a project. */
  glass: Partial<Glass>;
  /** For shapes with proportions of their own: width and height, as a share of the frame's shorter side. */
  side?: number;
  /** Where a new panel's centre goes below the frame's, as a share of the frame's height. */
  y?: number;
  /** Font size as a share of the frame's height, or of its shorter side where `side` is. */
  textSize?: number;
};

export const GLASS_PRESETS: readonly GlassPreset[] = [
  {
    id: 'clear',
    glass: { blur: 0.12, refract: 0.9, tintAmount: 0.03, light: 0.04, edge: 0.85, shadow: 0.3, grain: 0 },
    textSize: 0.045,
  },
  {
    id: 'frosted',
    glass: { blur: 0.8, refract: 0.45, tintAmount: 0.14, light: 0.1, edge: 0.6, shadow: 0.4, grain: 0.3 },
    textSize: 0.045,
  },
  {
    id: 'dark',
    glass: {
      blur: 0.7,
      refract: 0.45,
      tint: '#0b0d12',
      tintAmount: 0.5,
      light: -0.15,
      edge: 0.45,
      shadow: 0.55,
      grain: 0.15,
    },
    textSize: 0.045,
  },
  {
    id: 'tinted',
    glass: {
      blur: 0.65,
      refract: 0.55,
      tint: '#3b82f6',
      tintAmount: 0.3,
      light: 0.05,
      edge: 0.6,
      shadow: 0.4,
      grain: 0.15,
    },
    textSize: 0.045,
  },
  {
    id: 'name',
    glass: { shape: 'pill', fit: true, pad: 1, blur: 0.65, refract: 0.6, tintAmount: 0.1, edge: 0.7, shadow: 0.4 },
    y: 0.3,
    textSize: 0.034,
  },
  {
    id: 'circle',
    side: 0.46,
    glass: {
      shape: 'circle',
      blur: 0.3,
      refract: 1,
      tintAmount: 0.04,
      light: 0.06,
      edge: 0.9,
      shadow: 0.35,
      grain: 0,
      showText: false,
    },
    textSize: 0.06,
  },
  {
    id: 'card',
    glass: {
      w: 0.82,
      h: 0.3,
      radius: 0.28,
      blur: 0.75,
      refract: 0.5,
      tintAmount: 0.12,
      edge: 0.6,
      shadow: 0.45,
      grain: 0.2,
    },
    textSize: 0.06,
  },
  {
    id: 'bar',
    glass: {
      w: 0.94,
      h: 0.06,
      radius: 1,
      blur: 0.7,
      refract: 0.4,
      tint: '#0b0d12',
      tintAmount: 0.3,
      light: -0.05,
      edge: 0.5,
      shadow: 0.3,
    },
    y: 0.4,
    textSize: 0.024,
  },
  {
    id: 'slab',
    glass: {
      w: 0.6,
      h: 0.2,
      radius: 0.35,
      blur: 0.5,
      refract: 0.8,
      tintAmount: 0.08,
      edge: 0.8,
      shadow: 0.5,
      grain: 0.05,
      depth: 0.7,
      tiltX: 12,
      tiltY: -20,
    },
    textSize: 0.05,
  },
  {
    id: 'gem',
    side: 0.46,
    glass: {
      shape: 'diamond',
      blur: 0.25,
      refract: 1,
      tint: '#7dd3fc',
      tintAmount: 0.18,
      light: 0.08,
      edge: 0.9,
      shadow: 0.45,
      grain: 0,
      depth: 0.8,
      tiltX: 10,
      tiltY: 18,
      showText: false,
    },
    textSize: 0.048,
  },
  {
    id: 'heart3d',
    side: 0.44,
    glass: {
      shape: 'heart',
      blur: 0.3,
      refract: 0.9,
      tint: '#fb7185',
      tintAmount: 0.3,
      light: 0.06,
      edge: 0.85,
      shadow: 0.45,
      grain: 0,
      depth: 0.6,
      tiltX: 8,
      tiltY: -14,
      showText: false,
    },
    textSize: 0.053,
  },
  {
    id: 'button',
    glass: {
      shape: 'pill',
      fit: true,
      pad: 1.2,
      blur: 0.6,
      refract: 0.7,
      tintAmount: 0.12,
      edge: 0.8,
      shadow: 0.45,
      depth: 0.45,
      logo: { ...DEFAULT_LOGO, icon: 'play', size: 0.045 },
    },
    y: 0.3,
    textSize: 0.036,
  },
  {
    id: 'badge',
    side: 0.34,
    glass: {
      shape: 'circle',
      blur: 0.4,
      refract: 0.9,
      tintAmount: 0.08,
      edge: 0.9,
      shadow: 0.45,
      grain: 0,
      depth: 0.5,
      showText: false,
      logo: { ...DEFAULT_LOGO, icon: 'star', size: 0.11, place: 'center' },
    },
    textSize: 0.048,
  },
  {
    id: 'nameLogo',
    glass: {
      shape: 'rect',
      radius: 0.5,
      fit: true,
      pad: 1.4,
      blur: 0.7,
      refract: 0.55,
      tint: '#0b0d12',
      tintAmount: 0.35,
      light: -0.05,
      edge: 0.6,
      shadow: 0.45,
      logo: { ...DEFAULT_LOGO, icon: 'user', size: 0.06 },
    },
    y: 0.32,
    textSize: 0.034,
  },
];

export function glassPreset(id: string): GlassPreset | undefined {
  return GLASS_PRESETS.find((preset) => preset.id === id);
}
