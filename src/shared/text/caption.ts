/** Captions whose words appear as they are spoken. */

import type { Clip } from '../project.ts';

/** Times are caption time: seconds on the clip's own clock, so a cut leaves every word where it is heard. */
export type CaptionWord = {
  /** With its punctuation. */
  text: string;
  start: number;
  end: number;
  /** Chosen as the big word of its page. */
  hero?: boolean;
};

export type Caption = {
  template: string;
  /** As they are spoken. */
  words: CaptionWord[];
  accent: string;
  accent2: string;
  /** The most words that are shown together. */
  maxWords: number;
  /** Latin words are drawn in capitals. */
  uppercase: boolean;
  /** Size of a hero word, as a share of the font size. */
  heroScale: number;
  /** The font of hero words; '' is the caption's own. */
  heroFont: string;
  /** It has a shadow just where that is on. Earlier versions drew some looks with one in any case. */
  shadowAsSet?: true;
};

/** The caption time at timeline second `t`. */
export function captionTime({ offset, start }: Pick<Clip, 'offset' | 'start'>, t: number): number {
  return offset + (t - start);
}

/** The stretch of caption time that a clip shows. */
export function captionSpan({ offset, duration }: Pick<Clip, 'offset' | 'duration'>): [from: number, to: number] {
  return [offset, offset + duration];
}

export function captionText(words: readonly CaptionWord[]): string {
  return words.map((word) => word.text).join(' ');
}
