import '#window/state/testing.ts';
import { afterEach, expect, it, vi } from 'vitest';
import { asset } from '#window/state/testing.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { PictureFiles, pictureKey } from './PictureFiles.ts';

afterEach(() => vi.unstubAllGlobals());

it('keeps the pictures that were shown last, until newer ones need the room', async () => {
  const side = 4000;
  vi.stubGlobal('fetch', async () => new Response());
  vi.stubGlobal('createImageBitmap', async () => ({ width: side, height: side, close() {} }));
  const textures = new Set<string>();
  const comp = { upload: (key: string) => textures.add(key), hasTexture: (key: string) => textures.has(key) };
  const pictures = new PictureFiles();
  const show = async (id: string) => {
    const picture = asset({ id, kind: 'image' });
    const known = pictures.show(comp as unknown as Compositor, picture);
    await expect.poll(() => pictures.show(comp as unknown as Compositor, picture)).not.toBeNull();
    return { known: known !== null, stay: pictures.tidy() };
  };
  await show('a');
  await show('b');
  expect(await show('a')).toEqual({ known: true, stay: ['a', 'b'].map((id) => pictureKey({ id })) });
  await show('c');
  expect(await show('d')).toEqual({ known: false, stay: ['d', 'c', 'a'].map((id) => pictureKey({ id })) });
});
