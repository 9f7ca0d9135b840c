import { existsSync, readdirSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { PACK_SOUNDS } from './pack.ts';

const folder = fileURLToPath(new URL('../../../resources/sfx/varnick/', import.meta.url));

test('every sound of the pack has its file, and every file its sound', () => {
  expect(PACK_SOUNDS.map(({ file }) => file).filter((file) => !existsSync(folder + file))).toEqual([]);
  const shipped = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((name) => name.endsWith('.ogg'));
  expect(shipped).toHaveLength(281);
  expect(new Set(PACK_SOUNDS.map(({ id }) => id)).size).toBe(281);
});

test.each([
  ['v-impact-footstep_carpet_000', 'steps', 'خطوة على سجادة ١', 'Footstep, carpet 1', 'varnick foley walk'],
  ['v-interface-bong_001', 'ding', 'بونج', 'Bong', 'varnick bell'],
  ['v-interface-tick_004', 'click', 'تيك ٣', 'Tick 3', 'varnick ui'],
  ['v-ui-switch38', 'click', 'سويتش ٣٨', 'Switch 38', 'varnick ui toggle'],
])('%s', (id, kind, ar, en, tags) => {
  expect(PACK_SOUNDS.find((sound) => sound.id === id)).toMatchObject({ kind, name: { ar, en }, tags });
});
