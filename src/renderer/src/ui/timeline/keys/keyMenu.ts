/** What a right click on a keyframe offers. */

import { listOf } from '#shared/motion/keyPaths.ts';
import { timeOfSecond } from '#shared/motion/ramp.ts';
import type { Clip } from '#shared/project.ts';
import type { Lookup } from '#window/i18n/index.ts';
import type { KeyRef } from '#window/state/fields/keys.ts';
import * as store from '#window/state/store.ts';
import { menuItems } from '../../menus/menuItems.ts';
import { pickedKeys } from './keyDrag.ts';

type Place = Pick<MouseEvent, 'clientX' | 'clientY'>;

/** It is for all picked keyframes; one that isn't picked is picked alone. */
export function openKeyMenu({ clientX, clientY }: Place, clip: Clip, ref: KeyRef, t: Lookup): void {
  const { fps } = store.get().project;
  if (!pickedKeys(clip).some((key) => store.sameKey(key, ref, fps))) store.selectKeys(clip.id, [ref]);
  const { prop } = ref;
  const row = (listOf(clip, prop) ?? []).map((key) => ({ prop, t: key.t }));
  const items = menuItems(
    [
      'easyEase',
      'easyEaseIn',
      'easyEaseOut',
      'interpLinear',
      'interpHold',
      'separator',
      { label: t('keysGoto'), run: () => store.seek(timeOfSecond(clip, ref.t)) },
      { label: t('keysRowAll'), run: () => store.selectKeys(clip.id, row) },
      'separator',
      ['copy', { label: t('keysCopy') }],
      ['paste', { label: t('keysPaste'), run: store.pasteKeys, disabled: !store.hasCopiedKeys() }],
      ['delete', { label: t('keysDelete') }],
    ],
    t,
  );
  store.openMenu(clientX, clientY, items);
}
