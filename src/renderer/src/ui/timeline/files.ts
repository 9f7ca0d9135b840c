/** The files that clips are drawn from. Each is read once, when it is first drawn, and kept while the window is open. */

import { create } from 'zustand';
import { mediaUrl } from '#window/state/store.ts';

/** How many files have been read; a canvas that shows some is drawn again when it changes. */
export const useFilesRead = create(() => 0);

/** Gives a file once it is read, and null before, or for good when it can't be. */
function reader<T>(read: (url: string) => Promise<T>): (path: string) => T | null {
  const files = new Map<string, T | null>();
  return (path) => {
    const known = files.get(path);
    if (known !== undefined) return known;
    files.set(path, null);
    read(mediaUrl(path)).then(
      (file) => {
        files.set(path, file);
        useFilesRead.setState((count) => count + 1);
      },
      () => {},
    );
    return null;
  };
}

export const pictureAt = reader(async (url) => {
  const picture = new Image();
  picture.src = url;
  await picture.decode();
  return picture;
});

/** The bytes of a peaks file. */
export const peaksAt = reader(async (url) => {
  const answer = await fetch(url);
  if (!answer.ok) throw new Error(`${url}: ${answer.status}`);
  return new Uint8Array(await answer.arrayBuffer());
});
