/** Stretching Arabic words by their joints (kashida). */

export type TextStretch = {
  /** How much a stretched word grows, as a share of the font size. */
  amount: number;
  /** Progress, 0 (natural) to 1 (full). */
  p: number;
  ease: 'linear' | 'easy' | 'out' | 'bounce';
  bounce: number;
  delay: number;
  grow: 'right' | 'center' | 'left';
  words: 'all' | 'longest';
  /** Chosen stretch point by word index. */
  picks?: Record<number, number>;
};
