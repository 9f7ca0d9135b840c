/** The folding cards of the text tab, from top to bottom: one row a gallery. */

import { Captions, FileText, Frame, GlassWater, type LucideIcon, Type } from 'lucide-react';
import type { ComponentType } from 'react';
import type { TextKey } from '#window/i18n/index.ts';
import { PhotoFrameGallery } from '../../photoFrame/PhotoFrameGallery.tsx';
import { CaptionTemplates } from './CaptionTemplates.tsx';
import { GlassCard } from './GlassCard.tsx';
import { SrtPanel } from './SrtPanel.tsx';
import { TextTemplates } from './TextTemplates.tsx';

type Card = {
  /** Under this the window remembers that it was folded. */
  id: string;
  icon: LucideIcon;
  tint: string;
  title: TextKey;
  line: TextKey;
  Body: ComponentType;
};

export const CARDS: readonly Card[] = [
  { id: 'templates', icon: Type, tint: '#e0a437', title: 'tplTitle', line: 'cardLine_templates', Body: TextTemplates },
  { id: 'frames', icon: Frame, tint: '#c06bff', title: 'mgFrames', line: 'cardLine_frames', Body: PhotoFrameGallery },
  {
    id: 'captions',
    icon: Captions,
    tint: '#c06bff',
    title: 'motionCaptions',
    line: 'cardLine_captions',
    Body: CaptionTemplates,
  },
  { id: 'glass', icon: GlassWater, tint: '#2fc4b2', title: 'glass', line: 'cardLine_glass', Body: GlassCard },
  { id: 'srt', icon: FileText, tint: '#5b8cff', title: 'srtTitle', line: 'cardLine_srt', Body: SrtPanel },
];
