/** The counters' gallery and the settings of the picked piece or icon, in the page. */

import '#window/state/testing.ts';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { createProject } from '#shared/project.ts';
import { get, set, useStore } from '#window/state/store.ts';
import { MgGallery } from '#window/ui/bin/pieces/MgGallery.tsx';
import { IconSection } from '#window/ui/inspector/icon/IconSection.tsx';
import { UiPieceSection } from '#window/ui/inspector/piece/UiPieceSection.tsx';

export { IconCanvas } from '#window/engine/icons/IconCanvas.ts';
export { addIconClip, addUiPieceClip, get, updateIcon } from '#window/state/store.ts';

function Panels() {
  const clip = useStore(({ project, selection }) => project.clips[selection[0] ?? '']);
  return (
    <>
      <MgGallery group="counter" />
      {clip && <UiPieceSection key={clip.id} clip={clip} />}
      {clip && <IconSection clip={clip} />}
    </>
  );
}

set({ project: createProject('Test'), past: [], lang: 'en' });
const place = document.body.appendChild(document.createElement('main'));
flushSync(() => createRoot(place).render(<Panels />));

export function piece() {
  return get().project.clips[get().selection[0]!]!.ui!;
}

/** The card or the chip with these words. */
export function buttonWithText(words: string): HTMLElement {
  return [...place.querySelectorAll('button')].find((button) => button.textContent === words)!;
}

export function press(words: string): void {
  flushSync(() => buttonWithText(words).click());
}

/** Puts each of the texts into a field, one after the other, and leaves it. */
export function type(label: string, ...texts: string[]): void {
  const labelled = [...place.querySelectorAll('label')].find((one) => one.textContent === label)?.control;
  const field = labelled ?? place.querySelector(`[aria-label="${label}"]`);
  if (!(field instanceof HTMLInputElement)) throw new Error(`There is no field “${label}”`);
  field.focus();
  for (const text of texts) {
    field.setSelectionRange(0, field.value.length);
    flushSync(() => document.execCommand('insertText', false, text));
  }
  field.blur();
}

export function pickColor(label: string, color: string): void {
  const field = place.querySelector(`[aria-label="${label}"]`);
  const write = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')!.set!;
  write.call(field, color);
  flushSync(() => field!.dispatchEvent(new Event('input', { bubbles: true })));
}

/** Whether a card's picture changes by itself. */
export async function isMoving(words: string): Promise<boolean> {
  const canvas = buttonWithText(words).querySelector('canvas')!;
  const before = canvas.toDataURL();
  await new Promise((resolve) => setTimeout(resolve, 400));
  return canvas.toDataURL() !== before;
}

export function point(words: string, type: 'pointerover' | 'pointerout'): void {
  buttonWithText(words).dispatchEvent(new PointerEvent(type, { bubbles: true }));
}
