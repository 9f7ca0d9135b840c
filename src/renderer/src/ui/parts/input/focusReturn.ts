/** Gives the focus back once a menu, a dialog or a name field is done with it. */

import { useCallback, useEffect, useState } from 'react';

/**
 * What had the focus before menus and dialogs took it. These can open one another, and are gone when it is given back.
 */
let before: Element | null = null;

/**
 * For components that take the focus when they are mounted. Returns a function that gives it back to the element that
 * had it, unless another one has it by now.
 */
export function useGiveBackFocus(): () => void {
  const [opener] = useState(() => document.activeElement);
  useEffect(() => {
    if (!opener?.closest('[role="menu"], [role="dialog"]')) before = opener;
  }, [opener]);
  return useCallback(() => {
    for (const element of [opener, before])
      if (document.activeElement === document.body && element instanceof HTMLElement) element.focus();
  }, [opener]);
}

/** For menus and dialogs: gives the focus back when they are unmounted. */
export function useFocusReturn(): void {
  const giveBack = useGiveBackFocus();
  useEffect(() => giveBack, [giveBack]);
}
