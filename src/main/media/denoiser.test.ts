import { expect, test } from 'vitest';
import { lostVoiceFrames } from './denoiser.ts';

/** So many frames, how loud they are before and after in dB, and how sure the model is of a voice in them. */
type Piece = [frames: number, heard: number, left: number, voice: number];

const PAUSE: Piece = [40, -65, -95, 0];
const WORD: Piece = [40, -15, -15, 0.9];

/** How many frames of a talk are put back. */
function back(...pieces: Piece[]): number {
  const frames = [PAUSE, WORD, PAUSE, WORD, ...pieces, PAUSE].flatMap(([count, ...frame]) => Array(count).fill(frame));
  const energy = (level: number) => 480 * 32768 ** 2 * 10 ** (level / 10);
  const late = [0, 0];
  return lostVoiceFrames({
    heard: [...frames.map(([heard]) => energy(heard)), ...late],
    left: [...late, ...frames.map(([, left]) => energy(left))],
    voice: [...late, ...frames.map(([, , voice]) => voice)],
  }).filter(Boolean).length;
}

test('words that the model took come back whole, and no noise does', () => {
  const taken = back(PAUSE, [40, -12, -45, 0.15]);
  expect(taken).toBeGreaterThanOrEqual(40);
  expect(taken).toBeLessThan(55);

  const knock: Piece = [4, -26, -70, 0.1];
  const noises: Record<string, Piece[]> = {
    'a knock beside a word': [knock],
    'a knock soon after a word': [[5, -65, -95, 0.5], knock],
    'another voice, further away': [PAUSE, [40, -32, -60, 0.9]],
    'a machine': [PAUSE, [40, -20, -60, 0]],
  };
  const found = Object.entries(noises).filter(([, pieces]) => back(...pieces) > 0);
  expect(found.map(([name]) => name)).toEqual([]);
  expect(
    lostVoiceFrames({ heard: Array(99).fill(1e9), left: Array(99).fill(1e6), voice: Array(99).fill(0.6) }),
  ).not.toContain(true);
});
