/** The user's brand kits (colours, fonts and a logo) and the colours picked lately, for every project. */

import { nanoid } from 'nanoid';
import { create } from 'zustand';
import { shorterSide } from '#shared/geometry.ts';
import { fitSize } from '#shared/motion/clipTime.ts';
import { type Clip, type Project, projectDuration, type Transform } from '#shared/project.ts';
import { all, amount, colour, idOrName, list, oneOf, orNull, record, text, uniqueList } from '#shared/shape.ts';
import { get, isStillShown } from '../core.ts';
import { dataFile } from '../dataFile.ts';
import { edit, inOneStep } from '../history.ts';
import { setGlassLogo } from '../layers/glass.ts';
import { makeWayFor } from '../layers/makeWay.ts';
import { updateText } from '../text/texts.ts';
import { updateClip } from '../timeline/clips.ts';
import { addAssetClip } from '../timeline/tracks.ts';
import { importPaths } from './media.ts';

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

const NEW_KIT = {
  colors: ['#ff7a3d', '#111111', '#ffffff'],
  headFont: 'system-ui',
  bodyFont: 'system-ui',
  logo: null,
  corner: 'tr',
  logoSize: 0.14,
  logoMargin: 0.04,
} satisfies Partial<BrandKit>;

const KIT_SHAPE = record<BrandKit>(
  {
    id: idOrName,
    ...all(text, 'name', 'headFont', 'bodyFont'),
    colors: list(colour),
    logo: orNull(text),
    corner: oneOf('tl', 'tr', 'bl', 'br'),
    ...all(amount, 'logoSize', 'logoMargin'),
  },
  {},
  { ...NEW_KIT, id: undefined, name: '', colors: [] },
);
const BRANDS_SHAPE = record<Brands>(
  { kits: uniqueList(KIT_SHAPE), active: orNull(idOrName), picked: list(colour) },
  {},
  NO_BRANDS,
);

export const useBrand = create<Brands & { loaded: boolean }>()(() => ({ ...NO_BRANDS, loaded: false }));

const file = dataFile('brands', BRANDS_SHAPE, NO_BRANDS, (brands) => useBrand.setState({ ...brands, loaded: true }));

export const loadBrands = file.load;

const PICKED = 8;

export function rememberPicked(color: string): void {
  file.change((brands) => ({
    ...brands,
    picked: [color, ...brands.picked.filter((other) => other !== color)].slice(0, PICKED),
  }));
}

export function activeBrand({ kits, active } = useBrand.getState()): BrandKit | null {
  return kits.find(({ id }) => id === active) ?? null;
}

/** Adds a kit, which is in use from now on; returns its id. */
export function addBrand(name: string): string {
  const kit: BrandKit = { ...NEW_KIT, id: nanoid(8), name: name.trim() || 'Brand' };
  file.change((brands) => ({ ...brands, kits: [...brands.kits, kit], active: kit.id }));
  return kit.id;
}

export function updateBrand(id: string, patch: Partial<BrandKit>): void {
  changeKit(id, (kit) => ({ ...kit, ...patch }));
}

function changeKit(id: string, change: (kit: BrandKit) => BrandKit): void {
  file.change((brands) => ({ ...brands, kits: brands.kits.map((kit) => (kit.id === id ? change(kit) : kit)) }));
}

export function removeBrand(id: string): void {
  file.change((brands) => {
    const kits = brands.kits.filter((kit) => kit.id !== id);
    return { ...brands, kits, active: brands.active === id ? (kits[0]?.id ?? null) : brands.active };
  });
}

export function setActiveBrand(id: string): void {
  file.change((brands) => ({ ...brands, active: id }));
}

export const MAX_COLORS = 12;

/** An index past the end adds the colour; null removes the one that is there. */
export function setBrandColor(id: string, index: number, color: string | null): void {
  changeKit(id, (kit) => ({
    ...kit,
    colors: kit.colors.toSpliced(index, 1, ...(color === null ? [] : [color])).slice(0, MAX_COLORS),
  }));
}

/** Texts smaller than this count as body text, larger ones as headings: a share of the frame's height. */
const BODY = 0.06;

/** Sets a text's font and colour to those of the brand in use; false without one, or for a clip without text. */
export function applyBrandToText(clipId: string, role?: 'head' | 'body'): boolean {
  const kit = activeBrand();
  const { clips, height } = get().project;
  const style = clips[clipId]?.text;
  if (!kit || !style) return false;
  const isBody = (role ?? (style.fontSize < BODY * height ? 'body' : 'head')) === 'body';
  const fontFamily = isBody ? kit.bodyFont : kit.headFont;
  updateText(clipId, { fontFamily, color: kit.colors[0] ?? style.color, fill2: null });
  return true;
}

/** The logo's place, in a corner of the frame. */
function logoPlace(frame: Project, { assetId = '' }: Clip, kit: BrandKit): Pick<Transform, 'x' | 'y' | 'scale'> {
  const asset = frame.assets[assetId];
  const base = fitSize(frame, asset?.width, asset?.height);
  const scale = (kit.logoSize * frame.width) / base.width;
  const margin = kit.logoMargin * shorterSide(frame);
  const away = (side: number, size: number) => side / 2 - margin - (size * scale) / 2;
  const [down, across] = kit.corner;
  return {
    scale,
    x: Math.round((across === 'l' ? -1 : 1) * away(frame.width, base.width)),
    y: Math.round((down === 't' ? -1 : 1) * away(frame.height, base.height)),
  };
}

/** The length of a logo on an empty timeline, in seconds. */
const ALONE = 5;

/** Imports the logo of a brand; null when it has none, or another sequence was opened meanwhile. */
async function importLogo({ logo }: BrandKit): Promise<string | null> {
  const opened = get().project;
  const [assetId = null] = logo ? await importPaths([logo]) : [];
  return isStillShown(opened) ? assetId : null;
}

/** Puts the logo of the brand in use on a glass panel. */
export async function putBrandLogo(clipId: string): Promise<void> {
  const kit = activeBrand();
  const asset = kit && (await importLogo(kit));
  if (asset) setGlassLogo(clipId, { asset });
}

/** Puts the logo of the brand in use over the whole film; returns the clip's id, or null when there is no logo. */
export async function addBrandLogo(): Promise<string | null> {
  const kit = activeBrand();
  const assetId = kit && (await importLogo(kit));
  if (!assetId) return null;
  const { project } = get();

  let id: string | null = null;
  inOneStep(() => {
    id = addAssetClip(assetId, { newTrack: 'top', time: 0 });
    const clip = get().project.clips[id ?? ''];
    if (!clip) return;
    updateClip(clip.id, {
      name: `${kit.name} logo`,
      duration: Math.max(1 / project.fps, projectDuration(project) || ALONE),
      transform: { ...clip.transform, ...logoPlace(get().project, clip, kit) },
    });
    edit((draft) => makeWayFor(draft, [draft.clips[clip.id]!]));
  });
  return id;
}
