/**
 * Makes media items from the files of a shared link. They can be edited while their files are still being downloaded.
 */

import { randomUUID } from 'node:crypto';
import type { CloudAssetInfo, CloudFile } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { probe } from '../media/probe.ts';
import { readableSize } from '../media/source.ts';
import { cloudFilePath } from './cloudPaths.ts';
import { type DownloadListener, downloadOf, startDownload } from './downloads.ts';
import { headTwice } from './head.ts';
import { fetchThumb } from './listing.ts';
import { withRelay } from './relay.ts';

/** Returns the media items in the order of the files, without files that can't be read. `from` is the link's title. */
export async function addFromLink(files: CloudFile[], from: string, tell: DownloadListener): Promise<Asset[]> {
  const assets: Asset[] = [];
  for (const file of files) {
    const asset = await addFile(file, from, tell).catch(() => null);
    if (asset) assets.push(asset);
  }
  return assets;
}

/** Returns the path for a file. If the link had another file of that name before, it gets a numbered name. */
async function findPlace(file: CloudFile): Promise<string> {
  for (let n = 1; ; n++) {
    const path = cloudFilePath(n > 1 ? { ...file, name: `${n} ${file.name}` } : file);
    const size = (await readableSize(path)) ?? (await downloadOf(path))?.total ?? file.size;
    if (size === file.size || file.size === 0) return path;
  }
}

async function addFile(file: CloudFile, from: string, tell: DownloadListener): Promise<Asset | null> {
  const { name, provider, id: fileId, url } = file;
  const path = await findPlace(file);
  const infoOf = (total: number): CloudAssetInfo => ({ provider, fileId, url, total, from });
  const here = await readableSize(path);
  if (here !== null) {
    const asset = await probe(path, randomUUID());
    return asset && { ...asset, name, cloud: infoOf(here) };
  }

  const found = await headTwice(url);
  if (!found?.size) return null;
  const { size } = found;
  const asset = await withRelay(found, (address) => probe(path, randomUUID(), { url: address, size }));
  if (!asset) return null;
  const thumb = file.thumb ?? (await fetchThumb(file));
  await startDownload(path, url, found.size, tell);
  return { ...asset, name, cloud: { ...infoOf(found.size), pending: true }, ...(thumb && { thumb }) };
}
