/**
 * Plays the sounds of the panel before they are used: one at a time, at full volume, independent of the film's sound.
 */

import { create } from 'zustand';
import { SFX_RATE, sfxSamples } from '#shared/sound/effects.ts';
import type { Stereo } from '#shared/sound/wav.ts';
import { fileUrl, packSoundPath } from '#window/state/store.ts';

/** A sound of the library, or a file of the user's. */
export type SoundSource = { id: string } | { path: string };

/** The key of the sound that plays. */
export const useCurrent = create<string | null>(() => null);

let context: AudioContext | null = null;
let playing = new AbortController();

export function stopSound(): void {
  playing.abort();
  useCurrent.setState(null);
}

/** Plays a sound in place of the present one. If it is the present one, it only stops. */
export async function playSound(key: string, source: SoundSource): Promise<void> {
  const isStopped = useCurrent.getState() === key;
  stopSound();
  if (isStopped) return;
  playing = new AbortController();
  const { signal } = playing;
  useCurrent.setState(key);
  // A sound that can't be played ends at once.
  await play(source, signal).catch(() => {});
  if (!signal.aborted) stopSound();
}

async function play(source: SoundSource, signal: AbortSignal): Promise<void> {
  if ('path' in source) return playFile(source.path, signal);
  const samples = sfxSamples(source.id);
  if (samples) return playSamples(samples, signal);
  const path = await packSoundPath(source.id);
  if (path && !signal.aborted) return playFile(path, signal);
}

async function playFile(path: string, signal: AbortSignal): Promise<void> {
  const file = document.createElement('audio');
  file.src = await fileUrl(path);
  if (signal.aborted) return;
  signal.addEventListener('abort', () => file.pause());
  return new Promise((resolve, reject) => {
    file.addEventListener('ended', () => resolve());
    file.play().catch(reject);
  });
}

function playSamples([left, right]: Stereo, signal: AbortSignal): Promise<void> {
  context ??= new AudioContext();
  context.resume().catch(() => {});
  const buffer = new AudioBuffer({ numberOfChannels: 2, length: left.length, sampleRate: SFX_RATE });
  buffer.getChannelData(0).set(left);
  buffer.getChannelData(1).set(right);
  const sound = new AudioBufferSourceNode(context, { buffer });
  sound.connect(context.destination);
  sound.start();
  signal.addEventListener('abort', () => sound.stop());
  return new Promise((resolve) => {
    sound.addEventListener('ended', () => resolve());
  });
}
