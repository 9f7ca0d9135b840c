/** The sound effects that the editor makes itself: one row each. */

import type { SfxKind, SoundSpec } from './sfx.ts';
import { finish, mono } from './synth.ts';
import {
  airWhoosh,
  bassDrop,
  boom,
  click,
  coin,
  glassBell,
  glitchBurst,
  impact,
  key,
  marimba,
  markerStroke,
  notes,
  penScribble,
  pop,
  riser,
  shutter,
  softSine,
  swipe,
  typing,
} from './voices.ts';
import { RATE, type Stereo } from './wav.ts';
import { makeWhoosh } from './whoosh.ts';

export type MadeSound = SoundSpec & {
  /** Seconds. It stands here so that lists can show it without making the sound. */
  length: number;
  make: () => Stereo;
};

export const SFX_RATE = RATE;

/** Stands in the names of the written files: raise it when a recipe changes. */
export const SFX_VERSION = 2;

export const SFX: readonly MadeSound[] = [
  {
    id: 'whoosh-short',
    kind: 'whoosh',
    name: { ar: 'ووش قصير', en: 'Short whoosh' },
    length: 0.8,
    make: () => airWhoosh(0.5, 1, 900, 0.55),
  },
  {
    id: 'whoosh-long',
    kind: 'whoosh',
    name: { ar: 'ووش طويل', en: 'Long whoosh' },
    length: 1.4,
    make: () => airWhoosh(1.1, 2, 800, 0.6),
  },
  {
    id: 'whoosh-lr',
    kind: 'whoosh',
    name: { ar: 'ووش شمال ليمين', en: 'Whoosh left to right' },
    length: 0.79,
    make: () => airWhoosh(0.8, 3, 850, 0.55, -0.9, 0.9),
  },
  {
    id: 'whoosh-rl',
    kind: 'whoosh',
    name: { ar: 'ووش يمين لشمال', en: 'Whoosh right to left' },
    length: 0.79,
    make: () => airWhoosh(0.8, 4, 850, 0.55, 0.9, -0.9),
  },
  {
    id: 'whoosh-soft',
    kind: 'whoosh',
    name: { ar: 'ووش ناعم', en: 'Soft swell' },
    length: 1.3,
    make: () => airWhoosh(1, 5, 450, 0.65),
  },
  {
    id: 'swipe-up',
    kind: 'swipe',
    name: { ar: 'سوايب لفوق', en: 'Swipe up' },
    tags: 'swoosh',
    length: 0.32,
    make: () => swipe(0.32, 11, 400, 3500, 0, 0),
  },
  {
    id: 'swipe-down',
    kind: 'swipe',
    name: { ar: 'سوايب لتحت', en: 'Swipe down' },
    tags: 'swoosh',
    length: 0.32,
    make: () => swipe(0.32, 12, 3500, 350, 0, 0),
  },
  {
    id: 'swipe-lr',
    kind: 'swipe',
    name: { ar: 'سوايب شمال ليمين', en: 'Swipe left to right' },
    tags: 'swoosh',
    length: 0.36,
    make: () => swipe(0.36, 13, 900, 3000, -0.9, 0.9),
  },
  {
    id: 'swipe-quick',
    kind: 'swipe',
    name: { ar: 'سوايب سريع جداً', en: 'Flick' },
    tags: 'swoosh',
    length: 0.2,
    make: () => swipe(0.2, 14, 1500, 5000, 0.3, -0.3),
  },
  {
    id: 'marker-stroke',
    kind: 'swipe',
    name: { ar: 'ماركر على ورق', en: 'Marker stroke' },
    tags: 'pen highlight write',
    length: 0.45,
    make: () => markerStroke(0.45, 31),
  },
  {
    id: 'pen-scribble',
    kind: 'swipe',
    name: { ar: 'شخبطة قلم', en: 'Pen scribble' },
    tags: 'pen write draw',
    length: 0.55,
    make: () => penScribble(0.55, 32, 3),
  },
  {
    id: 'hit-punch',
    kind: 'hit',
    name: { ar: 'بانش', en: 'Punch' },
    tags: 'impact',
    length: 0.9,
    make: () => impact(21, 55, 0.09, 0.8, 0.12),
  },
  {
    id: 'hit-thud',
    kind: 'hit',
    name: { ar: 'خبطة مكتومة', en: 'Thud' },
    tags: 'impact',
    length: 0.92,
    make: () => impact(22, 48, 0.12, 0.5, 0.08),
  },
  {
    id: 'hit-snap',
    kind: 'hit',
    name: { ar: 'ضربة حادة', en: 'Snap hit' },
    tags: 'impact',
    length: 1.1,
    make: () => impact(23, 80, 0.05, 1.3, 0.2),
  },
  {
    id: 'hit-cinematic',
    kind: 'hit',
    name: { ar: 'ضربة سينمائية', en: 'Cinematic hit' },
    tags: 'impact trailer',
    length: 2.41,
    make: () => impact(24, 42, 0.28, 1, 0.3),
  },
  {
    id: 'boom-deep',
    kind: 'boom',
    name: { ar: 'بووم عميق', en: 'Deep boom' },
    tags: 'trailer impact',
    length: 3,
    make: () => boom(31),
  },
  {
    id: 'boom-drop',
    kind: 'boom',
    name: { ar: 'باص دروب', en: 'Bass drop' },
    tags: 'bass',
    length: 1.6,
    make: () => bassDrop(1.6),
  },
  {
    id: 'boom-drop-short',
    kind: 'boom',
    name: { ar: 'باص دروب قصير', en: 'Short bass drop' },
    tags: 'bass',
    length: 0.7,
    make: () => bassDrop(0.7),
  },
  {
    id: 'pop-bubble',
    kind: 'pop',
    name: { ar: 'بوب فقاعة', en: 'Bubble pop' },
    length: 0.21,
    make: () => pop(300, 900, 0.015, 0.022, 41),
  },
  {
    id: 'pop-soft',
    kind: 'pop',
    name: { ar: 'بوب ناعم', en: 'Soft pop' },
    length: 0.21,
    make: () => pop(700, 280, 0.02, 0.026, 42),
  },
  {
    id: 'pop-cork',
    kind: 'pop',
    name: { ar: 'بوب فلّينة', en: 'Cork pop' },
    length: 0.21,
    make: () => pop(1200, 380, 0.008, 0.018, 43, 0.1),
  },
  {
    id: 'pop-tiny',
    kind: 'pop',
    name: { ar: 'بوب صغير', en: 'Tiny pop' },
    length: 0.21,
    make: () => pop(1500, 800, 0.006, 0.015, 44),
  },
  {
    id: 'click-mouse',
    kind: 'click',
    name: { ar: 'كليك ماوس', en: 'Mouse click' },
    tags: 'ui',
    length: 0.14,
    make: () => click(51, 3200, 0.004, 0.07),
  },
  {
    id: 'click-tick',
    kind: 'click',
    name: { ar: 'تيك', en: 'Tick' },
    tags: 'ui',
    length: 0.08,
    make: () => click(52, 4200, 0.003),
  },
  {
    id: 'click-switch',
    kind: 'click',
    name: { ar: 'سويتش', en: 'Switch' },
    tags: 'ui toggle',
    length: 0.1,
    make: () => click(53, 1800, 0.008, 0.035),
  },
  {
    id: 'click-tap',
    kind: 'click',
    name: { ar: 'تاب على الشاشة', en: 'Screen tap' },
    tags: 'ui',
    length: 0.21,
    make: () => pop(900, 600, 0.004, 0.012, 54, 0.03),
  },
  {
    id: 'ding-high',
    kind: 'ding',
    name: { ar: 'دينج', en: 'Ding' },
    tags: 'bell',
    length: 1.28,
    make: () => notes([[0, 1568]], glassBell, 1),
  },
  {
    id: 'ding-success',
    kind: 'ding',
    name: { ar: 'نجاح', en: 'Success' },
    tags: 'bell correct',
    length: 1.14,
    make: () =>
      notes(
        [
          [0, 1047],
          [0.09, 1319],
          [0.18, 1568],
          [0.27, 2093],
        ],
        marimba,
        1.2,
      ),
  },
  {
    id: 'ding-wrong',
    kind: 'ding',
    name: { ar: 'غلط', en: 'Wrong' },
    tags: 'error',
    length: 1.17,
    make: () =>
      notes(
        [
          [0, 466],
          [0.16, 349],
        ],
        softSine,
        1.1,
        0.08,
      ),
  },
  {
    id: 'ding-chime',
    kind: 'ding',
    name: { ar: 'شايم', en: 'Chime' },
    tags: 'bell',
    length: 1.4,
    make: () =>
      notes(
        [
          [0, 1319],
          [0.12, 1760],
        ],
        glassBell,
        1.1,
      ),
  },
  {
    id: 'sparkle',
    kind: 'ding',
    name: { ar: 'لمعة', en: 'Sparkle' },
    tags: 'magic shine twinkle stars',
    length: 1.4,
    make: () =>
      notes(
        [
          [0, 2637],
          [0.05, 3136],
          [0.1, 3951],
          [0.17, 5274],
          [0.24, 3951],
        ],
        glassBell,
        1.1,
        0.35,
      ),
  },
  {
    id: 'notify-message',
    kind: 'notify',
    name: { ar: 'رسالة', en: 'Message' },
    tags: 'phone',
    length: 1.08,
    make: () =>
      notes(
        [
          [0, 1175],
          [0.1, 1568],
        ],
        softSine,
        0.8,
        0.08,
      ),
  },
  {
    id: 'notify-alert',
    kind: 'notify',
    name: { ar: 'تنبيه', en: 'Alert' },
    tags: 'phone',
    length: 1.17,
    make: () =>
      notes(
        [
          [0, 880],
          [0.14, 880],
          [0.28, 1320],
        ],
        marimba,
        1,
      ),
  },
  {
    id: 'notify-like',
    kind: 'notify',
    name: { ar: 'لايك', en: 'Like' },
    tags: 'heart social',
    length: 0.93,
    make: () =>
      notes(
        [
          [0, 1568],
          [0.06, 2349],
        ],
        marimba,
        0.8,
        0.1,
      ),
  },
  {
    id: 'notify-coin',
    kind: 'notify',
    name: { ar: 'عملة', en: 'Coin' },
    tags: 'money',
    length: 0.71,
    make: () =>
      notes(
        [
          [0, 1976],
          [0.07, 2637],
        ],
        coin,
        0.5,
        0.06,
      ),
  },
  {
    id: 'riser-short',
    kind: 'riser',
    name: { ar: 'رايزر قصير', en: 'Short riser' },
    tags: 'build up tension',
    length: 1.25,
    make: () => riser(1, 61, 3500, false),
  },
  {
    id: 'riser-medium',
    kind: 'riser',
    name: { ar: 'رايزر', en: 'Riser' },
    tags: 'build up tension',
    length: 2.25,
    make: () => riser(2, 62, 4000, true),
  },
  {
    id: 'riser-long',
    kind: 'riser',
    name: { ar: 'رايزر طويل', en: 'Long riser' },
    tags: 'build up tension',
    length: 4.25,
    make: () => riser(4, 63, 4500, true),
  },
  {
    id: 'typing-key',
    kind: 'typing',
    name: { ar: 'زرار كيبورد', en: 'Key press' },
    tags: 'keyboard',
    length: 0.05,
    make: () => mono(key(71, 0.5)),
  },
  {
    id: 'typing-1s',
    kind: 'typing',
    name: { ar: 'كتابة ثانية', en: 'Typing 1 s' },
    tags: 'keyboard',
    length: 1.04,
    make: () => typing(1, 72, 1),
  },
  {
    id: 'typing-3s',
    kind: 'typing',
    name: { ar: 'كتابة ٣ ثواني', en: 'Typing 3 s' },
    tags: 'keyboard',
    length: 3,
    make: () => typing(3, 73, 1),
  },
  {
    id: 'typing-fast',
    kind: 'typing',
    name: { ar: 'كتابة سريعة', en: 'Fast typing' },
    tags: 'keyboard',
    length: 2.04,
    make: () => typing(2, 74, 1.7),
  },
  {
    id: 'shutter-photo',
    kind: 'shutter',
    name: { ar: 'شتر كاميرا', en: 'Camera shutter' },
    tags: 'photo',
    length: 0.21,
    make: () => shutter(81, 0.07, false),
  },
  {
    id: 'shutter-film',
    kind: 'shutter',
    name: { ar: 'كاميرا فيلم', en: 'Film camera' },
    tags: 'photo',
    length: 0.65,
    make: () => shutter(82, 0.09, true),
  },
  {
    id: 'glitch-short',
    kind: 'glitch',
    name: { ar: 'جليتش قصير', en: 'Short glitch' },
    tags: 'digital',
    length: 0.25,
    make: () => glitchBurst(0.25, 91, 0.018),
  },
  {
    id: 'glitch-long',
    kind: 'glitch',
    name: { ar: 'جليتش طويل', en: 'Long glitch' },
    tags: 'digital',
    length: 0.78,
    make: () => glitchBurst(0.8, 92, 0.03),
  },
  {
    id: 'glitch-stutter',
    kind: 'glitch',
    name: { ar: 'تقطيع رقمي', en: 'Stutter' },
    tags: 'digital',
    length: 0.6,
    make: () => makeWhoosh('glitch', 0.6),
  },
];

/** Rumbling sounds are a little quieter, in dB below full scale. */
const PEAKS: Partial<Record<SfxKind, number>> = { riser: -2, boom: -2 };

const made = new Map<string, Stereo>();

/** The samples of an effect, made when they are first asked for; they are never changed. Null for an unknown id. */
export function sfxSamples(id: string): Stereo | null {
  const known = made.get(id);
  if (known) return known;
  const row = SFX.find((effect) => effect.id === id);
  if (!row) return null;
  const samples = finish(row.make(), PEAKS[row.kind]);
  made.set(id, samples);
  return samples;
}
