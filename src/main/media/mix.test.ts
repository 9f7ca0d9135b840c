import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { describe, expect, test } from 'vitest';
import type { AudioEntry, ExportJob } from '#shared/media.ts';
import { ffmpeg, lavfiInput, makeMedia, mediaFolder } from './testMedia.ts';

const { mixSounds } = await import('./mix.ts');
const { graphOption } = await import('./ffmpeg.ts').then(({ ffmpegFeatures }) => ffmpegFeatures());

const RATE = 48000;

function sound(path: string, fields: Partial<AudioEntry>): AudioEntry {
  return { path, start: 0, duration: 1, offset: 0, speed: 1, volume: 1, fadeIn: 0, fadeOut: 0, ...fields };
}

/** The left channel of a mix. */
function mix(duration: number, audio: AudioEntry[], audioStart = 0): Float32Array {
  const job: ExportJob = {
    ...{ outPath: '', width: 2, height: 2, fps: 30, codec: 'h264', bitrate: 1, loudness: null, sources: [] },
    ...{ duration, audio, audioStart },
  };
  const { inputs, graph } = mixSounds(job, null);
  const graphFile = join(mediaFolder, 'graph.txt');
  writeFileSync(graphFile, graph);
  const output = ['-map', '[aout]', '-f', 'f32le', '-'];
  const bytes = ffmpeg(...lavfiInput('anullsrc=d=0.01'), ...inputs, graphOption, graphFile, ...output);
  return Float32Array.from({ length: bytes.length / 8 }, (_, i) => bytes.readFloatLE(i * 8));
}

function loudest(samples: Float32Array, from: number, to: number): number {
  return samples.slice(from * RATE, to * RATE).reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
}

function difference(a: Float32Array, b: Float32Array): number {
  expect(a.length).toBe(b.length);
  return a.reduce((most, sample, i) => Math.max(most, Math.abs(sample - b[i]!)), 0);
}

/** Cycles per second, from the times the wave crosses zero upwards. */
function pitch(samples: Float32Array): number {
  const crossings = samples.filter((sample, i) => i > 0 && sample >= 0 && samples[i - 1]! < 0);
  return crossings.length / (samples.length / RATE);
}

