/** Listens to a tone in the viewer and in files. */

import type { Page } from 'playwright-core';

export type Tone = {
  /** In Hz. */
  pitch: number;
  /** When it begins, in seconds of the timeline. */
  at: number;
};

/** Counts whole waves only, so that neither silence nor its noise matters. */
export function pitchOf(wave: ArrayLike<number>, sampleRate: number): number {
  const loud = Math.max(...Array.from(wave)) / 4;
  const rises = Array.from(wave).flatMap((sample, i) => (sample >= loud && wave[i - 1]! < loud ? [i] : []));
  return ((rises.length - 1) * sampleRate) / (rises.at(-1)! - rises[0]!);
}

/**
 * Plays from a moment to another one, and returns how far off a tone is, beside what nobody notices. On a busy computer
 * sound stutters, so a test listens until it is below 1.
 */
export async function toneApart(page: Page, { pitch, at }: Tone, from: number, to: number): Promise<number> {
  const heard = await page.evaluate(
    async ([from, to]) => {
      const { get, set, seek, viewerSound } = __zaverel;
      const heard = { silentUntil: from, begins: to, wave: [] as number[], sampleRate: 0 };
      const read = AnalyserNode.prototype.getFloatTimeDomainData;
      AnalyserNode.prototype.getFloatTimeDomainData = function (samples) {
        read.call(this, samples);
        const wave = [...samples];
        // The tone has to fill it.
        const isWhole = [wave.slice(0, 200), wave.slice(-200)].every((part) => Math.max(...part) > 0.2);
        if (isWhole) Object.assign(heard, { wave, sampleRate: this.context.sampleRate });
      };
      seek(from);
      await new Promise((resolve) => setTimeout(resolve, 200));
      set({ playing: true });
      while (get().playhead < to && get().playing) {
        await new Promise(requestAnimationFrame);
        const { playhead } = get();
        if (viewerSound.levels()[0] > 0.05) heard.begins = Math.min(heard.begins, playhead);
        else if (heard.begins === to) heard.silentUntil = playhead;
      }
      set({ playing: false });
      AnalyserNode.prototype.getFloatTimeDomainData = read;
      return heard;
    },
    [from, to] as const,
  );
  // It began between two frames of the window, which may be far from each other.
  const late = Math.max(heard.silentUntil - at, at - heard.begins);
  return Math.max(late / 0.2, Math.abs(pitchOf(heard.wave, heard.sampleRate) - pitch) / 20);
}
