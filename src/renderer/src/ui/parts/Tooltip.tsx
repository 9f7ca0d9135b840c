/** Tooltips: an element says its words with `tip`, and one layer for the whole window shows them. */

import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import css from './Tooltip.module.css';

/** The attributes that give an element its tooltip and its accessible name. */
export function tip(label: string, shortcut?: string) {
  return { 'aria-label': label, 'data-tip': label, 'data-keys': shortcut };
}

/** The layer's own. */
let show: typeof sayAt | null = null;

/** Says at an element what came of its press, until the next one. */
export function sayAt(element: Element, words: string): void {
  show?.(element, words);
}

const DELAY = 450;
const GAP = 6;

type Shown = {
  label: string;
  keys?: string;
  target: DOMRect;
  above?: boolean;
  /** It isn't a tooltip, and stays when the pointer leaves. */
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
      over = element.closest('[data-tip]');
      setShown({ label: words, target: element.getBoundingClientRect(), said: true });
    };
    const enter = (event: PointerEvent) => {
      const target = event.target instanceof Element ? event.target.closest<HTMLElement>('[data-tip]') : null;
      if (target === over) return;
      clearTimeout(timer);
      over = null;
      setShown((now) => (now?.said ? now : null));
      if (!target || event.buttons) return;
      over = target;
      timer = setTimeout(() => {
        const { tip: label, keys } = target.dataset;
        // Below a colour box are colours to take.
        const above = target.matches('[type="color"]');
        if (label && target.isConnected) setShown({ label, keys, target: target.getBoundingClientRect(), above });
      }, DELAY);
    };
    const heard = new AbortController();
    const options = { signal: heard.signal, capture: true, passive: true };
    addEventListener('pointerover', enter, options);
    for (const event of ['pointerdown', 'keydown', 'wheel', 'blur']) addEventListener(event, hide, options);
    return () => {
      show = null;
      clearTimeout(timer);
      heard.abort();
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
