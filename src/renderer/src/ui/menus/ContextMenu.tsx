/** The window's one context menu, shown wherever a right click asks for it. */

import { useEffect, useLayoutEffect, useRef } from 'react';
import { closeMenu, useStore } from '#window/state/store.ts';
import css from './ContextMenu.module.css';

/** Room kept to the window's edges, in pixels. */
const START = 4;
const END = 6;

export function ContextMenu() {
  const menu = useStore((state) => state.menu);
  const lang = useStore((state) => state.lang);
  const box = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const element = box.current;
    if (!menu || !element) return;
    const { width, height } = element.getBoundingClientRect();
    element.style.left = `${Math.max(START, Math.min(menu.x, innerWidth - width - END))}px`;
    element.style.top = `${Math.max(START, Math.min(menu.y, innerHeight - height - END))}px`;
  }, [menu]);

  useEffect(() => {
    if (!menu) return;
    const heard = new AbortController();
    const options = { signal: heard.signal, capture: true, passive: true };
    const outside = (event: PointerEvent) => {
      if (!(event.target instanceof Node && box.current?.contains(event.target))) closeMenu();
    };
    addEventListener('pointerdown', outside, options);
    for (const event of ['wheel', 'blur', 'resize']) addEventListener(event, closeMenu, options);
    return () => heard.abort();
  }, [menu]);

  if (!menu) return null;
  return (
    <div
      ref={box}
      className={css.menu}
      role="menu"
      tabIndex={-1}
      dir={lang === 'ar' ? 'rtl' : 'ltr'}
      onContextMenu={(event) => event.preventDefault()}
    >
      {menu.items.map((item, index) => {
        const before = menu.items[index - 1];
        if (item === 'separator') return <hr key={before === 'separator' ? '' : `after ${before?.label}`} />;
        return (
          <button
            key={item.label}
            type="button"
            role="menuitem"
            disabled={item.disabled}
            onClick={() => {
              closeMenu();
              item.run?.();
            }}
          >
            <bdi>{item.label}</bdi>
            {item.tag && <small>{item.tag}</small>}
            {item.shortcut && <kbd className="ltr">{item.shortcut}</kbd>}
          </button>
        );
      })}
    </div>
  );
}
