/** The icons of the timeline's switches, each drawn as what it does to clips. */

import { createLucideIcon } from 'lucide-react';

/** The ends of two clips on one line. */
export const SnappingIcon = createLucideIcon('edges-meet', [
  ['path', { d: 'M12 2v20', key: 'a' }],
  ['path', { d: 'M12 4H4a1 1 0 0 0-1 1v4a1 1 0 0 0 1 1h8', key: 'b' }],
  ['path', { d: 'M12 14h8a1 1 0 0 1 1 1v4a1 1 0 0 1-1 1h-8', key: 'c' }],
]);

export const MagnetIcon = createLucideIcon('horseshoe', [
  ['path', { d: 'M4 4h5v9a3 3 0 0 0 6 0V4h5v9a8 8 0 0 1-16 0Z', key: 'a' }],
  ['path', { d: 'M4 9h5M15 9h5', key: 'b' }],
]);

/** Clips that move along. */
export const RippleIcon = createLucideIcon('clips-follow', [
  ['rect', { x: 2, y: 4, width: 8, height: 8, rx: 1, key: 'a' }],
  ['rect', { x: 14, y: 4, width: 8, height: 8, rx: 1, key: 'b' }],
  ['path', { d: 'M3 18h18M18 15l3 3-3 3', key: 'c' }],
]);
