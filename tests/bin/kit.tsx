/** The media bin alone in the page, with a project and a host of the test's. */

import '#window/state/testing.ts';
import { createRoot } from 'react-dom/client';
import { createProject } from '#shared/project.ts';
import { get, set } from '#window/state/store.ts';
import { asset, host } from '#window/state/testing.ts';
import { MediaBin } from '#window/ui/bin/MediaBin.tsx';
import * as parts from '#window/ui/lazyParts.ts';
import { useLazyParts } from '#window/ui/parts/panels/lazyPart.tsx';

export { asset, get, host, set };

useLazyParts.setState({ parts });
const place = document.body.appendChild(document.createElement('main'));
createRoot(place).render(<MediaBin />);

/** Opens a project with these media items and two folders. */
export async function openBin(...given: Parameters<typeof asset>[0][]): Promise<void> {
  const project = createProject('Test');
  project.mediaFolders = [
    { id: 'one', name: 'First' },
    { id: 'two', name: 'Second' },
  ];
  for (const item of given) project.assets[item.id] = asset(item);
  set({ project, past: [], lang: 'en' });
  await nextDrawing();
}

export function nextDrawing(): Promise<void> {
  return new Promise((resolve) => setTimeout(resolve, 50));
}

/** The element of the bin with exactly that text. */
export function elementWithText(text: string): HTMLElement {
  const found = [...place.querySelectorAll<HTMLElement>('b, p')].find((element) => element.textContent === text);
  if (!found) throw new Error(`"${text}" is not in the bin`);
  return found;
}

export function card(id: string): HTMLElement {
  return elementWithText(`${id}.mp4`).closest<HTMLElement>('[draggable]')!;
}

/** Drags what `data` holds onto an element; false when it isn't taken there. */
export async function drop(target: HTMLElement, data: DataTransfer): Promise<boolean> {
  const send = (type: string) =>
    target.dispatchEvent(new DragEvent(type, { dataTransfer: data, bubbles: true, cancelable: true }));
  const taken = !send('dragover');
  if (taken) send('drop');
  await nextDrawing();
  return taken;
}

/** Starts to drag a card, and returns the drag's data. */
export function pickUp(id: string): DataTransfer {
  const dataTransfer = new DataTransfer();
  card(id).dispatchEvent(new DragEvent('dragstart', { dataTransfer, bubbles: true }));
  return dataTransfer;
}
