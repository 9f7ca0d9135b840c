/**
 * Matching the colours of a clip or of the whole video to a reference picture, and balancing them without one. What is
 * picked for it is in `state/color/match.ts`.
 */

import { type ColorLayer, type ColorMask, WHOLE_VIDEO } from '#shared/color/grade.ts';
import {
  applyMatch,
  asRgba,
  autoBalance,
  type LookStats,
  level,
  lookGap,
  MATCH_PARTS,
  type MatchResult,
  type MatchWhat,
  matchLook,
  measureLook,
  unpremultiply,
  withoutBars,
} from '#shared/color/match.ts';
import { isFootage } from '#shared/layers/kind.ts';
import type { SkinTone } from '#shared/media.ts';
import { isActive } from '#shared/motion/clipTime.ts';
import { clamp01 } from '#shared/numbers.ts';
import { matteId } from '#shared/tracking/mattes.ts';
import { matteCovers } from '#shared/tracking/neededMattes.ts';
import { timeShown } from '#window/engine/preview/viewerState.ts';
import { preview } from '#window/engine/preview.ts';
import { smallPicture } from '#window/engine/stills.ts';
import { fileUrl } from '#window/state/api.ts';
import {
  colorOf,
  colorTargetId,
  editColorLayer,
  setColorOn,
  showColorTools,
  updateColorLayer,
} from '#window/state/color/grade.ts';
import { useMatch } from '#window/state/color/match.ts';
import { addColorNode } from '#window/state/color/nodes.ts';
import { measureSkin, selectSkinIn } from '#window/state/color/skin.ts';
import { get, isStillOpen } from '#window/state/core.ts';
import { cancelGesture, inOneStep } from '#window/state/history.ts';
import { waitForFrame } from './waitForViewer.ts';

/** Marks the node of the auto balance, in place of a reference's name. */
export const AUTO_REF = '@auto';

export type MatchProblem = 'noTarget' | 'noRef' | 'playing' | 'unreadable';
type Failure = { ok: false; problem: MatchProblem };

export type MatchOutcome =
  | Failure
  | {
      ok: true;
      nodeId: string;
      /** The match went on the whole picture. */
      problem?: 'noFace';
      /** How far the frame is from the reference, 0 to 1. */
      before: number;
      after?: number;
    };
export type BalanceOutcome = Failure | { ok: true; nodeId: string };

function matchFailure(problem: MatchProblem): Failure {
  return { ok: false, problem };
}

/** The width of the measured frames, in pixels. */
const FRAME = 256;
/** No frame becomes narrower. */
const NARROWEST = 96;

/** What reaches a node of the target at the playhead, or leaves it; null where it can't be read. */
export function frameLook(target: string, nodeId: string, side: 'in' | 'out'): LookStats | null {
  const { width, height } = get().project;
  const w = width >= height ? FRAME : Math.max(NARROWEST, Math.round((FRAME * width) / height));
  const h = Math.max(2, Math.round((w * height) / width));
  const pixels = preview.nodePicture(target, nodeId, side === 'in' ? 'input' : 'upto', w, h);
  return pixels && !preview.isBehind ? measureLook(withoutBars(unpremultiply(pixels), w)) : null;
}

/** The longest side at which references are measured, in pixels. */
const REF = 512;
/** By the pictures' addresses. */
const looks = new Map<string, LookStats>();

/** Measures a reference picture's file; null when it can't be read. */
export async function refLook(path: string): Promise<LookStats | null> {
  const url = await fileUrl(path);
  const known = looks.get(url);
  if (known) return known;
  const picture = await smallPicture(url, REF);
  if (!picture) return null;
  const { width, height } = picture.canvas;
  const look = measureLook(withoutBars(picture.getImageData(0, 0, width, height).data, width));
  looks.set(url, look);
  return look;
}

/** Whether the viewer shows the target: otherwise another shot would be measured. */
function isInView(target: string): boolean {
  const state = get();
  const clip = state.project.clips[target];
  return !state.playing && (target === WHOLE_VIDEO || (!!clip && isActive(clip, timeShown(state))));
}

/** Whether a measured frame is black: after a jump the film's picture takes a moment to come. */
function isBlank({ n, y }: LookStats): boolean {
  return n === 0 || level(y, 0.99) === 0;
}

type NodeWork = {
  /** Recognises the node, if it is there already. */
  isIt: (layer: ColorLayer) => boolean;
  /** The node that a new one comes after; null is the first. */
  after: string | null;
  name: string;
  mark: NonNullable<ColorLayer['match']>;
  result: (frame: LookStats) => MatchResult;
  adjust?: (layer: ColorLayer) => void;
};

type Written = { nodeId: string; frame: LookStats };

/** Measures the frame that reaches a node, and writes the correction for it into the node, as one step. */
function writeNode(target: string, { isIt, after, name, mark, result, adjust }: NodeWork): Written | null {
  const { colorLayerId } = get();
  let written = null as Written | null;
  inOneStep(() => {
    const grade = colorOf(target);
    // In a grade that is switched off, the node would do nothing.
    if (grade?.enabled === false) setColorOn(target, true);
    const nodeId = grade?.layers?.find(isIt)?.id ?? addColorNode(target, after);
    const frame = nodeId && frameLook(target, nodeId, 'in');
    if (!frame || isBlank(frame)) {
      cancelGesture();
      return;
    }
    const found = result(frame);
    updateColorLayer(target, nodeId, (layer) => {
      Object.assign(layer, { name, match: mark, enabled: true });
      setResult(layer, found);
      adjust?.(layer);
    });
    written = { nodeId, frame };
  });
  editColorLayer(written ? written.nodeId : colorLayerId);
  if (written) showColorTools();
  return written;
}

