import type { KeyboardEvent } from 'react';

/** Runs what a click would for whoever presses Enter or Space on the element itself, and not on something in it. */
export function onEnterOrSpace(run: () => void) {
  return ({ key, target, currentTarget }: KeyboardEvent) => {
    if (target === currentTarget && (key === 'Enter' || key === ' ')) run();
  };
}
