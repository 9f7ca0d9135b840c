/** The voices of the sound effects. Each makes the same sound every time it is given the same numbers. */

import { noise } from '../random.ts';
import { svf } from './filters.ts';
import {
  bell,
  buf,
  burst,
  drive,
  highpass,
  lowpass,
  mixIn,
  mono,
  type Overtone,
  panSweep,
  room,
  synthesize,
  tone,
} from './synth.ts';
import { RATE, type Stereo } from './wav.ts';

const TURN = 2 * Math.PI;

function lowpassTwice(samples: Float32Array, frequency: number): Float32Array {
  return lowpass(lowpass(samples, frequency), frequency);
}

/** Air moving past, loudest at `apex`, a share of its length. */
export function airWhoosh(seconds: number, seed: number, top: number, apex: number, panFrom = 0, panTo = 0): Stereo {
  const draw = noise(seed);
  const [body, middle, air] = [svf(), svf(), svf()];
  const samples = synthesize(seconds, (x) => {
    const swell = x < apex ? (x / apex) ** 2.2 : (1 - (x - apex) / (1 - apex)) ** 1.7;
    const centre = 120 + (top - 120) * swell;
    const low = 1.3 * body(draw(), 0.4 * centre, 0.8).band;
    const full = low + 0.8 * middle(draw(), centre, 1.3).band;
    return (full + 0.08 * air(draw(), 2.5 * centre, 2).band) * swell;
  });
  lowpassTwice(samples, 3800);
  return panFrom === panTo ? room(samples, 0.3, 0.12, 0.3) : panSweep(samples, panFrom, panTo);
}

/** A short swoosh from one frequency to another. */
export function swipe(seconds: number, seed: number, from: number, to: number, panFrom = 0, panTo = 0): Stereo {
  const draw = noise(seed);
  const filter = svf();
  const samples = synthesize(seconds, (x) => {
    const { band, low } = filter(draw(), from * (to / from) ** x, 1.4);
    return (band + 0.35 * low) * Math.sin(Math.PI * x ** 0.7) ** 1.5;
  });
  return panSweep(lowpassTwice(samples, 4500), panFrom, panTo);
}

/** A felt-tip marker on paper, which sticks and slips. */
export function markerStroke(seconds: number, seed: number): Stereo {
  const draw = noise(seed);
  const [hiss, squeak] = [svf(), svf()];
  let grip = 0;
  const samples = synthesize(seconds, (x, i) => {
    grip += (0.5 * draw() + 0.5 - grip) * 0.004;
    const buzz = 0.55 + 0.45 * Math.sin(0.0062 * i + 3 * Math.sin(0.0011 * i)) * grip;
    const pressure = Math.min(1, 25 * x) * Math.min(1, 9 * (1 - x));
    const rough = 0.8 * hiss(draw(), 2600 + 700 * Math.sin(9 * x), 3.5).band;
    return (rough + 0.45 * squeak(draw(), 4300 + 500 * Math.sin(23 * x), 9).band) * buzz * pressure;
  });
  return mono(lowpass(highpass(samples, 700), 9000));
}

/** A pen that scribbles a few quick strokes. */
export function penScribble(seconds: number, seed: number, strokes: number): Stereo {
  const draw = noise(seed);
  const filter = svf();
  const samples = synthesize(seconds, (x) => {
    const stroke = Math.floor(x * strokes);
    const drawn = x * strokes - stroke;
    const pressure = Math.sin(Math.PI * drawn) ** 1.4 * (0.7 + 0.3 * Math.sin(2.1 * stroke));
    return filter(draw(), 1900 + 900 * drawn, 2.2).band * pressure;
  });
  return mono(lowpass(highpass(samples, 600), 7000));
}

/** A hit: a falling tone of `body` seconds, the crack of the blow and the air it moves. */
export function impact(seed: number, low: number, body: number, air: number, tail: number): Stereo {
  const samples = buf(Math.max(0.6, 6 * body));
  mixIn(samples, drive(tone(6 * body, 3.2 * low, low, 0.035, body), 1.6), 0);
  mixIn(samples, burst(0.4, seed, 2400, 0.7, 0.03, 'low'), 0, air);
  mixIn(samples, burst(0.12, seed + 3, 2200, 0.9, 0.012), 0, 0.5 + 0.4 * air);
  mixIn(samples, burst(0.08, seed + 4, 5000, 0.8, 0.004, 'high'), 0, 0.5 * air);
  return room(samples, 0.7, tail, 2.5 * tail);
}

