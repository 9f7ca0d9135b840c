/** How many columns a list of cards has room for. */

import { type RefObject, useLayoutEffect, useState } from 'react';

/** How many cards of at least that width, in pixels, fit side by side into the element. */
export function useColumns(element: RefObject<Element | null>, least: number, gap: number): number {
  const [columns, setColumns] = useState(2);
  useLayoutEffect(() => {
    if (!element.current) return;
    const observer = new ResizeObserver(([entry]) => {
      const width = entry?.contentRect.width ?? 0;
      setColumns(Math.max(2, Math.floor((width + gap) / (least + gap))));
    });
    observer.observe(element.current);
    return () => observer.disconnect();
  }, [element, least, gap]);
  return columns;
}
