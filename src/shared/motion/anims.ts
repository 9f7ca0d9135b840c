/** In and out animations: how a clip arrives and leaves without keyframes. */

export type AnimSlot = {
  id: string;
  /** Seconds at that end of the clip. */
  duration: number;
  /** Square size of the reveals, as a share. */
  cell?: number;
  dir?: string;
  soft?: number;
};

export type ClipAnim = { in?: AnimSlot | null; out?: AnimSlot | null };
