/**
 * The recipes for the sounds of the shipped pack: one for each family of sounds, and a seed for each of its members.
 */

import { noise } from '../src/shared/random.ts';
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
  room,
  synthesize,
  tone,
} from '../src/shared/sound/synth.ts';
import {
  click,
  glassBell,
  glitchBurst,
  impact,
  marimba,
  markerStroke,
  notes,
  pop,
  softSine,
  swipe,
  type Timbre,
  type TimedNote,
} from '../src/shared/sound/voices.ts';
import { RATE, type Stereo } from '../src/shared/sound/wav.ts';

/** The ways in which a member differs from the others. */
type Member = {
  seed: number;
  /** Its place in the family, from 0. */
  place: number;
  /** A value near the given one; `share` 0.1 is up to a tenth more or less. */
  near: (value: number, share?: number) => number;
};

type Recipe = (member: Member) => Stereo;

/** A bell that has faded away when it ends. */
function ring(seconds: number, frequency: number, overtones: Overtone[], seed?: number): Float32Array {
  const samples = bell(seconds, frequency, overtones, seed);
  return samples.map((sample, i) => sample * (1 - (i / samples.length) ** 2));
}

type Material = { overtones: Overtone[]; crack: number; snap: number; knock: number };

const GLASS: Material = {
  overtones: [
    [1, 1, 0.1],
    [2.32, 0.8, 0.075],
    [4.25, 0.5, 0.045],
    [6.63, 0.25, 0.025],
  ],
  crack: 6000,
  snap: 0.5,
  knock: 0.15,
};
const METAL: Material = {
  overtones: [
    [1, 1, 0.2],
    [1.58, 0.8, 0.17],
    [2.24, 0.7, 0.14],
    [2.92, 0.5, 0.1],
    [4.1, 0.4, 0.07],
    [5.3, 0.25, 0.05],
  ],
  crack: 3800,
  snap: 0.8,
  knock: 0.6,
};
const DISH: Material = {
  overtones: [
    [1, 1, 0.06],
    [1.73, 0.7, 0.05],
    [2.9, 0.6, 0.035],
    [4.3, 0.3, 0.02],
  ],
  crack: 4500,
  snap: 0.7,
  knock: 0.4,
};
const WOOD: Material = {
  overtones: [
    [1, 1, 0.032],
    [2.57, 0.55, 0.018],
    [4.6, 0.3, 0.009],
  ],
  crack: 1900,
  snap: 1.1,
  knock: 0.9,
};
const TIN: Material = {
  overtones: [
    [1, 1, 0.05],
    [1.42, 0.9, 0.045],
    [1.91, 0.8, 0.04],
    [2.73, 0.6, 0.03],
    [3.64, 0.5, 0.02],
  ],
  crack: 3000,
  snap: 0.9,
  knock: 0.3,
};

/** Something that rings when it is hit; `size` 1 is a thing one holds in a hand, and larger things ring longer. */
function hit({ overtones, crack, snap, knock }: Material, frequency: number, size: number): Recipe {
  return ({ seed, near }) => {
    const samples = buf(0.35 + 0.35 * size);
    const partials = overtones.map(
      ([ratio, amplitude, decay]): Overtone => [near(ratio, 0.03), near(amplitude, 0.4), near(decay * size, 0.2)],
    );
    const pitch = near(frequency, 0.12);
    mixIn(samples, ring(0.35 + 0.35 * size, pitch, partials, seed), 0, 0.5);
    mixIn(samples, burst(0.06, seed, near(crack, 0.2), 0.9, 0.004 * size), 0, snap);
    mixIn(samples, tone(0.3, near(260 / size, 0.1), 110 / size, 0.02, 0.03 * size), 0, knock);
    return room(drive(samples, 1.3), 0.25, 0.07, 0.15);
  };
}

/** Many small grains that break or rub, as under a shoe. */
function crunch(seconds: number, seed: number, grains: number, centre: number, decay: number): Float32Array {
  const samples = buf(seconds + 0.03);
  const draw = noise(seed);
  for (let i = 0; i < grains; i++) {
    const at = ((draw() + 1) / 2) * seconds;
    const swell = Math.sin((Math.PI * at) / seconds);
    mixIn(samples, burst(0.03, seed + i, centre * 2 ** (0.7 * draw()), 1.6, decay), at, swell * (0.6 + 0.4 * draw()));
  }
  return samples;
}

