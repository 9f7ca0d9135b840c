import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { afterAll, expect, test } from 'vitest';

const PROGRAM = fileURLToPath(new URL('../../resources/bin/zaverel-denoise', import.meta.url));
const RATE = 48000;

const folder = mkdtempSync(join(tmpdir(), 'qirvane-denoiser-'));
afterAll(() => rmSync(folder, { recursive: true }));

const ffmpeg = (...args: string[]) => execFileSync('ffmpeg', ['-v', 'error', '-y', ...args], { maxBuffer: 2 ** 28 });

function read(path: string): Int16Array {
  return new Int16Array(new Uint8Array(ffmpeg('-i', path, '-f', 's16le', '-')).buffer);
}

/** How alike two sounds are between the seconds 3 and 5, when the second one is heard so many samples earlier. */
function likeness(one: Int16Array, other: Int16Array, lead: number): number {
  let sum = 0;
  for (let i = 3 * RATE; i < 5 * RATE; i++) sum += one[i]! * other[i + lead]!;
  return sum;
}

const loudness = (samples: Int16Array) => Math.sqrt(likeness(samples, samples, 0));

// Syllables of a low voice.
const SYLLABLES = Array.from({ length: 20 }, (_, i) => `sin(${i + 1}*2*PI*(130*t+3*sin(4*t)))/${i + 1}`).join('+');
const VOICE = `(${SYLLABLES})*between(t,3,5)*pow(sin(4*PI*t),2)`;
const HISS = '0.03*(random(0)*2-1)';
const KNOCKS = '(random(1)*2-1)*exp(-40*mod(t,0.4))';

/** A sound before and after its noise was taken out. */
function cleaned(name: string, sound: string): [heard: Int16Array, cleaned: Int16Array] {
  const path = join(folder, `${name}.wav`);
  ffmpeg('-f', 'lavfi', '-i', `aevalsrc='${sound}':s=${RATE}:d=6.001`, path);
  execFileSync(process.execPath, [PROGRAM, '-D', '-o', join(folder, 'out'), path]);
  return [read(path), read(join(folder, 'out', basename(path)))];
}

test('noise goes, and a voice in it stays where it was', () => {
  for (const sound of [HISS, KNOCKS]) {
    const [noise, left] = cleaned('noise', sound);
    expect(loudness(left)).toBeLessThan(loudness(noise) / 10);
  }
  const [heard, voice] = cleaned('voice', `0.2*${VOICE}+${HISS}`);
  expect(loudness(voice)).toBeGreaterThan(loudness(heard) / 4);
  expect(voice.length).toBe(heard.length);
  const leads = Array.from({ length: 161 }, (_, i) => (i - 80) * 24);
  const alike = leads.map((lead) => likeness(heard, voice, lead));
  expect(Math.abs(leads[alike.indexOf(Math.max(...alike))]!)).toBeLessThanOrEqual(24);
});

test('an overdriven voice keeps its words', () => {
  const [heard, voice] = cleaned('loud', `2*${VOICE}+0.1*${HISS}`);
  expect(loudness(voice)).toBeGreaterThan(loudness(heard) / 1.5);
});
