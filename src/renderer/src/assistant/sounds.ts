/** The sounds that the assistant can place, in the form in which models read them. */

import { SFX } from '#shared/sound/effects.ts';
import { PACK_SOUNDS } from '#shared/sound/pack.ts';
import type { SoundSpec } from '#shared/sound/sfx.ts';

function describeSound({ id, kind, name }: SoundSpec, made: boolean) {
  return { id, kind, name: name.en, arabic: name.ar, made };
}

/** `made` marks the effects that the editor generates; the others are files of the shipped pack. */
export const SOUNDS = [
  ...SFX.map((sound) => describeSound(sound, true)),
  ...PACK_SOUNDS.map((sound) => describeSound(sound, false)),
];
