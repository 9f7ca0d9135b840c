import type { Texts } from './types.ts';

export const services = {} as const satisfies Texts;
