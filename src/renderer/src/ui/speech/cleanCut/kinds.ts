/** The names, the colours and the switches of the kinds of cuts. */

import type { CleanOptions, CutKind } from '#shared/speech/cleanCut.ts';
import type { TextKey } from '#window/i18n/index.ts';

export const CUT_KIND_LOOKS: Record<CutKind, { label: TextKey; tint: string }> = {
  pause: { label: 'kindPause', tint: 'var(--number)' },
  filler: { label: 'kindFiller', tint: 'var(--danger)' },
  repeat: { label: 'kindRepeat', tint: '#b196ff' },
  noise: { label: 'kindNoise', tint: 'var(--accent)' },
  manual: { label: 'kindManual', tint: 'var(--key)' },
};

type Switch = { field: { [F in keyof CleanOptions]: CleanOptions[F] extends boolean ? F : never }[keyof CleanOptions] };

export const SWITCHES: readonly (Switch & { kind: CutKind })[] = [
  { field: 'pauses', kind: 'pause' },
  { field: 'fillers', kind: 'filler' },
  { field: 'repeats', kind: 'repeat' },
  { field: 'noises', kind: 'noise' },
];
