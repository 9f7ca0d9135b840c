/** What a long list needs to know of its place: what is in view, and how many cards fit side by side. */

import { type RefObject, useLayoutEffect, useState } from 'react';

/** In pixels. */
const NEAR = '160px';

const watched = new Map<Element, (near: boolean) => void>();
let observer: IntersectionObserver | null = null;

/** Whether an element is in the list's view or near it. There is one such list at a time. */
export function useNear(place: RefObject<Element | null>, list: Element): boolean {
  const [near, setNear] = useState(false);
  useLayoutEffect(() => {
    const element = place.current;
    if (!element) return;
    observer ??= new IntersectionObserver(
      (seen) => {
        for (const { target, isIntersecting } of seen) watched.get(target)?.(isIntersecting);
      },
      { root: list, rootMargin: NEAR },
    );
    watched.set(element, setNear);
    observer.observe(element);
    return () => {
      watched.delete(element);
      observer?.unobserve(element);
      if (watched.size > 0) return;
      observer?.disconnect();
      observer = null;
    };
  }, [place, list]);
  return near;
}

/** How many cards of at least that width, in pixels, fit side by side into the element. */
export function useColumns(element: RefObject<Element | null>, least: number, gap: number): number {
  const [columns, setColumns] = useState(2);
  useLayoutEffect(() => {
    if (!element.current) return;
    const sized = new ResizeObserver(([entry]) => {
      const width = entry?.contentRect.width ?? 0;
      setColumns(Math.max(2, Math.floor((width + gap) / (least + gap))));
    });
    sized.observe(element.current);
    return () => sized.disconnect();
  }, [element, least, gap]);
  return columns;
}
