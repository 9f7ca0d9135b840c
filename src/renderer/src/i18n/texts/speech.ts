import type { Texts } from './types.ts';

export const speech = {} as const satisfies Texts;
