/** What the user keeps of brands for every project: their kits, and the colours picked lately. */

import { create } from 'zustand';
import { all, amount, colour, key, list, oneOf, orNull, record, text } from '#shared/shape.ts';
import { dataFile } from '../dataFile.ts';

export type BrandKit = {
  id: string;
  name: string;
  /** The first is the main one. */
  colors: string[];
  headFont: string;
  bodyFont: string;
  /** The path of a picture. */
  logo: string | null;
  corner: 'tl' | 'tr' | 'bl' | 'br';
  /** Its width, as a share of the frame's. */
  logoSize: number;
  /** Its distance from the frame's sides, as a share of the shorter one. */
  logoMargin: number;
};

type Brands = {
  kits: BrandKit[];
  /** The id of the kit in use. */
  active: string | null;
  /** Colours picked from reference pictures, the newest first. */
  picked: string[];
};

const NO_BRANDS: Brands = { kits: [], active: null, picked: [] };

const KIT = record<BrandKit>(
  {
    id: key,
    ...all(text, 'name', 'headFont', 'bodyFont'),
    colors: list(colour),
    logo: orNull(text),
    corner: oneOf('tl', 'tr', 'bl', 'br'),
    ...all(amount, 'logoSize', 'logoMargin'),
  },
  {},
  {
    id: undefined,
    name: '',
    colors: [],
    headFont: 'system-ui',
    bodyFont: 'system-ui',
    logo: null,
    corner: 'tr',
    logoSize: 0.14,
    logoMargin: 0.04,
  },
);
const BRANDS = record<Brands>({ kits: list(KIT), active: orNull(key), picked: list(colour) }, {}, NO_BRANDS);

export const useBrand = create<Brands & { loaded: boolean }>()(() => ({ ...NO_BRANDS, loaded: false }));

const file = dataFile('brands', BRANDS, NO_BRANDS, (brands) => useBrand.setState({ ...brands, loaded: true }));

export const loadBrands = file.load;

const PICKED = 8;

export function rememberPicked(color: string): void {
  file.change((brands) => ({
    ...brands,
    picked: [color, ...brands.picked.filter((other) => other !== color)].slice(0, PICKED),
  }));
}
