/** Glass panels drawn with CSS, for small pictures. */

import type { CSSProperties } from 'react';
import { hex } from '#shared/color/rgb.ts';
import type { Glass } from '#shared/layers/glass.ts';
import { clamp } from '#shared/numbers.ts';

export function glassLook(glass: Glass): CSSProperties {
  const { shape, fit, w, h, radius, tint, tintAmount, light, blur, refract, tiltX = 0, tiltY = 0 } = glass;
  const isRound = shape === 'circle' || shape === 'ring';
  // A glass that fits its words gets the fixed sizes of a pill, and its w, h and radius are
  // ignored. Round shapes are tested before this one below, so they stay round.
  const isPill = shape === 'pill' || fit;
  const packed = hex(tint);
  // Takes the three bytes apart, red highest: 0xfb7185 becomes 251, 113, 133.
  const color = [packed >> 16, (packed >> 8) & 255, packed & 255].join(', ');
  return {
    width: isRound ? undefined : isPill ? (glass.logo ? '62%' : '54%') : percent(w * 100, 28, 92),
    height: isRound ? '72%' : isPill ? '32%' : percent(h * 180, 20, 78),
    aspectRatio: isRound ? 1 : undefined,
    borderRadius: isRound ? '50%' : isPill ? 999 : pixels(radius * 16),
    clipPath: OUTLINES[shape],
    backgroundColor: `rgba(${color}, ${Math.min(0.85, tintAmount + 0.04).toFixed(3)})`,
    backdropFilter: `blur(${pixels(blur * 5)}) saturate(${(1 + refract * 0.35).toFixed(2)}) brightness(${(1 + light).toFixed(2)})`,
    boxShadow: shadowsOf(glass).join(', '),
    transform: tiltX || tiltY ? `perspective(160px) rotateX(${tiltX}deg) rotateY(${tiltY}deg)` : undefined,
  };
}

function shadowsOf({ shadow, edge, depth }: Glass): string[] {
  const white = (opacity: number) => `rgba(255, 255, 255, ${opacity.toFixed(2)})`;
  const shadows = [
    `0 ${pixels(2 + shadow * 8)} ${pixels(6 + shadow * 18)} rgba(0, 0, 0, ${(shadow * 0.6).toFixed(2)})`,
    `inset 0 0 0 1px ${white(0.08 + edge * 0.5)}`,
    `inset 0 1px 0 ${white(edge * 0.55)}`,
  ];
  // Having no blur, this shadow is a hard copy moved right and down, which reads as the thickness
  // of the panel. Flat glass keeps the three above.
  if (depth) shadows.push(`${pixels(depth * 3)} ${pixels(depth * 4)} 0 ${white(0.1 + depth * 0.15)}`);
  return shadows;
}

/**
 * Read when glassLook is called, after the module has loaded, so it can stand below it. Shapes
 * without an entry aren't clipped.
 */
const OUTLINES: { [S in Glass['shape']]?: string } = {
  diamond: 'polygon(50% 0%, 100% 50%, 50% 100%, 0% 50%)',
  heart: `polygon(${heartPoints().join(', ')})`,
};

function heartPoints(): string[] {
  return Array.from({ length: 48 }, (_, i) => {
    const a = (2 * Math.PI * i) / 48;
    const x = 16 * Math.sin(a) ** 3;
    // The curve's y points up while CSS percentages run down, hence the minus in the next line. At
    // i = 0, x is 0 and y is 13 - 5 - 2 - 1 = 5, which gives 50.0% 28.8%; at i = 24, y is -17 and
    // the tip lands on 100.0%.
    const y = 13 * Math.cos(a) - 5 * Math.cos(2 * a) - 2 * Math.cos(3 * a) - Math.cos(4 * a);
    return `${(50 + (x / 17) * 50).toFixed(1)}% ${(45 - (y / 17) * 55).toFixed(1)}%`;
  });
}

function percent(value: number, least: number, most: number): string {
  return `${Math.round(clamp(value, least, most))}%`;
}

function pixels(value: number): string {
  return `${value.toFixed(1)}px`;
}
