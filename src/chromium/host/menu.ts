/** Electron's `Menu`. The menu isn't shown, but its keys work (page/keys.ts). */

import type { MenuKey } from '../wire.ts';

type Item = { accelerator?: string; click?(): void; submenu?: Item[] };

type Choice = { key: MenuKey; choose(): void };

let current: Choice[] = [];

/** Reads a menu's key, such as "Shift+CmdOrCtrl+Z". */
function keyOf(accelerator: string): MenuKey {
  const [, shift, letter] = /^(Shift\+)?CmdOrCtrl\+([A-Z])$/.exec(accelerator) ?? [];
  if (!letter) throw new Error(`The shell can't read the key "${accelerator}"`);
  return { code: letter.charCodeAt(0), shift: shift !== undefined };
}

export const Menu = {
  buildFromTemplate(items: Item[]): Choice[] {
    return items.flatMap(({ accelerator, click, submenu }) => {
      if (submenu) return Menu.buildFromTemplate(submenu);
      return accelerator && click ? { key: keyOf(accelerator), choose: click } : [];
    });
  },
  /** The keys work in pages that are loaded from now on. */
  setApplicationMenu(menu: Choice[] | null): void {
    current = menu ?? [];
  },
};

export function menuKeys(): MenuKey[] {
  return current.map(({ key }) => key);
}

export function chooseFromMenu(index: unknown): void {
  if (typeof index === 'number') current[index]?.choose();
}
