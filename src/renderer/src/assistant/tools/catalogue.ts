/** What there is to choose from: effects, ready looks and icons. */

import type { EFFECT_KINDS } from '#shared/assistant/rows/catalogue.ts';
import { CAROUSEL_PRESETS } from '#shared/layers/carouselPresets.ts';
import { GLASS_PRESETS } from '#shared/layers/glassPresets.ts';
import { SPLIT_LAYOUTS } from '#shared/layers/split.ts';
import { MATERIALS_3D, MOTIONS_3D } from '#shared/layers/text3d.ts';
import { ANIM_PRESETS } from '#shared/motion/anims.ts';
import { EASES } from '#shared/motion/easing.ts';
import { MOTION_PRESETS } from '#shared/motion/motionPresets.ts';
import { clamp } from '#shared/numbers.ts';
import { UI_KINDS } from '#shared/pieces/kinds.ts';
import { CAPTION_TEMPLATES } from '#shared/text/captionTemplates.ts';
import { hasRecipe } from '#window/engine/icons/recipes.ts';
import { ICON_NAMES, iconSearchNames } from '#window/engine/icons/shapes.ts';
import { useTpl } from '#window/state/store.ts';
import { SOUNDS } from '../sounds.ts';
import { entry, fail, numOr, type Tools } from '../tool.ts';

/** By the names under which models ask for them. */
const CATALOGUES: Readonly<Record<(typeof EFFECT_KINDS)[number], () => unknown>> = {
  captions: () => CAPTION_TEMPLATES.map(({ id, mode, hero }) => ({ id, mode, big_words: !!hero })),
  text_templates: () => useTpl.getState().mine.map(({ id, name }) => ({ id, name: name.en, arabic: name.ar })),
  animations: () =>
    ANIM_PRESETS.map(({ id, kind, group }) => ({ id, for: kind === 'block' ? 'any clip' : 'text only', group })),
  motions: () =>
    MOTION_PRESETS.map(({ id, group, length }) => ({
      id,
      when: group,
      seconds: length > 0 ? length : 'the whole clip',
    })),
  sounds: () => SOUNDS,
  ui: () =>
    UI_KINDS.map(({ kind, group, fields, styles }) => ({
      ...{ kind, group, styles },
      words: fields.flatMap((field) => (field === 'affix' ? ['prefix', 'suffix'] : field)),
    })),
  glass: () => GLASS_PRESETS.map(({ id }) => id),
  text3d: () => ({ materials: MATERIALS_3D, motions: MOTIONS_3D }),
  carousel: () => CAROUSEL_PRESETS.map(({ id }) => id),
  split: () => SPLIT_LAYOUTS,
  eases: () => EASES,
};

const MOST_ICONS = 200;

/** How well an icon's name fits one of the words that were asked for. */
function fitOf(name: string, word: string): number {
  const fits = iconSearchNames(name).map((called) => {
    if (called === word) return 4;
    if (called.split('-').includes(word)) return 3;
    return called.includes(word) ? 1 : 0;
  });
  return Math.max(...fits);
}

export const CATALOGUE_TOOLS = {
  list_effects({ kind }) {
    const only = entry(CATALOGUES, kind);
    const lists = only ? { [String(kind)]: only } : CATALOGUES;
    return {
      result: Object.fromEntries(Object.entries(lists).map(([name, list]) => [name, list()])),
      line: `read the ${typeof kind === 'string' ? kind : 'effects'} list`,
    };
  },

  search_icons({ query, limit }) {
    const asked = typeof query === 'string' ? query.toLowerCase() : '';
    const words = asked.split(/[\s,-]+/).filter(Boolean);
    if (!words.length) fail('query is empty');
    const found = ICON_NAMES.map((name) => ({
      name,
      own_motion: hasRecipe(name),
      fit: words.reduce((sum, word) => sum + fitOf(name, word), 0) + (hasRecipe(name) ? 0.5 : 0),
    }))
      .filter(({ fit }) => fit >= 1)
      .sort((a, b) => b.fit - a.fit || a.name.length - b.name.length)
      .slice(0, clamp(Math.round(numOr(limit, 30)), 1, MOST_ICONS));
    return {
      result: found.map(({ name, own_motion }) => ({ name, own_motion })),
      line: `found ${found.length} icon(s) for "${words.join(' ')}"`,
    };
  },
} satisfies Tools;
