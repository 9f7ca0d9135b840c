import type { LucideIcon } from 'lucide-react';
import type { TextKey } from '#window/i18n/index.ts';
import { type EditorState, selectedClips } from '#window/state/store.ts';

/** Something that the program can be told to do: by a key, from a menu, or with a button. */
export type Command = {
  label: TextKey;
  icon?: LucideIcon;
  /** As `combos.ts` writes them. Menus and buttons show the first. */
  keys?: readonly string[];
  /** Holding the key down repeats the action. */
  repeat?: boolean;
  run: () => void;
  /** Absent where it always is. */
  possible?: (state: EditorState) => boolean;
  /** For switches: whether it is on. */
  active?: (state: EditorState) => boolean;
};

/** The commands of one subject, by id. */
export type Commands = Readonly<Record<string, Command>>;

export function hasPickedClip({ selection }: EditorState): boolean {
  return selection.length > 0;
}

/** Clips on locked tracks can be picked, but not changed. */
export function canChangePicked(): boolean {
  return selectedClips().length > 0;
}
