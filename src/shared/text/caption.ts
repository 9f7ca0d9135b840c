/** Captions whose words appear as they are spoken. */

export type CaptionWord = {
  text: string;
  /** Seconds on the clip's own clock. */
  start: number;
  end: number;
  hero?: boolean;
};

export type Caption = {
  template: string;
  words: CaptionWord[];
  accent: string;
  accent2: string;
  maxWords: number;
  uppercase: boolean;
  heroScale: number;
  heroFont: string;
};
