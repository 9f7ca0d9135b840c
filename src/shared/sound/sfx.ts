/** The records of sound effects: those of the library, and the user's own. */

export const SFX_KINDS = [
  'whoosh',
  'swipe',
  'hit',
  'boom',
  'pop',
  'click',
  'ding',
  'notify',
  'riser',
  'typing',
  'shutter',
  'glitch',
  'steps',
] as const;
export type SfxKind = (typeof SFX_KINDS)[number];

/** A sound of the library: one that the editor makes, or one of the shipped pack. */
export type SoundSpec = {
  /** Never changes: projects, films and the assistant name sounds by it. */
  id: string;
  kind: SfxKind;
  name: { ar: string; en: string };
  /** More English words by which it is found. */
  tags?: string;
};

export type MySound = { path: string; name: string; kind: SfxKind };
