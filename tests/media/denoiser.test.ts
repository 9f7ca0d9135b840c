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

const ffmpeg = (...args: string[]) => execFileSync('ffmpeg', ['-v', 'error', ...args], { maxBuffer: 2 ** 28 });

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

test('noise goes, and a voice in it stays where it was', () => {
  const path = join(folder, 'in.wav');
  const noise = join(folder, 'noise.wav');
  // Syllables of a low voice.
  const voice = Array.from({ length: 20 }, (_, i) => `sin(${i + 1}*2*PI*(130*t+3*sin(4*t)))/${i + 1}`).join('+');
  const hiss = '0.03*(random(0)*2-1)';
  const make = (sound: string, to: string) => ffmpeg('-f', 'lavfi', '-i', `aevalsrc='${sound}':s=${RATE}:d=6.001`, to);
  make(`0.2*(${voice})*between(t,3,5)*pow(sin(4*PI*t),2)+${hiss}`, path);
  make(hiss, noise);

  const clean = (file: string) => {
    execFileSync(process.execPath, [PROGRAM, '-D', '-o', join(folder, 'out'), file]);
    return read(join(folder, 'out', basename(file)));
  };
  expect(loudness(clean(noise))).toBeLessThan(loudness(read(noise)) / 10);
  const [heard, cleaned] = [read(path), clean(path)];
  expect(loudness(cleaned)).toBeGreaterThan(loudness(heard) / 4);
  expect(cleaned.length).toBe(heard.length);
  const leads = Array.from({ length: 161 }, (_, i) => (i - 80) * 24);
  const alike = leads.map((lead) => likeness(heard, cleaned, lead));
  expect(Math.abs(leads[alike.indexOf(Math.max(...alike))]!)).toBeLessThanOrEqual(24);
});
