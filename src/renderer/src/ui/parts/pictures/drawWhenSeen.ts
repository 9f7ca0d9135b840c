/** The small pictures of a gallery: drawn once they are in view, one in each idle moment of the window. */

/** The longest wait for an idle moment, in milliseconds. */
const LATEST = 100;

const drawings = new Map<Element, () => void>();
const inView = new Set<Element>();
let observer: IntersectionObserver | undefined;
let asked = false;

/** Calls `draw` when it is the element's turn; returns a function that cancels it. */
export function drawWhenSeen(element: Element, draw: () => void): () => void {
  observer ??= new IntersectionObserver(follow);
  drawings.set(element, draw);
  observer.observe(element);
  return () => forget(element);
}

function forget(element: Element): void {
  observer?.unobserve(element);
  drawings.delete(element);
  inView.delete(element);
}

function follow(changes: IntersectionObserverEntry[]): void {
  for (const { target, isIntersecting } of changes) {
    if (isIntersecting && drawings.has(target)) inView.add(target);
    else inView.delete(target);
  }
  scheduleNext();
}

function scheduleNext(): void {
  if (asked || inView.size === 0) return;
  asked = true;
  requestIdleCallback(drawNext, { timeout: LATEST });
}

function drawNext(): void {
  asked = false;
  const [next] = inView;
  if (!next) return;
  const draw = drawings.get(next);
  forget(next);
  draw?.();
  scheduleNext();
}
