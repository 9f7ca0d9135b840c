/** Lists the files of a shared link without downloading them. */

import { createHash } from 'node:crypto';
import { basename } from 'node:path';
import { type CloudLink, downloadUrl, mediaKindOf, parseLink } from '#shared/links.ts';
import type { CloudFile, LinkListing } from '#shared/media.ts';
import type { AssetKind } from '#shared/project.ts';
import { fileExists, writeWhole } from '../wholeFile.ts';
import { cloudThumbPath } from './cloudPaths.ts';
import { fetchSmall } from './fetchLink.ts';
import { decodePercents, head, headTwice } from './head.ts';

const DRIVE = 'https://drive.google.com';
const AT_ONCE = 4;

type Link = Exclude<CloudLink, { problem: unknown }>;

export async function listLink(text: string): Promise<LinkListing> {
  const link = parseLink(text);
  if ('problem' in link) return { ok: false, problem: link.problem };
  try {
    return await (link.kind === 'folder' ? listFolder(link.id) : listFile(link));
  } catch (error) {
    return { ok: false, problem: 'failed', detail: String(error instanceof Error ? error.message : error) };
  }
}

async function listFolder(folderId: string): Promise<LinkListing> {
  const answer = await fetchSmall(`${DRIVE}/embeddedfolderview?id=${encodeURIComponent(folderId)}#list`);
  const page = await answer.text();
  if (!answer.ok || /accounts\.google\.com\/(v3\/)?signin|ServiceLogin/.test(page))
    return { ok: false, problem: 'private' };

  const { title, entries, hasIds } = readDriveFolder(page);
  const media = entries.flatMap(({ id, name }) => {
    const kind = mediaKindOf(name);
    return kind ? [{ id, name, kind }] : [];
  });
  if (media.length === 0) return { ok: false, problem: entries.length > 0 || !hasIds ? 'empty' : 'private' };

  const files: CloudFile[] = [];
  for (let first = 0; first < media.length; first += AT_ONCE)
    files.push(...(await Promise.all(media.slice(first, first + AT_ONCE).map(driveFile))));
  if (files.every((file) => file.size === 0)) return { ok: false, problem: 'private' };
  await Promise.all(files.map(addThumb));
  return { ok: true, provider: 'drive', title, files, skipped: entries.length - media.length };
}

async function driveFile({ id, name, kind }: Pick<CloudFile, 'id' | 'name' | 'kind'>): Promise<CloudFile> {
  const url = downloadUrl('drive', id, '');
  const found = await headTwice(url);
  return { id, provider: 'drive', name, kind, size: found?.size ?? 0, url, thumbUrl: driveThumb(id) };
}

function driveThumb(id: string): string {
  return `${DRIVE}/thumbnail?id=${encodeURIComponent(id)}&sz=w320`;
}

/** Reads the title of a Drive folder's page, and its entries that have a name. */
export function readDriveFolder(page: string): {
  title: string;
  entries: { id: string; name: string }[];
  hasIds: boolean;
} {
  const title = /<title[^>]*>([^<]*)/i.exec(page)?.[1]?.trim();
  const ids = Array.from(page.matchAll(/\bid="entry-([\w-]+)/g), (found) => found[1]!);
  const names = Array.from(page.matchAll(/class="[^"]*flip-entry-title"[^>]*>([^<]*)/g), (found) => found[1]!.trim());
  const entries = ids.flatMap((id, i) => (names[i] ? [{ id, name: decodeEntities(names[i]) }] : []));
  return { title: title ? decodeEntities(title) : 'Google Drive', entries, hasIds: ids.length > 0 };
}

/** Characters that HTML writes by name. */
const SIGNS: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', apos: "'" };

function decodeEntities(text: string): string {
  const plain = text.replace(/&(?:#(\d{1,5})|(amp|lt|gt|quot|apos));/g, (_, code, name: string) =>
    code ? String.fromCharCode(Number(code)) : SIGNS[name]!,
  );
  return decodePercents(plain.replace(/%u([\da-f]{4})/gi, (_, code) => String.fromCharCode(Number.parseInt(code, 16))));
}

const ENDINGS: Record<AssetKind, string> = { video: '.mp4', audio: '.mp3', image: '.jpg' };

async function listFile({ provider, id, url: link }: Link): Promise<LinkListing> {
  const url = downloadUrl(provider, id, link);
  const found = await head(url);
  if (!found) return { ok: false, problem: provider === 'direct' ? 'failed' : 'private' };
  const title = found.name || decodePercents(basename(new URL(link).pathname)) || 'file';
  const named = mediaKindOf(title);
  const kind = named ?? kindOfType(found.type);
  if (!kind) return { ok: false, problem: 'empty' };

  const file: CloudFile = {
    id: provider === 'drive' ? id : createHash('sha1').update(link).digest('hex').slice(0, 16),
    provider,
    name: named ? title : title + ENDINGS[kind],
    kind,
    size: found.size,
    url,
    ...(provider === 'drive' && { thumbUrl: driveThumb(id) }),
  };
  await addThumb(file);
  return { ok: true, provider, title, files: [file], skipped: 0 };
}

function kindOfType(type: string): AssetKind | null {
  const kind = type.toLowerCase().split('/', 1)[0];
  return kind === 'video' || kind === 'audio' || kind === 'image' ? kind : null;
}

async function addThumb(file: CloudFile): Promise<void> {
  const thumb = await fetchThumb(file);
  if (thumb) file.thumb = thumb;
}

/** Downloads the provider's thumbnail of a file, and returns its path; null when there is none. */
export async function fetchThumb(file: CloudFile): Promise<string | null> {
  if (!file.thumbUrl || file.kind === 'audio') return null;
  const path = cloudThumbPath(file);
  if (await fileExists(path)) return path;
  try {
    const answer = await fetchSmall(file.thumbUrl);
    if (!answer.ok || !/^image\//i.test(answer.headers.get('Content-Type') ?? '')) {
      await answer.body?.cancel();
      return null;
    }
    await writeWhole(path, new Uint8Array(await answer.arrayBuffer()));
    return path;
  } catch {
    return null;
  }
}
