/** The cards of a clip: the groups that its sections stand in, what each says when it is shut, and which one is open. */

import {
  ArrowLeftRight,
  Crosshair,
  Eraser,
  Gauge,
  type LucideIcon,
  Move,
  Scan,
  Sparkles,
  Type,
  Volume2,
} from 'lucide-react';
import { traitsOf } from '#shared/layers/kind.ts';
import type { Clip, ClipKind } from '#shared/project.ts';
import { startOfText } from '#shared/text/letters.ts';
import type { Lookup, TextKey } from '#window/i18n/index.ts';
import { type EditorState, get, set } from '#window/state/store.ts';
import { percentText, twoDecimals } from '../parts/controls/numbers.ts';

type Card = {
  icon: LucideIcon;
  title: TextKey;
  /** What is inside. */
  line: TextKey;
  /** The present setting in a word or two. */
  summary: (clip: Clip, t: Lookup) => string;
};

/** How many letters of a text its summary shows. */
const SHOWN_LETTERS = 18;

function firstWords(text: string): string {
  const start = startOfText(text, SHOWN_LETTERS);
  if (start === text) return text;
  const end = text[start.length] === ' ' ? start.length : start.lastIndexOf(' ');
  return `${end > 0 ? start.slice(0, end) : start}…`;
}

function joinNames(t: Lookup, ...names: (TextKey | false | null | undefined)[]): string {
  return names.flatMap((name) => (name ? t(name) : [])).join(' + ') || t('animNone');
}

export const INSPECTOR_CARDS = {
  write: {
    icon: Type,
    title: 'tabWrite',
    line: 'foldLine_write',
    summary: (clip) => {
      if (!clip.text || !traitsOf(clip).lettered) return '';
      return firstWords(clip.text.content.replace(/\s+/g, ' ').trim());
    },
  },
  basic: {
    icon: Move,
    title: 'tabBasic',
    line: 'foldLine_basic',
    summary: ({ transform }) => `${percentText(transform.scale)} · ${Math.round(transform.rotation)}°`,
  },
  motion: {
    icon: Sparkles,
    title: 'tabMotion',
    line: 'foldLine_motion',
    summary: ({ anim, keys }, t) =>
      joinNames(
        t,
        anim?.in && 'foldIn',
        anim?.out && 'foldOut',
        Object.values(keys ?? {}).some((list) => list.length) && 'foldKeys',
      ),
  },
  mask: {
    icon: Scan,
    title: 'tabMask',
    line: 'foldLine_mask',
    summary: ({ masks }, t) => (masks?.length ? String(masks.length) : t('animNone')),
  },
  track: {
    icon: Crosshair,
    title: 'tabTrack',
    line: 'foldLine_track',
    summary: ({ lock, follow }, t) => t(lock ? 'lockOn' : follow ? 'foldOn' : 'animNone'),
  },
  cutout: {
    icon: Eraser,
    title: 'tabCutout',
    line: 'foldLine_cutout',
    summary: ({ chroma, cutout, flash }, t) =>
      joinNames(t, chroma && 'foldChroma', cutout && 'foldCutout', flash && 'foldFlash'),
  },
  transition: {
    icon: ArrowLeftRight,
    title: 'tabTransition',
    line: 'foldLine_transition',
    summary: ({ transitionIn }, t) => t(transitionIn ? `tr_${transitionIn.id}` : 'animNone'),
  },
  speed: {
    icon: Gauge,
    title: 'tabSpeed',
    line: 'foldLine_speed',
    summary: ({ ramp, speed }, t) => (ramp?.length ? t('foldRamp') : `${twoDecimals(speed)}x`),
  },
  sound: {
    icon: Volume2,
    title: 'tabSound',
    line: 'foldLine_sound',
    summary: ({ muted, volume }, t) => (muted ? t('mute') : percentText(volume)),
  },
} as const satisfies Record<string, Card>;

export type CardId = keyof typeof INSPECTOR_CARDS;

/** The cards that each kind of clip can have, in their order. */
export const CARDS_BY_KIND: Record<ClipKind, readonly CardId[]> = {
  text: ['write', 'basic', 'motion', 'mask', 'track'],
  audio: ['sound', 'speed'],
  video: ['basic', 'motion', 'mask', 'track', 'cutout', 'transition', 'speed', 'sound'],
  image: ['basic', 'motion', 'mask', 'track', 'cutout', 'transition'],
  adjust: [],
};

/** The open card of a clip that has these cards: the one remembered for its kind, or the first; "all" opens them all. */
export function openCard(state: EditorState, { kind }: Clip, cards: readonly CardId[]): CardId | 'all' | undefined {
  const remembered = state.inspectorTab[kind];
  if (state.inspectorAll || remembered === 'all') return 'all';
  return cards.find((card) => card === remembered) ?? cards[0];
}

/** The tools on the viewer that end when their card is left. */
const TOOLS: readonly { card: CardId; off: Partial<EditorState> }[] = [
  { card: 'mask', off: { maskEdit: null, maskDraw: null } },
  { card: 'track', off: { drawingBox: null } },
  { card: 'cutout', off: { chromaView: false, pickingChroma: false, pickingObject: null } },
];

/** Opens a card and shuts the others. */
export function pickCard({ kind }: Clip, card: CardId | 'all'): void {
  set({ inspectorAll: false, inspectorTab: { ...get().inspectorTab, [kind]: card } });
  for (const tool of TOOLS) if (card !== 'all' && card !== tool.card) set(tool.off);
}
