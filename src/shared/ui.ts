/** Small types and lists that the store and the interface share. */

export type Lang = 'ar' | 'en';
/** In the order in which the keyboard goes through them. */
export const PANES = ['bin', 'preview', 'inspector', 'timeline'] as const;
export type PaneId = (typeof PANES)[number];

export type MenuEntry = {
  label: string;
  /** What it does, or why it can't be chosen, in one line under the label. */
  line?: string;
  shortcut?: string;
  run?: () => void;
  disabled?: boolean;
  tag?: string;
};
export type MenuItem = 'separator' | MenuEntry;
