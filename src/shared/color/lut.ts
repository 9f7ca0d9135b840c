/** Colour lookup tables: reading, writing and sampling them. */

export type LutData = {
  /** Points per axis. */
  size: number;
  /** size³ RGB triples, red varying fastest, then green, then blue. */
  data: Float32Array;
};
