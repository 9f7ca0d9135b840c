/** A part of the dictionary: texts in Egyptian Arabic and English by key. */
export type Texts = Record<string, { ar: string; en: string }>;
