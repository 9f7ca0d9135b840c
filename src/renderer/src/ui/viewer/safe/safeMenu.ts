/** Which app's guides lie over the picture. */

import type { MenuItem } from '#shared/ui.ts';
import type { Lookup, TextKey } from '#window/i18n/index.ts';
import { type EditorState, get, set } from '#window/state/store.ts';

const GUIDES: readonly [EditorState['safeGuide'], TextKey][] = [
  ['reels', 'safeReels'],
  ['tiktok', 'safeTiktok'],
  ['shorts', 'safeShorts'],
  ['off', 'safeOff'],
];

export function safeMenuItems(t: Lookup): MenuItem[] {
  const { safeGuide, safeMirror, lang } = get();
  // In Arabic the tick comes first, at the right, also before a Latin name.
  const tick = lang === 'ar' ? '\u200f✓ ' : '✓ ';
  const ticked = (key: TextKey, on: boolean) => `${on ? tick : ''}${t(key)}`;
  return [
    ...GUIDES.map(([guide, key]) => ({
      label: ticked(key, guide === safeGuide),
      run: () => set({ safeGuide: guide }),
    })),
    'separator',
    { label: ticked('safeMirror', safeMirror), run: () => set({ safeMirror: !safeMirror }) },
    { label: t('safeNote'), disabled: true },
  ];
}
