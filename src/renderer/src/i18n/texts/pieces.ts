import type { Texts } from './types.ts';

export const pieces = {} as const satisfies Texts;
