/*
 * An empty table of texts, checked against the `Texts` type.
 */
import type { Texts } from './types.ts';

export const colour = {} as const satisfies Texts;
