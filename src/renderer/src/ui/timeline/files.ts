/** The files that clips are drawn from. Each is read once, when it is first drawn, and kept while the window is open. */

import { create } from 'zustand';
import { mediaUrl } from '#window/state/store.ts';

/** Changes when files have been read; a canvas that shows some is then drawn again. */
export const useFilesRead = create(() => 0);

/** Files that come within this time, in milliseconds, are drawn at once: a whole film in view may need dozens. */
const TOGETHER = 100;
let telling = false;

function tellOfFiles(): void {
  if (telling) return;
  telling = true;
  setTimeout(() => {
    telling = false;
    useFilesRead.setState((count) => count + 1);
  }, TOGETHER);
}

/** Returns a function that returns the file at a path: null until it has been read, and for good if it can't be. */
function makeReader<T>(read: (url: string) => Promise<T>): (path: string) => T | null {
  const files = new Map<string, T | null>();
  return (path) => {
    const cached = files.get(path);
    if (cached !== undefined) return cached;
    files.set(path, null);
    read(mediaUrl(path)).then(
      (file) => {
        files.set(path, file);
        tellOfFiles();
      },
      () => {},
    );
    return null;
  };
}

export const pictureAt = makeReader(async (url) => {
  const picture = new Image();
  // Files have another origin than the page, and no texture could otherwise be made of what they are drawn on.
  picture.crossOrigin = 'anonymous';
  picture.src = url;
  await picture.decode();
  return picture;
});

/** The bytes of a peaks file. */
export const peaksAt = makeReader(async (url) => {
  const answer = await fetch(url);
  if (!answer.ok) throw new Error(`${url}: ${answer.status}`);
  return new Uint8Array(await answer.arrayBuffer());
});
