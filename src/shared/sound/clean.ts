/** Voice and music clean-up: what is taken out of a clip's sound and what is added to it. */

export type VoiceEffect = { id: string; amount: number };

export type CleanSettings = {
  mode: 'voice' | 'music';
  /** Noise reduction, 0 (off) to 3. */
  denoise: number;
  hum: boolean;
  deess: boolean;
  level: boolean;
  enhance?: number;
  /** Gains in dB of the five equaliser bands. */
  eq?: number[] | null;
  effect?: VoiceEffect | null;
};

/** Less than this of a tool can't be heard. */
const UNHEARD = 0.001;
/** Decibels. */
const UNHEARD_EQ = 0.5;

/** Whether the settings change the sound at all. */
export function cleanActive({ mode, denoise, hum, deess, level, enhance = 0, eq, effect }: CleanSettings): boolean {
  const isBasic = hum || level || (mode === 'voice' && (denoise > 0 || deess));
  const isShaped = eq?.some((gain) => Math.abs(gain) >= UNHEARD_EQ) || (effect?.amount ?? 0) > UNHEARD;
  return isBasic || enhance > UNHEARD || isShaped;
}
