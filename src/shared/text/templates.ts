/** Text templates: looks with their motion that can be put on any words, in a frame of any size. */

import type { ClipAnim } from '../motion/anims.ts';
import type { Clip } from '../project.ts';
import type { Lang } from '../ui.ts';
import { BUILTIN_TEMPLATES } from './builtinTemplates.ts';
import type { TextStyle } from './style.ts';

export const TEMPLATE_GROUPS = [
  'title',
  'basic',
  'bold',
  'box',
  'neon',
  'gradient',
  'retro',
  'elegant',
  'social',
] as const;
export type TemplateGroup = (typeof TEMPLATE_GROUPS)[number];

export type TextTemplate = {
  id: string;
  group: TemplateGroup;
  name: Record<Lang, string>;
  /** The first one that is installed is used. */
  fonts: readonly string[];
  /** Font size, as a share of the frame's height. */
  size: number;
  /** How far the text stands below the middle of the frame, as a share of its height. */
  y: number;
  look: Partial<TextStyle>;
  /** Width of the outline, as a share of the font size. Templates from before it was kept have only the look's pixels. */
  stroke?: number;
  anim?: ClipAnim;
  /** Seconds that a new text lasts. */
  duration?: number;
  /** Stands there until other words are typed. */
  sample?: string;
};

/** The look of captions and subtitles that are written as plain texts. */
export const PLAIN_TEXT: TextTemplate = {
  ...BUILTIN_TEMPLATES.find(({ id }) => id === 'basic-caption')!,
  name: { ar: 'نص عادي', en: 'Plain text' },
};

/** The ready templates on offer. The built-in ones aren't: they stay for older projects that name them. */
export const TEXT_TEMPLATES: readonly TextTemplate[] = [];

export function textTemplate(id: string, mine: readonly TextTemplate[] = []): TextTemplate | undefined {
  return [PLAIN_TEXT, ...mine, ...TEXT_TEMPLATES, ...BUILTIN_TEMPLATES].find((template) => template.id === id);
}

export function pickableTemplates(mine: readonly TextTemplate[]): TextTemplate[] {
  return [PLAIN_TEXT, ...mine.filter(({ id }) => id !== PLAIN_TEXT.id)];
}

export function templateFont({ fonts }: TextTemplate, installed: (family: string) => boolean): string {
  return fonts.find(installed) ?? 'system-ui';
}

const SMALLEST_FONT = 12;
const HOLLOW = 'rgba(0,0,0,0)';

/** What a look starts from. */
const PLAIN = {
  strokeWidth: 0,
  shadow: false,
  bgColor: null,
  spacing: 0,
  caps: false,
  box: 'round',
  italic: false,
  align: 'center',
  lineHeight: 1.2,
} satisfies Partial<TextStyle>;

/** Words in the template's look. What the look doesn't set is as in `base`. */
export function templateStyle(
  { look, size, stroke }: TextTemplate,
  frameHeight: number,
  font: string,
  content: string,
  base: TextStyle,
): TextStyle {
  const { fill2: _, glow: __, drop: ___, outline2: ____, ...others } = base;
  const wanted = size * frameHeight;
  const fontSize = Math.max(SMALLEST_FONT, Math.round(wanted));
  const style: TextStyle = { ...others, ...PLAIN, ...look, fontFamily: font, fontSize, content };
  if (stroke) style.strokeWidth = Math.max(1, Math.round(stroke * fontSize));
  else if (look.color === HOLLOW && !look.strokeWidth) style.strokeWidth = Math.max(2, Math.round(wanted * 0.03));
  else if (look.strokeColor && look.strokeWidth === 0) style.strokeWidth = Math.max(1, Math.round(wanted * 0.02));
  return style;
}

type TextClip = Pick<Clip, 'transform' | 'anim' | 'duration'> & { text: TextStyle };

export function templateFromClip(
  name: string,
  { text, transform, anim, duration }: TextClip,
  frameHeight: number,
): TextTemplate {
  const { content, fontFamily, fontSize, stretch: _, ...look } = text;
  const chance = Math.random().toString(36).slice(2, 6).padEnd(4, '0');
  return {
    id: `mine-${Date.now().toString(36)}-${chance}`,
    group: 'basic',
    name: { ar: name, en: name },
    fonts: [fontFamily, 'system-ui'],
    size: fontSize / Math.max(1, frameHeight),
    y: transform.y / Math.max(1, frameHeight),
    look,
    ...(look.strokeWidth > 0 && { stroke: look.strokeWidth / fontSize }),
    ...(anim && { anim }),
    duration: Math.round(duration * 100) / 100,
    sample: content,
  };
}
