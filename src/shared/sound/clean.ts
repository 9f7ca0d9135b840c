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