export function boom(seed: number): Stereo {
  const samples = buf(2.2);
  mixIn(samples, drive(tone(2.2, 95, 32, 0.25, 0.55), 2.2), 0);
  mixIn(samples, burst(2, seed, 400, 0.6, 0.35, 'low', 0.004), 0, 0.8);
  mixIn(samples, burst(0.3, seed + 1, 2500, 0.7, 0.05), 0, 0.5);
  return room(samples, 0.8, 0.25, 0.8);
}

/** A deep tone that falls out of hearing. */
export function bassDrop(seconds: number): Stereo {
  let phase = 0;
  const samples = synthesize(seconds, (x, i) => {
    phase += (TURN * 140 * (30 / 140) ** (x ** 0.6)) / RATE;
    const driven = Math.tanh(2.2 * (Math.sin(phase) + 0.3 * Math.sin(2 * phase)));
    return driven * Math.min(1, i / RATE / 0.01) * (1 - x ** 3);
  });
  return mono(samples);
}

export function pop(from: number, to: number, glide: number, decay: number, seed: number, wet = 0.08): Stereo {
  const samples = buf(0.15);
  mixIn(samples, tone(0.15, from, to, glide, decay, 0.0008), 0);
  mixIn(samples, burst(0.02, seed, 2500, 1, 0.0025), 0, 0.25);
  return room(highpass(samples, 120), 0.05, wet, 0.06);
}

/** A click, and another after `second` seconds unless that is 0. */
export function click(seed: number, centre: number, decay: number, second = 0): Stereo {
  const samples = buf(Math.max(0.05, second + 0.04));
  const clickAt = (at: number, gain: number) => {
    mixIn(samples, burst(0.03, seed + at, centre, 5, decay), at, gain);
    mixIn(samples, burst(0.005, seed + at + 9, 7000, 0.7, 0.0008, 'high'), at, 0.3 * gain);
    mixIn(samples, tone(0.02, 0.25 * centre, 0.2 * centre, 0.004, 0.004), at, 0.35 * gain);
  };
  clickAt(0, 1);
  if (second) clickAt(second, 0.7);
  return room(lowpassTwice(samples, 7000), 0.02, 0.05, 0.03);
}

/** The motor that winds a film on. */
function filmWinder(seed: number): Float32Array {
  const draw = noise(seed);
  const filter = svf();
  return synthesize(0.45, (x, i) => {
    const saw = (((i / RATE) * 140) % 1) * 2 - 1;
    return filter(0.3 * draw() + 0.7 * saw, 900, 2).band * Math.sin(Math.PI * x) ** 0.5;
  });
}

/** A camera's shutter: two clacks, `gap` seconds apart. */
export function shutter(seed: number, gap: number, winder: boolean): Stereo {
  const samples = buf(gap + (winder ? 0.5 : 0.08));
  const clackAt = (at: number, gain: number, centre: number) => {
    mixIn(samples, burst(0.05, seed + 1000 * at, centre, 3, 0.006), at, gain);
    mixIn(samples, burst(0.03, seed + 1000 * at + 1, 5000, 0.7, 0.0015, 'high'), at, 0.2 * gain);
    mixIn(samples, tone(0.06, 260, 160, 0.01, 0.014), at, 0.6 * gain);
  };
  clackAt(0, 1, 2200);
  clackAt(gap, 0.85, 1700);
  if (winder) mixIn(samples, filmWinder(seed + 5), gap + 0.06, 0.55);
  return room(lowpassTwice(samples, 4000), 0.05, 0.08, 0.06);
}

export type Timbre = (frequency: number) => Float32Array;

function timbre(seconds: number, ...partials: Overtone[]): Timbre {
  return (frequency) => bell(seconds, frequency, partials);
}

export const glassBell = timbre(0.9, [1, 1, 0.22], [2.76, 0.35, 0.09], [5.4, 0.12, 0.05], [8.93, 0.04, 0.025]);
export const marimba = timbre(0.5, [1, 1, 0.16], [3.93, 0.25, 0.04], [9.2, 0.04, 0.012]);
export const softSine = timbre(0.6, [1, 1, 0.18], [2, 0.25, 0.07]);
export const coin = timbre(0.45, [1, 1, 0.12], [2, 0.2, 0.05], [3, 0.06, 0.02]);

