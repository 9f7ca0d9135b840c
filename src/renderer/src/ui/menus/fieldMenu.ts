/** The menu of a text field: what a right click offers there in every program. */

import { texts } from '#window/i18n/index.ts';
import { api, get, openMenu } from '#window/state/store.ts';
import { isTyping } from '../frame/presses.ts';
import { type MenuRow, menuItems } from './menuItems.ts';

export function openFieldMenu(event: MouseEvent): void {
  if (!isTyping(event.target)) return;
  event.preventDefault();
  // What the field lies on has a menu of its own.
  event.stopPropagation();
  const rows: MenuRow[] = [ofField('cut'), ofField('copy'), ['paste', { disabled: false, run: () => api.paste() }]];
  openMenu(event.clientX, event.clientY, menuItems(rows, texts(get().lang)));
}

function ofField(id: 'cut' | 'copy'): MenuRow {
  return [id, { disabled: !document.queryCommandEnabled(id), run: () => document.execCommand(id) }];
}
