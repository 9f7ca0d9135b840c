import { expect, test } from 'vitest';
import { CAROUSEL_PRESETS } from '#shared/layers/carouselPresets.ts';
import { GLASS_PRESETS } from '#shared/layers/glassPresets.ts';
import { UI_KINDS } from '#shared/pieces/kinds.ts';
import { dict } from './index.ts';

const files = import.meta.glob<Record<string, object>>(['./*.ts', '!./{index,types,index.test}.ts'], { eager: true });

test('every text has its key to itself, in whichever file it stands', () => {
  const keys = Object.values(files).flatMap((file) => Object.values(file).flatMap(Object.keys));
  expect(keys.filter((key, at) => keys.indexOf(key) !== at)).toEqual([]);
  expect(keys).toHaveLength(Object.keys(dict).length);
});

test('every look has its name, and every list of a piece', () => {
  const keys = [
    ...UI_KINDS.flatMap(({ kind, styles = [] }) => styles.map((style) => `${kind}_${style}`)),
    ...UI_KINDS.filter(({ fields }) => fields.includes('items')).map(({ kind }) => `uiItems_${kind}`),
    ...GLASS_PRESETS.map(({ id }) => `glass_${id}`),
    ...CAROUSEL_PRESETS.flatMap(({ id }) => [`car_${id}`, `carLine_${id}`]),
  ];
  expect(keys.filter((key) => !(key in dict))).toEqual([]);
});