/** A heel, then the ball of the foot. */
function footstep(ground: (member: Member, seed: number) => Float32Array, apart: number): Recipe {
  return (member) => {
    const samples = buf(0.42);
    mixIn(samples, ground(member, member.seed), 0);
    mixIn(samples, ground(member, member.seed + 50), member.near(apart, 0.2), member.near(0.55, 0.25));
    return room(samples, 0.2, 0.08, 0.12);
  };
}

function thump(seed: number, pitch: number, hiss: number, softness: number): Float32Array {
  const samples = buf(0.25);
  mixIn(samples, tone(0.25, 1.8 * pitch, pitch, 0.02, 0.035, softness), 0);
  mixIn(samples, burst(0.2, seed, hiss, 0.7, 0.02, 'low', softness), 0, 1.2);
  return samples;
}

/** Small loudspeakers can't play the low part of a soft blow, only this rustle. */
function rustle(seed: number, centre: number, decay: number): Float32Array {
  return burst(0.2, seed, centre, 0.8, decay, 'band', 0.005);
}

function softStep({ near }: Member, seed: number): Float32Array {
  const samples = rustle(seed + 1, near(850, 0.2), 0.025);
  mixIn(samples, thump(seed, near(75, 0.15), near(420, 0.2), 0.006), 0, 0.35);
  return samples;
}

function hardStep({ near }: Member, seed: number, pitch: number, crack: number): Float32Array {
  const samples = thump(seed, near(pitch, 0.15), crack, 0.001);
  mixIn(samples, burst(0.05, seed + 1, near(crack * 1.6, 0.2), 1.2, 0.006), 0, 0.8);
  return samples;
}

function softHit(pitch: number, body: number): Recipe {
  return ({ seed, near }) => {
    const samples = buf(0.5);
    mixIn(samples, drive(tone(0.5, near(2 * pitch, 0.15), near(pitch, 0.1), 0.03, near(body, 0.2), 0.004), 1.5), 0);
    mixIn(samples, burst(0.3, seed, near(700, 0.25), 0.7, near(0.035, 0.2), 'low', 0.003), 0, 1.4);
    mixIn(samples, rustle(seed + 1, near(900, 0.2), near(0.035, 0.2)), 0, 3);
    return room(samples, 0.3, 0.08, 0.15);
  };
}

const pickaxe: Recipe = ({ seed, near }) => {
  const samples = buf(0.6);
  const steel: Overtone[] = [
    [1, 0.5, 0.08],
    [1.71, 0.35, 0.06],
    [2.63, 0.2, 0.04],
  ];
  mixIn(samples, ring(0.5, near(1900, 0.12), steel, seed), 0);
  mixIn(samples, thump(seed, near(120, 0.15), 1800, 0.001), 0, 0.9);
  mixIn(samples, crunch(0.28, seed + 5, 22, 2200, 0.004), 0.03, 0.5);
  return room(samples, 0.4, 0.1, 0.2);
};

/** A plank that is struck and slaps back on what it lies on. */
const plank: Recipe = (member) => {
  const [first] = hit(WOOD, 210, 1.8)(member);
  const [second] = hit(WOOD, 260, 1.2)({ ...member, seed: member.seed + 50 });
  mixIn(first, second, member.near(0.045, 0.3), 0.45);
  return mono(first);
};

const CHURCH_BELL: Overtone[] = [
  [0.5, 0.5, 0.7],
  [1, 1, 0.55],
  [1.2, 0.7, 0.4],
  [1.5, 0.4, 0.3],
  [2, 0.8, 0.28],
  [2.66, 0.4, 0.16],
  [4.1, 0.25, 0.08],
];

const heavyBell: Recipe = ({ seed, near }) => {
  const samples = ring(1.6, near(430, 0.15), CHURCH_BELL, seed);
  mixIn(samples, burst(0.05, seed, 3500, 1, 0.004), 0, 0.9);
  return room(samples, 0.4, 0.12, 0.3);
};

const STRING: Overtone[] = [1, 2, 3, 4, 5, 6, 7].map((n) => [n, 1 / n, 0.2 / n ** 0.7]);

const string: Timbre = (frequency) => ring(0.6, frequency, STRING);

