import type { Texts } from './types.ts';

export const sound = {} as const satisfies Texts;
