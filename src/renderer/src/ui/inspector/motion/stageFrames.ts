/** Ready movements as keyframes for the browser's animations. Distances are shares of the stage's size. */

import { animPreset, blockMotion, isReveal } from '#shared/motion/anims.ts';
import { type MotionPreset, presetPreview, type Strength } from '#shared/motion/motionPresets.ts';
import { clamp } from '#shared/numbers.ts';
import type { Transform } from '#shared/project.ts';
import { isRtl } from '#shared/text/letters.ts';

/** One list moves everything at once. Several move the words, one each. */
export type StageFrames = Keyframe[][];

/** How long a ready motion is played, and how long it then stands at its end, in seconds. */
const MOTION = 2.2;
const STANDS = 0.5;

/** How long a round of each kind takes, in milliseconds. */
export const ANIM_ROUND = 1700;
export const MOTION_ROUND = (MOTION + STANDS) * 1000;

const ANIM_STEPS = 24;
const MOTION_STEPS = 66;

/**
 * Shares of a round: how long the whole box takes to arrive, until when the last word sets off, and how long each word
 * takes.
 */
const ARRIVES = 0.5;
const SET_OFF = 0.36;
const WORD_ARRIVES = 0.2;

const AT_REST: Keyframe = { opacity: 1, transform: 'none', filter: 'none' };
const LOWER: Keyframe = { opacity: 0, transform: 'translateY(14px)' };

/** What an animation starts from, by its id. All others start a little lower. */
const HIDDEN: Readonly<Record<string, Keyframe>> = {
  blur: { opacity: 0, filter: 'blur(8px)' },
  wordsBlur: { opacity: 0, filter: 'blur(6px)' },
  wordsFade: { opacity: 0 },
  wordsPop: { opacity: 0, transform: 'scale(0.2)' },
  typewriter: { opacity: 0 },
};

/** Keyframes of something that comes in from the share `from` of the round on. */
function arrivalFrames(id: string, from: number, takes: number): Keyframe[] {
  const hidden = HIDDEN[id] ?? LOWER;
  return [
    hidden,
    { ...hidden, offset: from, easing: 'ease-out' },
    { ...AT_REST, offset: from + takes },
    { ...AT_REST, offset: 1 },
  ];
}

/** The shares of the round at which a pixel reveal takes its steps, each clearer than the last. */
const REVEAL_STEPS = [0, 0.12, 0.24, 0.36, ARRIVES];
const REVEAL_BLUR = 4.8;

function revealFrames(): Keyframe[] {
  const steps = REVEAL_STEPS.map((offset, i, { length }) => {
    const opacity = i / (length - 1);
    return { offset, opacity, filter: `blur(${(REVEAL_BLUR * (1 - opacity)).toFixed(1)}px)` };
  });
  return [...steps, { ...AT_REST, offset: 1 }];
}

type Look = Pick<Transform, 'x' | 'y' | 'scale' | 'rotation' | 'opacity'>;

/** `x` and `y` are in hundredths of the stage. */
function lookAt(offset: number, { x, y, rotation, scale, opacity }: Look): Keyframe {
  const place = `translate(${x.toFixed(2)}cqw, ${y.toFixed(2)}cqh)`;
  return {
    offset,
    transform: `${place} rotate(${rotation.toFixed(1)}deg) scale(${scale.toFixed(3)})`,
    opacity: clamp(opacity, 0, 1),
  };
}

/** Keyframes of `steps` even steps up to the share `until` of the round; the last one stays until its end. */
function sampleKeyframes(steps: number, until: number, look: (share: number) => Look): Keyframe[] {
  const frames = Array.from({ length: steps + 1 }, (_, i) => lookAt((i / steps) * until, look(i / steps)));
  return [...frames, { ...frames.at(-1), offset: 1 }];
}

/** An animation that brings these words in. Played backwards, it takes them out. */
export function animFrames(id: string, words: string): StageFrames | null {
  const preset = animPreset(id);
  if (!preset) return null;
  if (id === 'wipe') {
    const shut = isRtl(words) ? 'inset(0 0 0 100%)' : 'inset(0 100% 0 0)';
    const open = 'inset(0)';
    return [[{ clipPath: shut }, { clipPath: open, offset: ARRIVES }, { clipPath: open }]];
  }
  if (isReveal(id)) return [revealFrames()];
  if (preset.kind === 'parts' && preset.unit === 'all') return [arrivalFrames(id, 0, ARRIVES)];
  if (preset.kind === 'parts') {
    const takes = id === 'typewriter' ? 0.01 : WORD_ARRIVES;
    return words.split(' ').map((_, i, { length }) => arrivalFrames(id, (i / length) * SET_OFF, takes));
  }
  const look = (p: number) => {
    const { dx, dy, ...rest } = blockMotion(id, p, 100, 100);
    return { x: dx, y: dy, ...rest };
  };
  return [sampleKeyframes(ANIM_STEPS, ARRIVES, look)];
}

/** A ready motion on a clip of its own, in a frame of this size. */
export function motionFrames(preset: MotionPreset, strength: Strength, width: number, height: number): StageFrames {
  const { look } = presetPreview(preset, strength, width, height, MOTION);
  const lookInPercent = (share: number) => {
    const { x, y, ...rest } = look(share * MOTION);
    return { ...rest, x: (x / width) * 100, y: (y / height) * 100 };
  };
  return [sampleKeyframes(MOTION_STEPS, MOTION / (MOTION + STANDS), lookInPercent)];
}
