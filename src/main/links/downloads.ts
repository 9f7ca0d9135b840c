/**
 * Downloads the files of shared links, two at a time. The part that has arrived is kept, and continued in the next run.
 */

import { mkdir, open, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { type CloudAssetInfo, type CloudProgress, DISK_FULL, LINK_ENDED } from '#shared/media.ts';
import { isDiskFullError, roomLeft } from '../disk.ts';
import { readableSize } from '../media/source.ts';
import { fileExists, flushAndRename, inOrder } from '../wholeFile.ts';
import { isCloudPath, isCloudPathOf, partPath } from './cloudPaths.ts';
import {
  fetchLink,
  isLinkEnded,
  isPrivateAddress,
  isWebAddress,
  isWebPage,
  partOfFile,
  wholeSize,
} from './fetchLink.ts';

const AT_ONCE = 2;
/** How many attempts in a row may bring nothing. */
const ATTEMPTS = 4;
/** Pause after the first failed attempt, in milliseconds. It grows by as much with each further one. */
const REST = 800;
/** A connection is closed when nothing has arrived for this long, in milliseconds. */
const LONGEST_SILENCE = 30_000;
/** Time between two progress reports about one file, in milliseconds. */
const BETWEEN_NEWS = 200;

/** Called with a file's progress. */
export type DownloadListener = (progress: CloudProgress) => void;

export type Download = CloudProgress & {
  url: string;
  /** A download that is over but not `done` has an `error`. */
  state: 'waiting' | 'running' | 'over';
  tell: DownloadListener;
  toldAt: number;
  stop: AbortController;
};

/** By the final path of the file. */
const downloads = new Map<string, Download>();
const queue: Download[] = [];
let running = 0;

/** The last call of `resumeCloud`: the window reads a project's files at once after it, so readers wait for it here. */
let resumed: Promise<unknown> = Promise.resolve();

export async function downloadOf(path: string): Promise<Download | undefined> {
  await resumed;
  return downloads.get(path);
}

function progressOf({ path, received, total, done, error }: Download): CloudProgress {
  return { path, received, total, done, ...(error !== undefined && { error }) };
}

export function cloudState(): CloudProgress[] {
  return Array.from(downloads.values(), progressOf);
}

function tell(download: Download): void {
  download.toldAt = Date.now();
  download.tell(progressOf(download));
}

/** Starts to download a file, or goes on with it. Returns false when it is here already. */
export async function startDownload(
  path: string,
  url: string,
  total: number,
  tell: DownloadListener,
): Promise<boolean> {
  if (await fileExists(path)) return false;
  // If this fails on a full disk, so does the download, which reports it and can be tried again.
  await mkdir(dirname(path), { recursive: true }).catch(() => {});
  const received = (await readableSize(partPath(path))) ?? 0;
  const known = downloads.get(path);
  if (known && known.state !== 'over') {
    known.tell = tell;
    if (known.stop.signal.aborted) known.stop = new AbortController();
    return true;
  }
  const begun = { path, url, total, received, done: false };
  const download: Download = { ...begun, state: 'waiting', tell, toldAt: 0, stop: new AbortController() };
  downloads.set(path, download);
  queue.push(download);
  runNext();
  return true;
}

function runNext(): void {
  const next = running < AT_ONCE ? queue.shift() : undefined;
  if (!next) return;
  running++;
  next.state = 'running';
  inOrder(next.path, () => run(next)).finally(() => {
    running--;
    next.state = 'over';
    if (next.done && downloads.get(next.path) === next) downloads.delete(next.path);
    runNext();
  });
}

const HOPELESS: (string | undefined)[] = [DISK_FULL, LINK_ENDED];

async function run(download: Download): Promise<void> {
  let furthest = download.received;
  for (let failures = 0; failures < ATTEMPTS; ) {
    if (failures > 0) await pause(REST * failures, null, { signal: download.stop.signal }).catch(() => {});
    delete download.error;
    try {
      await downloadFile(download);
      download.done = true;
    } catch (error) {
      download.error = download.stop.signal.aborted ? 'stopped' : reasonOf(error);
    }
    tell(download);
    // `startDownload` may have started a stopped one again. Another attempt can't help against a full disk or a dead
    // link.
    if (download.done || download.stop.signal.aborted || HOPELESS.includes(download.error)) return;
    // A large file may lose its connection any number of times, as long as it makes progress.
    failures = download.received > furthest ? 1 : failures + 1;
    furthest = Math.max(furthest, download.received);
  }
}

function reasonOf(error: unknown): string {
  if (isDiskFullError(error)) return DISK_FULL;
  return error instanceof Error ? error.message : String(error);
}

async function downloadFile(download: Download): Promise<void> {
  const { path, total } = download;
  const part = partPath(path);
  download.received = (await readableSize(part)) ?? 0;
  if (download.received !== total) await receiveRest(download, part);
  await flushAndRename(part, path);
}

/** Downloads that are receiving data. Room for the rest of their files is reserved. */
const receiving = new Set<Download>();

/** Fails unless the rest of the file fits on the disk, together with the other files that are being received. */
async function expectRoom(download: Download): Promise<void> {
  const room = await roomLeft();
  const files = [...new Set([...receiving, download])];
  if (files.reduce((sum, { total, received }) => sum + total - received, 0) > room) throw new Error(DISK_FULL);
  receiving.add(download);
}

/** Downloads what is missing of an unfinished file, and adds it. The speech model comes this way too. */
export async function receiveRest(download: Download, part: string): Promise<void> {
  const { url, total, received, stop } = download;
  const silence = new AbortController();
  const timer = setTimeout(() => silence.abort(new Error('Nothing came any more')), LONGEST_SILENCE);
  const signal = AbortSignal.any([stop.signal, silence.signal]);
  const range = received > 0 && received < total ? `${received}-` : undefined;
  try {
    await expectRoom(download);
    const answer = await fetchLink(url, { range, signal });
    const start = await startOf(answer, download, part);
    // A server that can't send parts answers with the whole file, so the download starts again.
    const file = await open(part, start > 0 ? 'a' : 'w');
    try {
      download.received = start;
      for await (const piece of answer.body ?? []) {
        timer.refresh();
        await file.appendFile(piece);
        download.received += piece.length;
        if (download.received > total) break;
        if (Date.now() - download.toldAt < BETWEEN_NEWS) continue;
        tell(download);
        await expectRoom(download);
      }
      if (download.received > total) await file.truncate();
    } finally {
      await file.close();
    }
  } finally {
    clearTimeout(timer);
    receiving.delete(download);
  }
  if (download.received !== total) throw new Error('the connection ended early');
}

/** Returns where in the file the answer's bytes begin. Fails when the answer isn't the part that was asked for. */
async function startOf(answer: Response, { received, total }: Download, part: string): Promise<number> {
  const start = partOfFile(answer)?.start ?? 0;
  const size = wholeSize(answer);
  const isOther = size > 0 && size !== total;
  const refusal =
    (isLinkEnded(answer) && LINK_ENDED) ||
    (!answer.ok && `HTTP ${answer.status}`) ||
    (isWebPage(answer) && 'A web page came in place of the file') ||
    (isOther && 'The link has another file now') ||
    (answer.status === 206 && start !== received && 'Another part of the file came');
  if (!refusal) return start;
  await answer.body?.cancel();
  // The part that had arrived doesn't belong to the file that the link has now.
  if (answer.ok && isOther && start > 0) await rm(part);
  throw new Error(refusal);
}

/** Goes on with the downloads of a project that was opened. Returns the paths that aren't here yet. */
export async function resumeCloud(
  items: { path: string; cloud: CloudAssetInfo }[],
  tell: DownloadListener,
): Promise<string[]> {
  const paths = items.map(async ({ path, cloud }) => {
    const isComing = (await mayResume(path, cloud)) && (await startDownload(path, cloud.url, cloud.total, tell));
    return isComing ? [path] : [];
  });
  resumed = Promise.allSettled(paths);
  return (await Promise.all(paths)).flat();
}

/**
 * A project that someone else made could name any address. Private ones are only called if the download was begun here.
 */
async function mayResume(path: string, cloud: CloudAssetInfo): Promise<boolean> {
  const address = URL.parse(cloud.url);
  if (!address || !isWebAddress(address) || !isCloudPathOf(path, cloud) || !(cloud.total > 0)) return false;
  return (await fileExists(dirname(path))) || !(await isPrivateAddress(address));
}

/** Stops all downloads, and keeps what has arrived. */
export function stopDownloads(): void {
  for (const { stop } of downloads.values()) stop.abort();
}

/**
 * Stops downloads that aren't needed any more, and deletes what has arrived. What can't be deleted goes at the next
 * start.
 */
export async function dropDownloads(paths: string[]): Promise<void> {
  const dropped = paths.filter(isCloudPath);
  for (const path of dropped) {
    const download = downloads.get(path);
    if (!download) continue;
    downloads.delete(path);
    download.tell = () => {};
    download.stop.abort();
  }
  await Promise.all(dropped.map((path) => inOrder(path, () => rm(partPath(path), { force: true }).catch(() => {}))));
}
