import type { Texts } from './types.ts';

export const layers = {} as const satisfies Texts;
