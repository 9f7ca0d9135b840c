/** Which pane the pointer and the keyboard are in, and going from one to another. */

import { PANES } from '#shared/ui.ts';
import { get, toggleMaxPane } from '#window/state/store.ts';

const CONTROLS = ':is(button, input, textarea, select, [tabindex="0"]):not(:disabled, [tabindex="-1"])';

/** Fills the window with the pane under the pointer, or puts the panes back. */
export function fillWithPane(): void {
  const pane = get().maxPane ?? PANES.find((one) => document.querySelector(`[data-pane="${one}"]:hover`));
  if (pane) toggleMaxPane(pane);
}

/** Focuses the first control of the pane after the one that has the focus. */
export function goToNextPane(): void {
  const at = PANES.findIndex((pane) => document.querySelector(`[data-pane="${pane}"]:focus-within`));
  const next = [...PANES.slice(at + 1), ...PANES.slice(0, at + 1)];
  next
    .flatMap((pane) => [...document.querySelectorAll<HTMLElement>(`[data-pane="${pane}"] ${CONTROLS}`)])
    .find((control) => control.checkVisibility())
    ?.focus();
}
