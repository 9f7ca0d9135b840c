import { expect, test } from 'vitest';
import { newMask } from '../layers/mask.ts';
import { newClip } from '../project.ts';
import type { Keyframe } from './keyframes.ts';
import { listOf, maskPath, putList } from './keyPaths.ts';

const KEYS: Keyframe[] = [{ t: 0, v: 0, ease: 'linear' }];

test('lists are stored on the clip or its mask, and the last one takes the map with it', () => {
  const target = newClip({
    kind: 'video',
    name: '',
    trackId: '',
    start: 0,
    duration: 1,
    masks: [newMask('m:1', 'rect', 1)],
  });
  const path = maskPath('m:1', 'feather');
  putList(target, path, KEYS);
  putList(target, 'x', KEYS);
  expect(target.masks?.[0]?.keys).toEqual({ feather: KEYS });
  expect(target.keys).toEqual({ x: KEYS });
  expect(listOf(target, path)).toEqual(KEYS);
  putList(target, path, []);
  putList(target, 'x', undefined);
  expect(target.masks?.[0]).not.toHaveProperty('keys');
  expect(target).not.toHaveProperty('keys');
  putList(target, maskPath('gone', 'x'), KEYS);
  expect(target).not.toHaveProperty('keys');
});
