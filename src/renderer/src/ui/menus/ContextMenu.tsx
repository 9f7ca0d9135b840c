/** The window's one context menu, shown wherever a right click asks for it. */

import { type KeyboardEvent, useEffect, useLayoutEffect, useRef } from 'react';
import { useDir } from '#window/i18n/index.ts';
import { closeMenu, type EditorState, useStore } from '#window/state/store.ts';
import { isTyping } from '../frame/presses.ts';
import { useFocusReturn } from '../parts/input/focusReturn.ts';
import css from './ContextMenu.module.css';

/** Room kept to the window's edges, in pixels. */
const START = 4;
const END = 6;

/** The arrow keys go round the entries. The editor doesn't get the keys that are used here. */
function onKeyDown(event: KeyboardEvent<HTMLElement>): void {
  if (!['ArrowDown', 'ArrowUp', 'Enter', ' ', 'Escape', 'Tab'].includes(event.key)) return;
  event.stopPropagation();
  const entries = [...event.currentTarget.querySelectorAll<HTMLElement>('button:enabled')];
  const at = entries.findIndex((entry) => entry.matches(':focus'));
  if (event.key === 'ArrowDown') entries[(at + 1) % entries.length]?.focus();
  if (event.key === 'ArrowUp') entries.at(Math.max(at, 0) - 1)?.focus();
  if (event.key === 'Escape' || event.key === 'Tab') {
    event.preventDefault();
    closeMenu();
  }
}

/** A text field keeps the focus while its menu is open: many fields close when they lose it. */
function takeFocus(element: HTMLElement): void {
  if (!isTyping(document.activeElement)) element.focus();
}

export function ContextMenu() {
  const menu = useStore((state) => state.menu);
  return menu && <Menu menu={menu} />;
}

function Menu({ menu }: { menu: NonNullable<EditorState['menu']> }) {
  const dir = useDir();
  const box = useRef<HTMLDivElement>(null);
  useFocusReturn();

  useLayoutEffect(() => {
    const element = box.current;
    if (!element) return;
    const { width, height } = element.getBoundingClientRect();
    element.style.left = `${Math.max(START, Math.min(menu.x, innerWidth - width - END))}px`;
    element.style.top = `${Math.max(START, Math.min(menu.y, innerHeight - height - END))}px`;
    takeFocus(element);
  }, [menu]);

  useEffect(() => {
    const listeners = new AbortController();
    const { signal } = listeners;
    const closeFromOutside = ({ type, target }: Event) => {
      const element = box.current;
      const inside = element && target instanceof Node && element.contains(target);
      // The wheel scrolls a menu that is higher than the window.
      if (!inside || (type === 'wheel' && element.scrollHeight <= element.clientHeight)) closeMenu();
    };
    const onOutsideKey = (event: globalThis.KeyboardEvent) => {
      if (box.current?.contains(document.activeElement)) return;
      if (event.key === 'Escape') event.stopPropagation();
      closeMenu();
    };
    addEventListener('keydown', onOutsideKey, { signal, capture: true });
    for (const event of ['pointerdown', 'wheel'])
      addEventListener(event, closeFromOutside, { signal, capture: true, passive: true });
    for (const event of ['blur', 'resize']) addEventListener(event, closeMenu, { signal });
    return () => listeners.abort();
  }, []);

  return (
    <div
      ref={box}
      className={css.menu}
      role="menu"
      tabIndex={-1}
      dir={dir}
      onContextMenu={(event) => event.preventDefault()}
      onKeyDown={onKeyDown}
      onMouseDown={(event) => event.preventDefault()}
    >
      {Object.entries(menu.items).map(([key, item]) =>
        item === 'separator' ? (
          <hr key={key} />
        ) : (
          <button
            key={key}
            type="button"
            role="menuitem"
            disabled={item.disabled}
            onPointerEnter={(event) => takeFocus(event.currentTarget)}
            onClick={() => {
              closeMenu();
              item.run?.();
            }}
          >
            <bdi>
              {item.label}
              {item.line && <span>{item.line}</span>}
            </bdi>
            {item.tag && <small>{item.tag}</small>}
            {item.shortcut && <kbd className="ltr">{item.shortcut}</kbd>}
          </button>
        ),
      )}
    </div>
  );
}
