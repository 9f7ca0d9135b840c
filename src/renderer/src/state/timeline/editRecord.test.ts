import '../testing.ts';
import { expect, test } from 'vitest';
import { toHex } from '#shared/color/rgb.ts';
import { EXTRA_PROPS, type ExtraGroup, GROUP_FIELD } from '#shared/motion/extraProps.ts';
import { richProject } from '#shared/testing.ts';
import * as store from '../store.ts';

const { get, set } = store;

/** What changes the settings of a group: one that lacks its action doesn't compile. */
const ACTIONS: Record<ExtraGroup, (id: string, patch: object) => void> = {
  color: (id, patch) => store.updateColor(id, (grade) => Object.assign(grade, patch)),
  chroma: store.setChroma,
  text: store.updateText,
  glass: store.updateGlass,
  t3d: store.updateText3D,
  carousel: store.updateCarousel,
};

test.each(EXTRA_PROPS.filter(({ field }) => field))('$id with keyframes gets one from its own action', (row) => {
  const project = richProject();
  const clip = Object.values(project.clips).find((one) => row.has(one) && one[GROUP_FIELD[row.group]]);
  if (!clip) throw new Error(`shared/testing.ts lacks a clip with “${GROUP_FIELD[row.group]}”`);
  const [low, high] = [row.get(clip), row.colour ? 0x123456 : 0.25];
  clip.keys = { [row.id]: [0, 3].map((t) => ({ t, v: low, ease: 'linear' as const })) };
  set({ ...store.CLIP_STATE, project, past: [], future: [], gesture: null, playhead: 1 });
  ACTIONS[row.group](clip.id, { [row.field!]: row.colour ? toHex(high) : high });
  const now = get().project.clips[clip.id]!;
  expect(now.keys?.[row.id]?.map(({ t, v }) => [t, v])).toEqual([
    [0, low],
    [1, high],
    [3, low],
  ]);
  expect(row.get(now)).toBe(low);
});
