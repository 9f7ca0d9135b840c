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

/** What a voice's clean-up begins with, and a piece of music's. */
export const CLEAN: Record<CleanSettings['mode'], CleanSettings> = {
  voice: { mode: 'voice', denoise: 2, hum: true, deess: false, level: true },
  music: { mode: 'music', denoise: 0, hum: false, deess: false, level: true },
};

/** Nothing is cleaned. */
export const PLAIN_CLEAN: CleanSettings = { mode: 'voice', denoise: 0, hum: false, deess: false, level: false };

/** Less than this of a tool can't be heard. */
const UNHEARD = 0.001;
/** Decibels. */
const UNHEARD_EQ = 0.5;

/** Whether the clean-up does anything; the tools that shape a sound don't count. */
export function basicActive({ mode, denoise, hum, deess, level }: CleanSettings): boolean {
  return hum || level || (mode === 'voice' && (denoise > 0 || deess));
}

/** Whether the settings change the sound at all. */
export function cleanActive(settings: CleanSettings): boolean {
  const { enhance = 0, eq, effect } = settings;
  const isShaped = eq?.some((gain) => Math.abs(gain) >= UNHEARD_EQ) || (effect?.amount ?? 0) > UNHEARD;
  return basicActive(settings) || enhance > UNHEARD || isShaped;
}