function setResult({ grade }: ColorLayer, { saturation, ...curves }: MatchResult): void {
  Object.assign(grade, { curves, saturation });
}

function isMatch({ match }: ColorLayer): boolean {
  return !!match && match.ref !== AUTO_REF;
}

/** Excludes skin from what a node works on; without a tone, removes such an exclusion of an earlier match. */
function leaveOutSkin(mask: ColorMask, tone: SkinTone | null): void {
  if (tone) {
    selectSkinIn(mask, tone);
    mask.invert = true;
  } else if (mask.matte && mask.key.on && mask.invert) {
    mask.matte = null;
    mask.key.on = false;
    mask.invert = false;
  }
}

/**
 * Whether a node has an effect yet: until the matte is made by which it selects, the frame is shown without its
 * correction.
 */
function isAtWork(target: string, nodeId: string): boolean {
  const { clips, assets } = get().project;
  const matte = colorOf(target)?.layers?.find(({ id }) => id === nodeId)?.mask.matte;
  const clip = clips[target];
  const asset = assets[clip?.assetId ?? ''];
  return !matte || (!!clip && !!asset && matteCovers(asset, matteId(matte), clip));
}

type MatchOptions = { refId?: string; what?: MatchWhat; keepSkin?: boolean; strength?: number };

/**
 * Makes what the colour tools work on look like a reference. The match has a node of its own, which the next match
 * writes again.
 */
export async function matchToRef(options: MatchOptions = {}): Promise<MatchOutcome> {
  const chosen = useMatch.getState();
  const { what = chosen.what, refId = chosen.refId, keepSkin = chosen.keepSkin, strength } = options;
  const { project } = get();
  const target = colorTargetId();
  if (target === null) return matchFailure('noTarget');
  const ref = project.refs?.find(({ id }) => id === refId);
  if (!ref) return matchFailure('noRef');
  if (!isInView(target)) return matchFailure('playing');

  useMatch.setState({ busy: true });
  try {
    const look = await refLook(ref.path);
    if (!look) return matchFailure('unreadable');
    const clip = project.clips[target];
    const skin = keepSkin && clip && isFootage(clip) ? await measureSkin(target) : null;
    const isShown = await waitForFrame();
    // The user went on working meanwhile.
    if (!isStillOpen(project) || colorTargetId() !== target) return matchFailure('noTarget');
    if (!isShown || !isInView(target)) return matchFailure('playing');

    const written = writeNode(target, {
      isIt: isMatch,
      after: colorOf(target)?.layers?.at(-1)?.id ?? null,
      name: `${get().lang === 'ar' ? 'مطابقة' : 'Match'}: ${ref.name}`,
      mark: { ref: ref.name, what },
      result: (frame) => matchLook(frame, look, what),
      adjust: (layer) => {
        leaveOutSkin(layer.mask, skin && 'hue' in skin ? skin : null);
        if (strength !== undefined) layer.amount = clamp01(strength);
      },
    });
    if (!written) return matchFailure('playing');
    const made = isAtWork(target, written.nodeId) ? frameLook(target, written.nodeId, 'out') : null;
    return {
      ok: true,
      nodeId: written.nodeId,
      before: lookGap(written.frame, look),
      ...(made && { after: lookGap(made, look) }),
      ...(skin && 'error' in skin && { problem: 'noFace' }),
    };
  } finally {
    useMatch.setState({ busy: false });
  }
}

/** The same as `autoBalanceNow`, once the viewer has the frame. */
export async function autoBalanceShown(): Promise<BalanceOutcome> {
  const target = colorTargetId();
  const isShown = await waitForFrame();
  if (colorTargetId() !== target) return matchFailure('noTarget');
  return isShown ? autoBalanceNow() : matchFailure('playing');
}

/** Evens out light and colours without a reference, in a node of its own that stands before the match. */
export function autoBalanceNow(): BalanceOutcome {
  const target = colorTargetId();
  if (target === null) return matchFailure('noTarget');
  if (!isInView(target)) return matchFailure('playing');
  const layers = colorOf(target)?.layers ?? [];
  const match = layers.findIndex(isMatch);
  const matched = layers[match];
  let written = null as Written | null;
  inOneStep(() => {
    const before = matched ? frameLook(target, matched.id, 'in') : null;
    written = writeNode(target, {
      isIt: (layer) => layer.match?.ref === AUTO_REF,
      after: layers[matched ? match - 1 : layers.length - 1]?.id ?? null,
      name: get().lang === 'ar' ? 'ظبط تلقائي' : 'Auto balance',
      mark: { ref: AUTO_REF, what: 'both' },
      result: autoBalance,
    });
    if (written && matched && before) keepMatch(target, matched, before);
  });
  return written ? { ok: true, nodeId: written.nodeId } : matchFailure('playing');
}

/**
 * Makes a match again when another frame than `before` reaches it. The result looks as it did: a match is right only
 * for the frame that it was made for.
 */
function keepMatch(target: string, { id, grade, match }: ColorLayer, before: LookStats): void {
  const now = frameLook(target, id, 'in');
  if (!now || lookGap(before, now) === 0) return;
  const { curves, saturation } = grade;
  const had = measureLook(asRgba(applyMatch(before.sample, { ...curves, saturation })));
  const what = MATCH_PARTS.find((part) => part === match?.what);
  updateColorLayer(target, id, (layer) => setResult(layer, matchLook(now, had, what)));
}