export type TimedNote = [at: number, frequency: number];

export function notes(list: readonly TimedNote[], play: Timbre, seconds: number, wet = 0.15): Stereo {
  const samples = buf(seconds);
  for (const [at, frequency] of list) mixIn(samples, play(frequency), at, 1 / Math.sqrt(list.length));
  return room(lowpassTwice(highpass(samples, 250), 6000), 0.25, wet, 0.35);
}

/** One key of a keyboard: the click of its switch and the knock of its cap. */
export function key(seed: number, pitch: number, level = 1): Float32Array {
  const samples = buf(0.05);
  mixIn(samples, burst(0.02, seed, 3500 + 2000 * pitch, 1.2, 0.0025, 'high'), 0, 0.9 * level);
  mixIn(samples, burst(0.04, seed + 7, 1800 + 900 * pitch, 5, 0.006), 0.003, 0.6 * level);
  mixIn(samples, burst(0.02, seed + 9, 6500, 1, 0.0015, 'high'), 0.028, 0.25 * level);
  return highpass(highpass(samples, 1200), 1200);
}

/** Keys at uneven intervals, with a pause after every sixth. */
export function typing(seconds: number, seed: number, rate: number): Stereo {
  const samples = buf(seconds + 0.1);
  const draw = noise(seed);
  for (let at = 0.02, count = 0; at < seconds; count++) {
    const pitch = (draw() + 1) / 2;
    const level = 0.7 + 0.3 * Math.abs(draw());
    mixIn(samples, key(seed + 13 * count, pitch, level), at);
    at += (0.06 + 0.07 * Math.abs(draw())) / rate;
    if (count % 6 === 5) at += 0.12 * Math.abs(draw());
  }
  return mono(highpass(samples, 900));
}

export function riser(seconds: number, seed: number, top: number, withTone: boolean): Stereo {
  const draw = noise(seed);
  const filter = svf();
  let phase = 0;
  const samples = synthesize(seconds, (x) => {
    let value = 1.4 * filter(draw(), 300 + (top - 300) * x ** 2, 2.2).band;
    if (withTone) {
      phase += (TURN * 110 * 2 ** (2.5 * x)) / RATE;
      value += 0.35 * (Math.sin(phase) + 0.4 * Math.sin(2.01 * phase) + 0.25 * Math.sin(3.02 * phase));
    }
    const tremolo = 1 - 0.35 * (0.5 + 0.5 * Math.sin(TURN * (4 + 18 * x ** 2) * x * seconds));
    return value * x ** 2.4 * tremolo;
  });
  return room(lowpass(samples, 6500), 0.4, 0.18, 0.25);
}

/** What a block of digital noise can hold, at `t` seconds. */
const GLITCHES: ((t: number, frequency: number, draw: () => number) => number)[] = [
  (t, frequency) => 0.4 * Math.sign(Math.sin(TURN * frequency * t)),
  (_t, _frequency, draw) => Math.round(3 * draw()) / 3,
  (t, frequency) => Math.sin(TURN * frequency * t) * (Math.floor(600 * t) % 2),
  (t, frequency) => Math.round(4 * Math.sin(Math.PI * frequency * t)) / 4,
];

/** Digital noise in blocks of `grain` seconds, which jump from side to side. */
export function glitchBurst(seconds: number, seed: number, grain: number): Stereo {
  const left = buf(seconds);
  const right = buf(seconds);
  const draw = noise(seed);
  const block = Math.round(grain * RATE);
  for (let start = 0; start < left.length; start += block) {
    const glitch = GLITCHES[Math.floor(((draw() + 1) / 2) * GLITCHES.length)]!;
    const frequency = 200 + (3000 * (draw() + 1)) / 2;
    const isOn = draw() > -0.6;
    const side = ((start / block) % 3) - 1;
    for (let i = start; i < Math.min(start + block, left.length); i++) {
      const value = glitch(i / RATE, frequency, draw);
      if (!isOn) continue;
      left[i] = value * (side <= 0 ? 1 : 0.4);
      right[i] = value * (side >= 0 ? 1 : 0.4);
    }
  }
  return [left, right];
}
