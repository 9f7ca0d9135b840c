import type { Texts } from './types.ts';

export const words = {} as const satisfies Texts;
