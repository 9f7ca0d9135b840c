/** Braces, for the In and Out marks. */

import { createLucideIcon } from 'lucide-react';

export const BraceOpen = createLucideIcon('brace-open', [
  ['path', { d: 'M14 4h-1a3 3 0 0 0-3 3v2.5A2.5 2.5 0 0 1 7.5 12 2.5 2.5 0 0 1 10 14.5V17a3 3 0 0 0 3 3h1', key: 'a' }],
]);

export const BraceClose = createLucideIcon('brace-close', [
  [
    'path',
    { d: 'M10 4h1a3 3 0 0 1 3 3v2.500A2.5 2.5 0 0 0 16.5 12a2.5 2.5 0 0 0-2.5 2.500V17a3 3 0 0 1-3 3h-1', key: 'a' },
  ],
]);

export const BracePair = createLucideIcon('brace-pair', [
  ['path', { d: 'M9 4H8a3 3 0 0 0-3 3v2.500A2.5 2.5 0 0 1 2.5 12 2.5 2.5 0 0 1 5 14.5V17a3 3 0 0 0 3 3h1', key: 'a' }],
  [
    'path',
    { d: 'M15 4h1a3 3 0 0 1 3 3v2.500a2.5 2.5 0 0 0 2.5 2.5 2.5 2.5 0 0 0-2.5 2.500V17a3 3 0 0 1-3 3h-1', key: 'b' },
  ],
]);
