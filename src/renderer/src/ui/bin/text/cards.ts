/** The folding cards of the text tab, from top to bottom: one row a gallery. */

import {
  AppWindow,
  AudioWaveform,
  Box,
  Captions,
  ChartColumn,
  FileText,
  Frame,
  GlassWater,
  Hash,
  type LucideIcon,
  MessagesSquare,
  Newspaper,
  PanelBottom,
  Type,
  Waves,
} from 'lucide-react';
import type { ComponentType } from 'react';
import type { TextKey } from '#window/i18n/index.ts';
import { PhotoFrameGallery } from '../../photoFrame/PhotoFrameGallery.tsx';
import { type GalleryGroup, MgGallery } from '../pieces/MgGallery.tsx';
import { CaptionTemplates } from './CaptionTemplates.tsx';
import { GlassCard } from './GlassCard.tsx';
import { SrtPanel } from './SrtPanel.tsx';
import { Text3DCard } from './Text3DCard.tsx';
import { TextTemplates } from './TextTemplates.tsx';

/**
 * Body is rendered without props, so whatever a card needs, such as the group of its gallery, has
 * to be bound into it beforehand.
 */
type Card = {
  /** The name under which the window remembers that it is folded. */
  id: string;
  icon: LucideIcon;
  /**
   * A CSS colour that doesn't identify a card: 'ui' and 'charts' share #3f8cff.
   */
  tint: string;
  /**
   * Title and line are translation keys instead of finished words, because the table is built
   * once, when the module loads.
   */
  title: TextKey;
  line: TextKey;
  Body: ComponentType;
};

/** A gallery of generated pieces. */
function pieceCard(group: GalleryGroup, card: Omit<Card, 'Body'>): Card {
  // Made once for a card, at load, so Body stays the same function from render to render. An arrow
  // made anew during rendering would be another component to React, which would unmount the
  // gallery and lose its state.
  return { ...card, Body: () => MgGallery({ group }) };
}

/** Every group of pieces has its gallery: the compiler names one that lacks it. */
const PIECE_CARDS: Record<GalleryGroup, Card> = {
  ui: pieceCard('ui', { id: 'ui', icon: AppWindow, tint: '#3f8cff', title: 'uiPieces', line: 'cardLine_ui' }),
  lower: pieceCard('lower', {
    id: 'lower',
    icon: PanelBottom,
    tint: '#7b5cff',
    title: 'mgLower',
    line: 'cardLine_lower',
  }),
  counter: pieceCard('counter', {
    id: 'counters',
    icon: Hash,
    tint: '#23b58a',
    title: 'mgCounters',
    line: 'cardLine_counters',
  }),
  social: pieceCard('social', {
    id: 'social',
    icon: MessagesSquare,
    tint: '#ff4f8b',
    title: 'mgSocial',
    line: 'cardLine_social',
  }),
  chart: pieceCard('chart', {
    id: 'charts',
    icon: ChartColumn,
    tint: '#3f8cff',
    title: 'mgCharts',
    line: 'cardLine_charts',
  }),
  article: pieceCard('article', {
    id: 'article',
    icon: Newspaper,
    tint: '#e0a437',
    title: 'mgArticle',
    line: 'cardLine_article',
  }),
  bg: pieceCard('bg', { id: 'bgs', icon: Waves, tint: '#2fc4b2', title: 'mgBg', line: 'cardLine_bg' }),
  wave: pieceCard('wave', {
    id: 'waves',
    icon: AudioWaveform,
    tint: '#ff8a1f',
    title: 'mgWave',
    line: 'cardLine_waves',
  }),
};

/**
 * These two are taken out because they stand below the photo frames. The rest keeps the order in
 * which PIECE_CARDS is written, from ui to article, and a group added there joins that run without
 * a change to the list below.
 */
const { bg, wave, ...pieces } = PIECE_CARDS;

/**
 * Ids have to stay distinct, or two cards would share one remembered fold. They aren't the group
 * names: the group 'counter' has the id 'counters'.
 */
export const TEXT_CARDS: readonly Card[] = [
  { id: 'templates', icon: Type, tint: '#e0a437', title: 'tplTitle', line: 'cardLine_templates', Body: TextTemplates },
  ...Object.values(pieces),
  { id: 'frames', icon: Frame, tint: '#c06bff', title: 'mgFrames', line: 'cardLine_frames', Body: PhotoFrameGallery },
  bg,
  wave,
  {
    id: 'captions',
    icon: Captions,
    tint: '#c06bff',
    title: 'motionCaptions',
    line: 'cardLine_captions',
    Body: CaptionTemplates,
  },
  { id: 'glass', icon: GlassWater, tint: '#2fc4b2', title: 'glass', line: 'cardLine_glass', Body: GlassCard },
  { id: 'text3d', icon: Box, tint: '#ffb53d', title: 'text3d', line: 'cardLine_text3d', Body: Text3DCard },
  { id: 'srt', icon: FileText, tint: '#5b8cff', title: 'srtTitle', line: 'cardLine_srt', Body: SrtPanel },
];
