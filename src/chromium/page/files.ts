/**
 * Finds the local paths of files that are dropped or chosen. Only the host can do this, through the browser's debugging
 * pipe. The page's code needs them at once, so such events are held back until the paths are known.
 */

import { SHELL_CHANNELS } from '../wire.ts';
import { askHost } from './socket.ts';

declare global {
  /** The files whose paths the host is looking up. */
  var shellFiles: File[] | undefined;
}

const paths = new WeakMap<File, string>();
let finding: Promise<void> = Promise.resolve();

/** Returns "" for a file that isn't on disk. */
export function pathOf(file: File): string {
  return paths.get(file) ?? '';
}

export function watchFiles(): void {
  addEventListener('drop', holdDrop, true);
  addEventListener('input', holdChoice, true);
  addEventListener('change', holdChoice, true);
}

function holdDrop(event: DragEvent): void {
  const { target, dataTransfer } = event;
  const files = [...(dataTransfer?.files ?? [])];
  if (!target || !dataTransfer || areKnown(files)) return;
  hold(event);
  // The dropped data can only be read during the event.
  const kept = new DataTransfer();
  for (const type of dataTransfer.types) if (type !== 'Files') kept.setData(type, dataTransfer.getData(type));
  for (const file of files) kept.items.add(file);
  const { clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey } = event;
  const place = { clientX, clientY, screenX, screenY, ctrlKey, shiftKey, altKey, metaKey };
  const again = new DragEvent('drop', {
    ...place,
    dataTransfer: kept,
    bubbles: true,
    cancelable: true,
    composed: true,
  });
  findPaths(files).then(() => target.dispatchEvent(again));
}

function holdChoice(event: Event): void {
  const { target, type } = event;
  if (!(target instanceof HTMLInputElement) || !target.files) return;
  const files = [...target.files];
  if (areKnown(files)) return;
  hold(event);
  findPaths(files).then(() => target.dispatchEvent(new Event(type, { bubbles: true, composed: true })));
}

function areKnown(files: File[]): boolean {
  return files.every((file) => paths.has(file));
}

function hold(event: Event): void {
  event.preventDefault();
  event.stopImmediatePropagation();
}

/** Asks the host for the paths. One request at a time, since all of them use `shellFiles`. */
function findPaths(files: File[]): Promise<void> {
  finding = finding.then(async () => {
    globalThis.shellFiles = files;
    const found = await askHost(SHELL_CHANNELS.paths, files.length);
    globalThis.shellFiles = undefined;
    for (const [i, file] of files.entries()) paths.set(file, Array.isArray(found) ? found[i] : '');
  });
  return finding;
}
