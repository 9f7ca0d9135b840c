/** Kinds of sound effects, and the user's own sounds among them. */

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

export type MySound = { path: string; name: string; kind: SfxKind };
