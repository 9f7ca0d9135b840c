import { useCallback, useEffect, useState } from 'react';

/** What had the keyboard before a menu or dialog took it. These can open one another, and are gone then. */
let before: Element | null = null;

/**
 * For what takes the keyboard when it comes. Returns what gives it back to who had it, unless someone else has it by
 * now.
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

/** For what lies over the editor: when it goes, and the keyboard with it, that returns to where it was. */
export function useFocusReturn(): void {
  const giveBack = useGiveBackFocus();
  useEffect(() => giveBack, [giveBack]);
}
