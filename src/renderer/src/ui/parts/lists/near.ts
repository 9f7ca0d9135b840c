/** What of a long list is in view, or soon will be: nothing else of it is drawn. */

import { type RefObject, useLayoutEffect, useState } from 'react';

type Hear = (entry: IntersectionObserverEntry) => void;

const heard = new WeakMap<Element, Hear>();
/** One observer for each scrolling element. */
const observers = new WeakMap<Element | Document, IntersectionObserver>();

/** In pixels. */
const NEAR = 200;

/**
 * Calls `hear` when an element comes near the view of its list, and when it leaves it. Returns a function that ends
 * that.
 */
export function watchNear(element: Element, list: Element | null, hear: Hear, margin = NEAR): () => void {
  const root = list ?? document;
  const observer = observers.get(root) ?? new IntersectionObserver(tell, { root, rootMargin: `${margin}px 0px` });
  observers.set(root, observer);
  heard.set(element, hear);
  observer.observe(element);
  return () => {
    observer.unobserve(element);
    heard.delete(element);
  };
}

function tell(entries: IntersectionObserverEntry[]): void {
  for (const entry of entries) heard.get(entry.target)?.(entry);
}

/** Splits a long list into blocks of `size` items, each of which is drawn only while it is near the view. */
export function splitInBlocks<T>(items: readonly T[], size: number): T[][] {
  return Array.from({ length: Math.ceil(items.length / size) }, (_, i) => items.slice(i * size, (i + 1) * size));
}

/**
 * Whether an element is near the view of `list`, or else of its parent. It counts as near while it has the focus, and
 * with `atFirst` until its place is known.
 */
export function useNear(place: RefObject<Element | null>, list?: Element, atFirst = false): boolean {
  const [near, setNear] = useState(atFirst);
  useLayoutEffect(() => {
    const element = place.current;
    if (!element) return;
    return watchNear(element, list ?? element.parentElement, ({ isIntersecting }) =>
      setNear(isIntersecting || element.contains(document.activeElement)),
    );
  }, [place, list]);
  return near;
}
