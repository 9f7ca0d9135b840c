import type { KeyboardEvent } from 'react';

/**
 * A key handler for elements that are pressed like buttons: runs on Enter or Space, unless that was pressed on
 * something inside the element.
 */
export function onEnterOrSpace(run: () => void) {
  return ({ key, target, currentTarget }: KeyboardEvent) => {
    if (target === currentTarget && (key === 'Enter' || key === ' ')) run();
  };
}