describe('the mix', () => {
  const sweep = 'aevalsrc=0.3*sin(2*PI*(200*t+40*t*t))|0.3*sin(2*PI*(200*t+40*t*t)):s=48000:d=8';
  const tone = makeMedia('tone.wav', ...lavfiInput('aevalsrc=0.5*sin(2*PI*440*t):s=48000:d=12'));

  test.each([
    ['wav', 1],
    ['m4a', 1],
    ['mp3', 1],
    ['wav', 1.25],
    ['m4a', 0.8],
  ])('cuts of a %s laid side by side at speed %d sound like the uncut file', (extension, speed) => {
    const path = makeMedia(`sweep.${extension}`, ...lavfiInput(sweep));
    const whole = sound(path, { offset: 1, duration: 5, speed });
    const cuts = Array.from({ length: 20 }, (_, i) =>
      sound(path, { start: 5 + i / 4, offset: 1 + (i * speed) / 4, duration: 1 / 4, speed }),
    );
    const samples = mix(10, [...cuts.reverse(), whole]);
    expect(loudest(samples, 0, 5)).toBeGreaterThan(0.25);
    expect(difference(samples.slice(5 * RATE), samples.slice(0, 5 * RATE))).toBeLessThan(0.002);
  });

  test.each(['m4a', 'mp3', 'opus'])('a %s is heard from its first sample on', (extension) => {
    const path = makeMedia(`first.${extension}`, ...lavfiInput('aevalsrc=0.5*sin(2*PI*440*t):s=48000:d=1'));
    expect(loudest(mix(1, [sound(path, {})]), 0.001, 0.01)).toBeGreaterThan(0.4);
  });

  test('a steady tone stays steady though Ogg tells the times of its packets wrong', () => {
    // Knocks have the encoder change the length of its packets.
    const knocked = 'aevalsrc=0.3*sin(2*PI*440*t)+0.5*lt(mod(t\\,0.7)\\,0.002):s=48000:d=8';
    const path = makeMedia('knocked.ogg', ...lavfiInput(knocked), '-c:a', 'libvorbis');
    const bytes = ffmpeg('-i', path, '-f', 'f32le', '-');
    const played = Float32Array.from({ length: 8 * RATE }, (_, i) => bytes.readFloatLE(i * 4));
    expect(difference(mix(8, [sound(path, { duration: 8 })]), played)).toBeLessThan(0.01);
  });

  test('sounds add up where they overlap and begin on their sample', () => {
    const [one, half] = [sound(tone, { start: 1 }), sound(tone, { start: 3, volume: 0.5 })];
    const samples = mix(5, [one, half, half, half]);
    expect(samples.findIndex((sample) => Math.abs(sample) > 0.01)).toBe(RATE + 1);
    expect(loudest(samples, 2, 3)).toBe(0);
    const more = samples.slice(RATE, 2 * RATE).map((sample) => sample * 1.5);
    expect(difference(samples.slice(3 * RATE, 4 * RATE), more)).toBeLessThan(0.001);
  });

  test('a sound that begins later than its picture keeps its place, one that ends early leaves silence', () => {
    const picture = lavfiInput('color=s=32x32:r=25:d=4');
    const path = makeMedia('late.mp4', ...picture, '-itsoffset', '1.5', ...lavfiInput('sine=d=2'), '-c:a', 'aac');
    const samples = mix(7, [sound(path, { duration: 5 }), sound(path, { start: 6, offset: 60 })]);
    expect(loudest(samples, 0, 1.45)).toBeLessThan(0.001);
    expect(loudest(samples, 1.55, 3.4)).toBeGreaterThan(0.05);
    expect(loudest(samples, 3.6, 7)).toBeLessThan(0.001);
  });

  test.each([
    ['too short to be slowed', { speed: 0.1, offset: 11.999 }],
    ['too short to be sped up', { speed: 10, offset: 11.999 }],
    ['after its file’s last sound', { offset: 12 }],
  ])('a part %s is silent, and the film goes on', (_, fields) => {
    const part = sound(tone, { start: 1, duration: 0.01, ...fields });
    const samples = mix(2, [sound(tone, {}), part, sound(tone, { start: 1.01, offset: 2, duration: 0.99 })]);
    expect(samples.length).toBe(2 * RATE);
    expect(loudest(samples, 1.02, 2)).toBeGreaterThan(0.4);
  });

  test('at every speed the pitch stays, and the sound lasts up to its cut', () => {
    const speeds = [0.1, 0.25, 2, 10];
    const samples = mix(
      8,
      speeds.map((speed, i) => sound(tone, { start: 2 * i, speed })),
    );
    for (const [i, speed] of speeds.entries()) {
      const from = 2 * i;
      expect(pitch(samples.slice((from + 0.1) * RATE, (from + 0.9) * RATE)), `${speed}x`).toBeCloseTo(440, -1);
      expect(loudest(samples, from + 0.99, from + 1), `${speed}x`).toBeGreaterThan(0.4);
      expect(loudest(samples, from + 1, from + 2)).toBe(0);
    }
  });

  test('the gain follows its line, holds its ends and may jump', () => {
    const path = makeMedia('one.wav', ...lavfiInput('aevalsrc=1:s=48000:d=4'), '-c:a', 'pcm_f32le');
    const volumeLine: [number, number][] = [
      [0.5, 0.2],
      [1.5, 0.6],
      [2, 0.6],
      [2, 0.1],
      [2.5, 0.3],
    ];
    const samples = mix(4, [sound(path, { duration: 4, volumeLine })]);
    const gains = [0.2, 1, 1.9, 2.1, 3.5].map((t) => samples[t * RATE]!);
    [0.2, 0.4, 0.6, 0.14, 0.3].forEach((gain, i) => {
      expect(gains[i]).toBeCloseTo(gain, 2);
    });
  });

  test('a part of the timeline sounds as it does in the whole', () => {
    const line: [number, number][] = Array.from({ length: 4000 }, (_, i) => [i / 800, Math.sin(i / 800) ** 2]);
    const sounds = [
      sound(tone, { duration: 6, fadeIn: 3, fadeOut: 2.5 }),
      sound(tone, { start: 0.5, duration: 5, offset: 1, volumeLine: line }),
      sound(tone, { start: 5, duration: 1 }),
    ];
    const whole = mix(6, sounds);
    expect(difference(mix(2, sounds, 2), whole.slice(2 * RATE, 4 * RATE))).toBeLessThan(0.005);
  });
});
