/** Glass panels: a see-through piece that bends and blurs what lies behind it. */

export const GLASS_SHAPES = [
  'rect',
  'pill',
  'circle',
  'star',
  'heart',
  'hex',
  'diamond',
  'drop',
  'shield',
  'bubble',
  'ring',
] as const;
export type GlassShape = (typeof GLASS_SHAPES)[number];

export const LOGO_PLACES = ['right', 'left', 'above', 'center'] as const;
export type LogoPlace = (typeof LOGO_PLACES)[number];

export type GlassLogo = {
  asset: string | null;
  icon: string | null;
  color: string;
  size: number;
  place: LogoPlace;
  dx: number;
  dy: number;
  engrave: boolean;
};

export type Glass = {
  shape: GlassShape;
  w: number;
  h: number;
  radius: number;
  blur: number;
  refract: number;
  tint: string;
  tintAmount: number;
  light: number;
  edge: number;
  shadow: number;
  grain: number;
  showText: boolean;
  fit: boolean;
  pad: number;
  depth?: number;
  /** Degrees. */
  tiltX?: number;
  tiltY?: number;
  logo?: GlassLogo | null;
};
