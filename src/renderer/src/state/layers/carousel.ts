/** Carousels: adding them, their cards and their looks. */

import { type Carousel, DEFAULT_CAROUSEL, MAX_ITEMS, TURN_PROPS } from '#shared/layers/carousel.ts';
import { carouselPreset } from '#shared/layers/carouselPresets.ts';
import { videoUnder } from '#shared/layers/person.ts';
import { keyIndexAt } from '#shared/motion/keyframes.ts';
import { listOf } from '#shared/motion/keyPaths.ts';
import { type Clip, DEFAULT_TRANSFORM, type Project } from '#shared/project.ts';
import { texts } from '#window/i18n/texts/index.ts';
import { get } from '../core.ts';
import { inOneStep } from '../history.ts';
import { addOverlay } from '../text/texts.ts';
import { editWhole } from '../timeline/clips.ts';
import { editRecord } from '../timeline/editRecord.ts';
import { toggleKey } from '../timeline/keys.ts';
import { playheadKeyTime } from '../timeline/propValues.ts';
import { setBehind } from './person.ts';

/** Seconds. */
const NEW_LENGTH = 6;

/** The media items that can be on cards. */
export function carouselItems({ assets }: Pick<Project, 'assets'>, media: string[]): string[] {
  return media.filter((id) => assets[id] && assets[id].kind !== 'audio').slice(0, MAX_ITEMS);
}

/** Adds a carousel; returns its id, or null when there is nothing to put on cards. */
export function addCarouselClip(media: string[], style = 'cylinder'): string | null {
  const { lang, project } = get();
  const items = carouselItems(project, media);
  if (!items.length) return null;
  const look = { carousel: { ...DEFAULT_CAROUSEL, items }, transform: { ...DEFAULT_TRANSFORM } };
  putCarouselPreset(look, style);
  return addOverlay(() => ({ name: texts(lang)('carousel'), duration: NEW_LENGTH, ...look }));
}

/** What a carousel keeps when it gets another ready style. */
const KEPT = ['items', 'reflect', 'glow', 'glowColor', 'around'] as const;

/** Puts a ready style on a clip that is being edited. */
export function putCarouselPreset(clip: Pick<Clip, 'carousel' | 'transform'>, style: string): void {
  const preset = carouselPreset(style);
  const { carousel } = clip;
  if (!preset || !carousel) return;
  const kept = Object.fromEntries(KEPT.filter((field) => field in carousel).map((field) => [field, carousel[field]]));
  clip.carousel = { ...DEFAULT_CAROUSEL, ...preset.data, ...kept };
  clip.transform.rotation = preset.rotation ?? 0;
}

export function applyCarouselPreset(id: string, style: string): void {
  editWhole(id, (clip) => putCarouselPreset(clip, style));
}

/** Changes how a carousel looks and moves; what has keyframes gets one at the playhead. */
export function updateCarousel(id: string, patch: Partial<Carousel>, history = true): void {
  editRecord(id, 'carousel', patch, history);
}

/**
 * Makes the far cards pass behind the person of the video under the carousel, or ends that. False when there is no such
 * video.
 */
export function setCarouselAround(id: string, on: boolean): boolean {
  const { project } = get();
  const layer = project.clips[id];
  if (!layer?.carousel) return false;
  const target = layer.behind?.target ?? videoUnder(project, layer);
  if (on && !target) return false;
  inOneStep(() => {
    setBehind(id, on ? target : null);
    editWhole(id, ({ carousel }) => {
      if (on) carousel!.around = true;
      else delete carousel!.around;
    });
  });
  return true;
}

/** Puts other media on the cards; a carousel is never left without any. */
function putItems(id: string, change: (items: string[]) => string[]): void {
  editWhole(id, ({ carousel }) => {
    const items = carousel ? change([...carousel.items]) : [];
    if (carousel && items.length) carousel.items = items;
  });
}

export function setCarouselItems(id: string, media: string[]): void {
  putItems(id, () => carouselItems(get().project, media));
}

/** Swaps a card with the one before (-1) or after it (1). */
export function moveCarouselItem(id: string, index: number, by: -1 | 1): void {
  putItems(id, (items) => {
    const [card, other] = [items[index], items[index + by]];
    return card && other ? items.with(index, other).with(index + by, card) : items;
  });
}

export function removeCarouselItem(id: string, index: number): void {
  putItems(id, (items) => items.filter((_, i) => i !== index));
}

/**
 * Adds the missing keyframes at the playhead for what turning by hand changes, as one step. Returns how many were
 * missing.
 */
export function keyCarouselView(id: string): number {
  const { project } = get();
  const clip = project.clips[id];
  if (!clip?.carousel) return 0;
  const s = playheadKeyTime(clip);
  const missing = TURN_PROPS.filter((prop) => keyIndexAt(listOf(clip, prop) ?? [], s, project.fps) < 0);
  inOneStep(() => {
    for (const prop of missing) toggleKey(id, prop);
  });
  return missing.length;
}
