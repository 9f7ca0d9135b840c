/** Shows the viewer alone in the page, and presses on it. */

import '#window/state/testing.ts';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { type Clip, newClip } from '#shared/project.ts';
import { DEFAULT_TEXT } from '#shared/text/style.ts';
import { preview } from '#window/engine/preview.ts';
import { get, set } from '#window/state/store.ts';
import { projectWith } from '#window/state/testing.ts';
import * as parts from '#window/ui/lazyParts.ts';
import { useLazyParts } from '#window/ui/parts/panels/lazyPart.tsx';
import { Preview } from '#window/ui/viewer/Preview.tsx';

export { flushSync, get, preview, set };

/** The frame's side: as large on the page as in the project. */
const SIDE = 400;

/** Shows the viewer for the second time, as after it was closed once. */
export async function mount(): Promise<void> {
  useLazyParts.setState({ parts });
  const styles = document.createElement('style');
  styles.textContent = await fetch('/kit.css').then((file) => file.text());
  document.head.append(styles);
  const page = document.createElement('div');
  page.style.cssText = `position: fixed; inset: 0 auto auto 0; display: grid; width: ${SIDE + 40}px; height: ${SIDE + 84}px`;
  document.body.append(page);
  open();
  const first = createRoot(page);
  flushSync(() => first.render(<Preview />));
  first.unmount();
  flushSync(() => createRoot(page).render(<Preview />));
  // The engine takes its canvas when the page has a moment.
  await new Promise((resolve) => requestIdleCallback(resolve));
}

/** Opens a project with one text, in the middle of the frame. */
export function open(given: Partial<Clip> = {}): void {
  const project = { ...projectWith([]), width: SIDE, height: SIDE };
  const trackId = project.tracks[0]!.id;
  const text = { ...DEFAULT_TEXT, content: 'Text', fontSize: 60 };
  project.clips.text = {
    ...newClip({ kind: 'text', name: '', trackId, start: 0, duration: 4, text }),
    id: 'text',
    ...given,
  };
  flushSync(() => set({ project, selection: [], playhead: 1, past: [], playing: false, textEdit: null }));
}

/** Sends a pointer event to what lies `x` and `y` pixels from the frame's middle. */
export function point(type: string, x = 0, y = 0): void {
  const { left, top, width, height } = document.querySelector('canvas')!.getBoundingClientRect();
  const clientX = left + width / 2 + x;
  const clientY = top + height / 2 + y;
  const target = document.elementFromPoint(clientX, clientY) ?? document.body;
  flushSync(() => target.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, clientX, clientY })));
}

export function type(content: string): void {
  const field = document.querySelector('textarea')!;
  const write = Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')!.set!;
  write.call(field, content);
  flushSync(() => field.dispatchEvent(new InputEvent('input', { bubbles: true })));
}
