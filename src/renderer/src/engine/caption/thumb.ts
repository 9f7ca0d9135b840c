/** Draws small pictures of the caption looks, for galleries. */

import { newClip } from '#shared/project.ts';
import type { Caption } from '#shared/text/caption.ts';
import { captionTemplate, defaultCaption } from '#shared/text/captionTemplates.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import type { Lang } from '#shared/ui.ts';
import { defaultCaptionFont, heroFontFor } from '../fonts.ts';
import { CaptionCanvas } from './CaptionCanvas.ts';

const SAMPLES: Record<Lang, string[]> = { ar: ['كل', 'كلمة', 'بوقتها'], en: ['every', 'word', 'counts'] };

/** Pixels. */
const WIDTH = 680;
const FONT_SIZE = 64;
/** The duration of each word in seconds, and the moments within one at which the looks are seen best. */
const WORD = 0.5;
const LIT = 0.32;
const ARRIVED = 0.48;

/** A saved look; its stroke is a share of the font size. */
type SavedLook = Omit<Caption, 'words'> &
  Pick<TextStyle, 'fontFamily' | 'strokeColor' | 'color' | 'bold' | 'italic' | 'shadow'> & { stroke: number };

const known = new Map<string, string>();

/** Returns the picture of a look as a data URL. It is cached by key, language and words. */
export function captionThumb(key: string, lang: Lang, template: string, saved?: SavedLook, sample?: string[]): string {
  const cacheKey = `${key}:${lang}:${sample?.join(' ') ?? ''}`;
  const picture = known.get(cacheKey) ?? drawThumb(template, sample ?? SAMPLES[lang], saved);
  known.set(cacheKey, picture);
  return picture;
}

function drawThumb(id: string, sample: string[], saved?: SavedLook): string {
  const { color, shadow, stroke, hero } = captionTemplate(id);
  const words = sample.map((text, i) => ({ text, start: i * WORD, end: (i + 1) * WORD }));
  const look = saved ?? { color, shadow, stroke, fontFamily: defaultCaptionFont(), strokeColor: '#000000' };
  const { accent, accent2, uppercase, heroScale, heroFont } = saved ?? {
    ...defaultCaption(id, []),
    heroFont: heroFontFor(hero?.font ?? 'same'),
  };
  const clip = newClip({
    ...{ kind: 'text', name: '', trackId: '', start: 0, duration: words.length * WORD + 1.5 },
    text: {
      ...DEFAULT_TEXT,
      ...{ color: look.color, shadow: look.shadow, fontFamily: look.fontFamily, strokeColor: look.strokeColor },
      ...(saved && { bold: saved.bold, italic: saved.italic }),
      content: sample.join(' '),
      fontSize: FONT_SIZE,
      strokeWidth: Math.round(FONT_SIZE * look.stroke),
    },
    caption: {
      ...{ template: id, words, accent, accent2, uppercase, heroScale, heroFont },
      maxWords: Math.max(3, words.length),
    },
  });
  const last = words.length - 1;
  const t = hero ? last * WORD + ARRIVED : Math.max(0, last - 1) * WORD + LIT;
  const caption = new CaptionCanvas();
  caption.render(clip, t, WIDTH);
  return caption.canvas.toDataURL();
}
