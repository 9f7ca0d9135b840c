/** Tooltips: an element says its words with `tip`, and one layer for the whole window shows them. */

import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import css from './Tooltip.module.css';

/** The attributes that give an element its tooltip and its accessible name. */
export function tip(label: string, shortcut?: string) {
  return { 'aria-label': label, 'data-tip': label, 'data-keys': shortcut };
}

/** Set by `TooltipLayer` while it is mounted. */
let show: typeof showNoteAt | null = null;

/** Shows a message at an element, such as the result of its press, until the next press. */
export function showNoteAt(element: Element, words: string): void {
  show?.(element, words);
}

/** The element that has the tooltip for `element`. */
function hostOf(element: Element): Element {
  return element.closest('[data-tip], button') ?? element;
}

function isCut(element: HTMLElement): boolean {
  const { textOverflow, webkitLineClamp } = getComputedStyle(element);
  if (textOverflow === 'ellipsis') return element.scrollWidth > element.clientWidth;
  return webkitLineClamp !== 'none' && element.scrollHeight > element.clientHeight;
}

/** The words that can be read on an element: hidden ones don't count. */
function readOn(element: HTMLElement): string {
  // biome-ignore lint/performance/useDomNodeTextContent: the text content has hidden words too
  return element.innerText;
}

/**
 * The text of an element's tooltip: its tip, and those of its words that are cut off. Empty where all of it can be read
 * anyway.
 */
function unreadOf(host: HTMLElement): string {
  const { tip } = host.dataset;
  const parts = host.matches('[data-tip], button') ? host.querySelectorAll<HTMLElement>('*') : [host.parentElement!];
  const cut = new Set([host, ...parts].filter(isCut).map(readOn));
  const isRead = !cut.size && tip === readOn(host).trim();
  return [...[...cut].filter((words) => !tip?.includes(words)), isRead ? '' : tip].filter(Boolean).join('\n');
}

const DELAY = 450;
const GAP = 6;

type Shown = {
  label: string;
  keys?: string;
  target: DOMRect;
  above?: boolean;
  /** It is a message and no tooltip, and stays when the pointer leaves. */
  said?: true;
};

/** Mounted once, above everything. */
export function TooltipLayer() {
  const [shown, setShown] = useState<Shown | null>(null);
  const box = useRef<HTMLDivElement>(null);

  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let over: Element | null = null;
    const hide = () => {
      clearTimeout(timer);
      over = null;
      setShown(null);
    };
    show = (element, words) => {
      hide();
      over = hostOf(element);
      setShown({ label: words, target: element.getBoundingClientRect(), said: true });
    };
    const enter = (event: PointerEvent) => {
      const target = event.target instanceof Element ? hostOf(event.target) : null;
      if (target === over) return;
      clearTimeout(timer);
      over = null;
      setShown((now) => (now?.said ? now : null));
      if (!(target instanceof HTMLElement) || event.buttons) return;
      over = target;
      timer = setTimeout(() => {
        const label = target.isConnected ? unreadOf(target) : '';
        // Below a colour box are its swatches.
        const above = target.matches('[type="color"]');
        if (label) setShown({ label, keys: target.dataset.keys, target: target.getBoundingClientRect(), above });
      }, DELAY);
    };
    const listeners = new AbortController();
    const options = { signal: listeners.signal, capture: true, passive: true };
    addEventListener('pointerover', enter, options);
    for (const event of ['pointerdown', 'keydown', 'wheel', 'blur']) addEventListener(event, hide, options);
    return () => {
      show = null;
      clearTimeout(timer);
      listeners.abort();
    };
  }, []);

  useLayoutEffect(() => {
    const element = box.current;
    if (!element || !shown) return;
    const { target, above } = shown;
    const { width, height } = element.getBoundingClientRect();
    const below = !above && target.bottom + GAP + height < innerHeight;
    const left = target.left + target.width / 2 - width / 2;
    element.style.left = `${Math.min(innerWidth - width - GAP, Math.max(GAP, left))}px`;
    element.style.top = `${below ? target.bottom + GAP : target.top - height - GAP}px`;
  }, [shown]);

  if (!shown) return null;
  return (
    <div ref={box} className={css.tip} role={shown.said ? 'alert' : 'tooltip'} dir="auto">
      {shown.label}
      {shown.keys && <kbd className="ltr">{shown.keys}</kbd>}
    </div>
  );
}
