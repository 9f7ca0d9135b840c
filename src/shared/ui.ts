/** Small words that the store and the interface share. */

export type Lang = 'ar' | 'en';
export type PaneId = 'bin' | 'preview' | 'inspector' | 'timeline';
export type BinTab = 'media' | 'text' | 'color' | 'sfx' | 'icons' | 'mine' | 'talk';

export type MenuEntry = { label: string; shortcut?: string; run?: () => void; disabled?: boolean; tag?: string };
export type MenuItem = 'separator' | MenuEntry;