/** Equal steps of the scale, from a note of 523 Hz. */
function note(step: number): number {
  return 523.25 * 2 ** (step / 12);
}

/** A tune for each member, in steps of the scale. */
function tunes(timbre: Timbre, apart: number, seconds: number, list: number[][]): Recipe {
  return ({ place }) => {
    const steps = list[place]!;
    return notes(
      steps.map((step, i): TimedNote => [i * apart, note(step)]),
      timbre,
      seconds,
      0.1,
    );
  };
}

/** Two short blips, up or down. */
function blips(from: number, ratio: number): Recipe {
  return ({ seed, near }) => {
    const samples = buf(0.2);
    const pitch = near(from, 0.25);
    mixIn(samples, tone(0.1, pitch, pitch, 0.01, 0.016, 0.001), 0, 0.8);
    mixIn(samples, tone(0.12, pitch * ratio, pitch * ratio, 0.01, 0.022, 0.001), near(0.045, 0.2));
    mixIn(samples, burst(0.02, seed, 3000, 1, 0.002), 0, 0.3);
    return room(samples, 0.05, 0.06, 0.06);
  };
}

/** A window that grows or shrinks: air and a gliding tone. */
function resize(from: number, to: number): Recipe {
  return ({ seed, near }) => {
    const seconds = near(0.24, 0.3);
    const [low, high] = [near(from, 0.25), near(to, 0.25)];
    const [air] = swipe(seconds, seed, 3 * low, 3 * high);
    let phase = 0;
    const glide = synthesize(seconds, (x) => {
      phase += (2 * Math.PI * low * (high / low) ** x) / RATE;
      return Math.sin(phase) * Math.sin(Math.PI * x ** 0.6) ** 2;
    });
    mixIn(air, glide, 0, near(0.22, 0.5));
    return room(air, 0.1, 0.08, 0.1);
  };
}

/** Grains that are never cut off, since that would be heard as a click. */
const glitch: Recipe = ({ seed, near }) => {
  const seconds = near(0.3, 0.3);
  const grain = Math.round(near(0.022, 0.4) * RATE) / RATE;
  return glitchBurst(grain * Math.floor(seconds / grain), seed, grain);
};

const scroll: Recipe = ({ seed, near, place }) => {
  const samples = buf(0.3);
  const apart = near(0.035, 0.25);
  for (let i = 0; i < 3 + place; i++) {
    mixIn(samples, burst(0.02, seed + i, near(2600, 0.1), 4, 0.003), i * apart, near(0.8, 0.2));
  }
  return mono(lowpass(samples, 7000));
};

/** A switch: it snaps over, and comes to rest. */
function switched(centre: number, apart: number): Recipe {
  return ({ seed, near }) => {
    const [samples] = click(seed, near(centre, 0.45), near(0.006, 0.45), near(apart, 0.5));
    const pitch = near(centre / 8, 0.3);
    mixIn(samples, tone(0.05, 1.4 * pitch, pitch, 0.006, near(0.008, 0.4), 0.001), 0, near(0.35, 0.6));
    return mono(samples);
  };
}

function clicked(centre: number, decay: number): Recipe {
  return ({ seed, near }) => click(seed, near(centre, 0.3), near(decay, 0.3));
}

