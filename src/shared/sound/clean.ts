/** Voice and music clean-up: what is taken out of a clip's sound and what is added to it. */

export const VOICE_FX = [
  ...(['phone', 'radio', 'megaphone', 'hall', 'echo', 'deep'] as const),
  ...(['high', 'robot', 'underwater', 'wall', 'wide', 'space'] as const),
];
export type VoiceFx = (typeof VOICE_FX)[number];

export type VoiceEffect = { id: string; amount: number };
export type KnownEffect = VoiceEffect & { id: VoiceFx };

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
export const DEFAULT_CLEAN: Record<CleanSettings['mode'], CleanSettings> = {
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

/** Whether the noise model and what shapes a voice after it are on. */
export function isImproved({ enhance = 0 }: CleanSettings): boolean {
  return enhance > UNHEARD;
}

export function hasEqualiser(eq: CleanSettings['eq']): eq is number[] {
  return !!eq?.some((gain) => Math.abs(gain) >= UNHEARD_EQ);
}

export function hasEffect(effect: CleanSettings['effect']): effect is KnownEffect {
  return !!effect && effect.amount > UNHEARD && VOICE_FX.some((id) => id === effect.id);
}

/** Whether the settings change the sound at all. */
export function cleanActive(settings: CleanSettings): boolean {
  return basicActive(settings) || isImproved(settings) || hasEqualiser(settings.eq) || hasEffect(settings.effect);
}
