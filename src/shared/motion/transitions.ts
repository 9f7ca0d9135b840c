/** Transitions: the picture's movement across a cut, and the sound that goes with it. */

import type { Clip } from '../project.ts';
import { jitter } from '../random.ts';

/** What the compositor does to the whole frame at one moment. Shares of the frame unless said otherwise. */
export type FrameFx = {
  offsetX: number;
  offsetY: number;
  zoom: number;
  /** Degrees. */
  rotation: number;
  blurX: number;
  blurY: number;
  radial: number;
  soft: number;
  split: number;
  stretchX: number;
  stretchY: number;
  flash: number;
  dark: number;
};

export const NO_FX: FrameFx = {
  offsetX: 0,
  offsetY: 0,
  zoom: 1,
  rotation: 0,
  blurX: 0,
  blurY: 0,
  radial: 0,
  soft: 0,
  split: 0,
  stretchX: 1,
  stretchY: 1,
  flash: 0,
  dark: 0,
};

/** A moment of a transition, told by how close the cut is. */
type Moment = {
  /** 0 at both ends and 1 at the cut, in even steps. */
  near: number;
  /** The same, speeding up into the cut and slowing down out of it. */
  travel: number;
  /** 1 before the cut, −1 after it. */
  side: 1 | -1;
  /** Timeline seconds. */
  t: number;
};

type TransitionKind = {
  id: string;
  sound: 'whoosh' | 'swell' | 'glitch' | 'impact';
  fx: (moment: Moment) => Partial<FrameFx>;
};

const GLITCH_STEPS_PER_SECOND = 24;

/** The old picture leaves by half a frame towards `way`, and the new one comes in from half a frame on the other side. */
function slideX(way: 1 | -1) {
  return ({ near, travel, side }: Moment) => ({ offsetX: 0.5 * way * side * travel, blurX: 0.12 * near ** 2 });
}

function slideY(way: 1 | -1) {
  return ({ near, travel, side }: Moment) => ({ offsetY: 0.5 * way * side * travel, blurY: 0.12 * near ** 2 });
}

function glitch({ near, t }: Moment): Partial<FrameFx> {
  const step = Math.floor(GLITCH_STEPS_PER_SECOND * t);
  const amount = near ** 2;
  return {
    offsetX: 0.06 * amount * jitter(step),
    offsetY: 0.02 * amount * jitter(step + 31),
    split: 0.025 * amount * (0.5 + 0.5 * Math.abs(jitter(step + 7))),
    stretchX: 1 + 0.15 * amount * Math.abs(jitter(step + 13)),
  };
}

export const TRANSITIONS = [
  {
    id: 'zoomIn',
    sound: 'whoosh',
    fx: ({ near, travel }) => ({ zoom: 1 + 1.4 * travel, radial: 0.22 * near ** 2 }),
  },
  {
    id: 'zoomOut',
    sound: 'whoosh',
    fx: ({ near, travel }) => ({ zoom: 1 / (1 + 1.2 * travel), radial: 0.18 * near ** 2 }),
  },
  { id: 'slideLeft', sound: 'whoosh', fx: slideX(-1) },
  { id: 'slideRight', sound: 'whoosh', fx: slideX(1) },
  { id: 'slideUp', sound: 'whoosh', fx: slideY(-1) },
  { id: 'slideDown', sound: 'whoosh', fx: slideY(1) },
  {
    id: 'spin',
    sound: 'whoosh',
    fx: ({ near, travel, side }) => ({
      rotation: 120 * side * travel,
      zoom: 1 + 0.35 * near,
      radial: 0.12 * near ** 2,
    }),
  },
  {
    id: 'stretch',
    sound: 'whoosh',
    fx: ({ near }) => ({
      stretchX: 1 + 2.2 * near ** 2,
      stretchY: 1 / (1 + 0.25 * near ** 2),
      blurX: 0.05 * near ** 2,
    }),
  },
  { id: 'blur', sound: 'swell', fx: ({ near }) => ({ soft: 0.035 * near ** 2, zoom: 1 + 0.08 * near }) },
  { id: 'glitch', sound: 'glitch', fx: glitch },
  { id: 'flash', sound: 'impact', fx: ({ near }) => ({ flash: near ** 2.2, zoom: 1 + 0.05 * near }) },
  { id: 'dipBlack', sound: 'swell', fx: ({ near }) => ({ dark: Math.min(1, 1.15 * near) }) },
] as const satisfies readonly TransitionKind[];

export type TransitionId = (typeof TRANSITIONS)[number]['id'];

export type TransitionIn = {
  id: TransitionId;
  /** Whole length in seconds, half before the cut and half after it. */
  duration: number;
  /**
   * Whether it was chosen for the cut between two clips, and not as an entrance. It isn't shown while no clip comes
   * before.
   */
  between?: boolean;
  /** The sound clip placed for it. */
  soundClip?: string;
};

/** Lengths in seconds. */
export const TRANSITION_SPEEDS = { fast: 0.3, normal: 0.5, slow: 0.8 };

export type ActiveTransition = {
  /** The cut's timeline time. */
  at: number;
  /** −1 where the transition begins, 0 at the cut, towards 1 where it ends. */
  u: number;
  tr: TransitionIn;
};

/** The transition that acts on a track at timeline time `t`. */
export function activeTransition(clips: readonly Clip[], trackId: string, t: number): ActiveTransition | null {
  for (const { trackId: track, start, transitionIn } of clips) {
    if (!transitionIn || track !== trackId) continue;
    const half = transitionIn.duration / 2;
    if (t >= start - half && t < start + half) return { at: start, u: (t - start) / half, tr: transitionIn };
  }
  return null;
}

/** The frame effect of a transition at position `u`; only the glitch looks at the time `t`. */
export function transitionFx(id: TransitionId, u: number, t: number): FrameFx {
  const kind = TRANSITIONS.find((row) => row.id === id);
  if (!kind) return NO_FX;
  const near = 1 - Math.abs(u);
  return { ...NO_FX, ...kind.fx({ near, travel: near ** 3, side: u < 0 ? 1 : -1, t }) };
}
