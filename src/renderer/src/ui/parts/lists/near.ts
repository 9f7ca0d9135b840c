/** What of a long list is in view, or soon will be: nothing else of it is drawn. */

import { type RefObject, useLayoutEffect, useState } from 'react';

type Hear = (entry: IntersectionObserverEntry) => void;

const heard = new WeakMap<Element, Hear>();
/** One for everything in the same scrolling element. */
const observers = new WeakMap<Element | Document, IntersectionObserver>();

/** In pixels. */
const NEAR = 200;

/** Hears when an element comes near the view of the list that it scrolls with, or leaves it; returns what ends that. */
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

/** A long list in parts of that many, each of which is drawn only while it is near. */
export function splitInBlocks<T>(items: readonly T[], size: number): T[][] {
  return Array.from({ length: Math.ceil(items.length / size) }, (_, i) => items.slice(i * size, (i + 1) * size));
}

/**
 * Whether an element is near the view of its list, which is what it lies in unless another is given. It also is while it
 * has the keyboard, and `atFirst` until that is known.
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
