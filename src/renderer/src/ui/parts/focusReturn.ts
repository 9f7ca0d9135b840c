import { useEffect, useState } from 'react';

/** What had the keyboard before a menu or dialog took it. These can open one another, and are gone then. */
let before: Element | null = null;

/** For what lies over the editor: when it goes, and the keyboard with it, that returns to where it was. */
export function useFocusReturn(): void {
  const [opener] = useState(() => document.activeElement);
  useEffect(() => {
    if (!opener?.closest('[role="menu"], [role="dialog"]')) before = opener;
    return () => {
      for (const element of [opener, before])
        if (document.activeElement === document.body && element instanceof HTMLElement) element.focus();
    };
  }, [opener]);
}
