/** The application's menu. It isn't shown, but its keys work. */

import type { MenuKey } from '../wire.ts';
import { readAccelerator } from './accelerator.ts';
import { app } from './app.ts';

type Item = { role?: string; accelerator?: string; click?(): void; submenu?: Item[] };

type Choice = { key: MenuKey; choose(): void };

/** Of the roles, those that the browser doesn't have by itself under the usual keys. */
const ROLES: Record<string, Choice> = {
  quit: { key: readAccelerator('CmdOrCtrl+Q'), choose: () => app.quit() },
};

let current: Choice[] = [];

export const Menu = {
  buildFromTemplate(items: Item[]): Choice[] {
    return items.flatMap(({ role = '', accelerator, click, submenu }) => {
      if (submenu) return Menu.buildFromTemplate(submenu);
      if (accelerator && click) return { key: readAccelerator(accelerator), choose: click };
      return ROLES[role] ?? [];
    });
  },
  /** Pages that load from now on know its keys. */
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