/** By the folder and stem of a family's files. */
export const RECIPES: Record<string, Recipe> = {
  'impact/footstep_carpet': footstep(softStep, 0.1),
  'impact/footstep_concrete': footstep((member, seed) => hardStep(member, seed, 120, 1700), 0.085),
  'impact/footstep_grass': footstep((_, seed) => highpass(crunch(0.16, seed, 60, 3800, 0.006), 900), 0.12),
  'impact/footstep_snow': footstep((_, seed) => crunch(0.2, seed, 90, 1500, 0.004), 0.13),
  'impact/footstep_wood': footstep((member, seed) => hardStep(member, seed, 165, 900), 0.09),
  'impact/impactBell_heavy': heavyBell,
  'impact/impactGeneric_light': ({ seed, near }) =>
    impact(seed, near(120, 0.2), near(0.035, 0.2), near(0.8, 0.3), 0.06),
  'impact/impactGlass_heavy': hit(GLASS, 950, 1.7),
  'impact/impactGlass_light': hit(GLASS, 2300, 0.8),
  'impact/impactGlass_medium': hit(GLASS, 1500, 1.2),
  'impact/impactMetal_heavy': hit(METAL, 240, 2.2),
  'impact/impactMetal_light': hit(METAL, 980, 0.9),
  'impact/impactMetal_medium': hit(METAL, 490, 1.4),
  'impact/impactMining': pickaxe,
  'impact/impactPlank_medium': plank,
  'impact/impactPlate_heavy': hit(DISH, 620, 1.9),
  'impact/impactPlate_light': hit(DISH, 1600, 0.9),
  'impact/impactPlate_medium': hit(DISH, 1000, 1.3),
  'impact/impactPunch_heavy': ({ seed, near }) => impact(seed, near(50, 0.12), near(0.1, 0.15), near(1, 0.25), 0.1),
  'impact/impactPunch_medium': ({ seed, near }) =>
    impact(seed, near(72, 0.12), near(0.06, 0.15), near(0.8, 0.25), 0.08),
  'impact/impactSoft_heavy': softHit(58, 0.09),
  'impact/impactSoft_medium': softHit(92, 0.05),
  'impact/impactTin_medium': hit(TIN, 720, 1.1),
  'impact/impactWood_heavy': hit(WOOD, 170, 2),
  'impact/impactWood_light': hit(WOOD, 620, 0.9),
  'impact/impactWood_medium': hit(WOOD, 330, 1.4),

  'interface/back': blips(900, 0.75),
  'interface/bong': () => notes([[0, 262]], (frequency) => ring(1.2, frequency, CHURCH_BELL), 1.2),
  'interface/click': clicked(2600, 0.004),
  'interface/close': blips(700, 0.6),
  'interface/confirmation': tunes(marimba, 0.09, 0.8, [
    [0, 7],
    [4, 7, 12],
    [0, 4, 7],
    [7, 12],
  ]),
  'interface/drop': ({ seed, near }) =>
    pop(near(420, 0.25), near(1250, 0.25), near(0.025, 0.2), near(0.03, 0.2), seed, 0.14),
  'interface/error': tunes(softSine, 0.13, 0.8, [
    [-2, -8],
    [0, -1],
    [-5, -5],
    [-3, -9],
    [2, -4],
    [-7, -7, -7],
    [0, -6],
    [-4, -5, -11],
  ]),
  'interface/glass': tunes(glassBell, 0.08, 0.9, [[12], [16], [19], [24], [14, 21], [19, 26]]),
  'interface/glitch': glitch,
  'interface/maximize': resize(330, 900),
  'interface/minimize': resize(900, 330),
  'interface/open': blips(620, 1.5),
  'interface/pluck': tunes(string, 0, 0.6, [[-5], [2]]),
  'interface/question': tunes(softSine, 0.11, 0.8, [
    [0, 5],
    [4, 9],
    [0, 2, 7],
    [-3, 4],
  ]),
  'interface/scratch': ({ seed, near }) => markerStroke(near(0.2, 0.35), seed),
  'interface/scroll': scroll,
  'interface/select': ({ seed, near }) => pop(near(1300, 0.35), near(1000, 0.3), 0.005, near(0.014, 0.3), seed, 0.05),
  'interface/switch': switched(2000, 0.04),
  'interface/tick': clicked(4300, 0.002),
  'interface/toggle': switched(1300, 0.06),

  'ui/click': clicked(1900, 0.005),
  'ui/mouseclick': clicked(3000, 0.004),
  'ui/mouserelease': clicked(3900, 0.003),
  'ui/rollover': ({ seed, near }) => pop(near(2000, 0.25), near(1700, 0.25), 0.003, near(0.007, 0.3), seed, 0.02),
  'ui/switch': switched(2300, 0.045),
};

/** Members of a family draw from seeds far apart, so that near ones don't sound alike. */
export function packSound(family: string, place: number): Stereo {
  const recipe = RECIPES[family];
  if (!recipe) throw new Error(`No recipe makes ${family}`);
  const seed = [...family].reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 1_000_003, 7) + 7919 * place;
  const draw = noise(seed);
  for (let i = 0; i < 8; i++) draw();
  return recipe({ seed, place, near: (value, share = 0.1) => value * (1 + share * draw()) });
}
