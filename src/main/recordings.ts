/**
 * Voice-overs. They are written to disk while they are recorded, under an unfinished name. A recording that was broken
 * off is found by that name when its project is opened next.
 */

import { open, readdir, readFile, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { UnfinishedTake } from '#shared/media.ts';
import { WAV_HEADER_SIZE, wavDuration } from '#shared/sound/wav.ts';
import { numberedName, projectFolder, safeName } from './files.ts';
import {
  fileExists,
  flushAndRename,
  inOrder,
  type UnsavedFile,
  writeError,
  writeNew,
  writeWhole,
} from './wholeFile.ts';

const UNFINISHED = '.part';
const unfinishedPath = (path: string) => path + UNFINISHED;

/** The recordings by their final paths: null for one that is on disk, or its sound if the disk has refused it. */
const takes = new Map<string, Uint8Array | null>();

/** Begins a recording, and returns its path: the first free one of "Voice.wav", "Voice (2).wav", … */
export async function recordingStart(projectId: string, name: string): Promise<string> {
  const folder = projectFolder('recordings', projectId);
  return inOrder(`names in ${folder}`, async () => {
    for (let n = 1; ; n++) {
      const path = join(folder, numberedName(safeName(name, '.wav', 'Voice'), n, '.wav'));
      if (takes.has(path) || (await fileExists(path)) || (await fileExists(unfinishedPath(path)))) continue;
      takes.set(path, new Uint8Array());
      await store(path).catch(() => {});
      return path;
    }
  });
}

/**
 * Adds a part to a recording. If the disk refuses it, the whole recording is kept in memory. Rejects when the earlier
 * parts are lost.
 */
export function recordingPart(path: string, at: number, bytes: Uint8Array): Promise<void> {
  return inOrder(path, async () => {
    const sound = takes.get(path);
    if (sound === undefined) return;
    if (sound) {
      takes.set(path, withPart(sound, at, bytes));
      return;
    }
    const part = unfinishedPath(path);
    try {
      await writeAt(part, at, bytes);
    } catch {
      takes.set(path, new Uint8Array());
      takes.set(path, withPart(await readFile(part), at, bytes));
      // This makes room on a full disk.
      await rm(part);
    }
  });
}

async function writeAt(path: string, at: number, bytes: Uint8Array): Promise<void> {
  const file = await open(path, 'r+');
  try {
    for (let done = 0; done < bytes.length; ) {
      const { bytesWritten } = await file.write(bytes, done, bytes.length - done, at + done);
      done += bytesWritten;
    }
  } finally {
    await file.close();
  }
}

function withPart(sound: Uint8Array, at: number, bytes: Uint8Array): Uint8Array {
  const whole = Buffer.concat([sound], Math.max(sound.length, at + bytes.length));
  whole.set(bytes, at);
  return whole;
}

/** Writes a recording that is still in memory to disk. */
async function store(path: string): Promise<void> {
  const sound = takes.get(path);
  if (!sound) return;
  await writeWhole(unfinishedPath(path), sound).catch((error) => {
    throw writeError(path, error);
  });
  takes.set(path, null);
}

export function recordingFinish(path: string): Promise<void> {
  return inOrder(path, async () => {
    if (!takes.has(path)) throw new Error(`Nothing is recorded to ${path}`);
    await store(path);
    await flushAndRename(unfinishedPath(path), path).catch((error) => {
      throw writeError(path, error);
    });
    takes.delete(path);
  });
}

export function recordingDrop(path: string): Promise<void> {
  return inOrder(path, async () => {
    if (takes.delete(path)) await rm(unfinishedPath(path), { force: true });
  });
}

export function unsavedRecordings(): UnsavedFile[] {
  return [...takes].flatMap(([path, content]) =>
    content ? [{ path, content, save: () => inOrder(path, () => store(path)) }] : [],
  );
}

/** Saves a recording that the last run couldn't. If its file exists after all, that one is kept: it may hold more. */
export async function takeBackRecording(path: string, sound: Uint8Array): Promise<void> {
  await writeNew(unfinishedPath(path), sound);
}

/** Returns a project's unfinished recordings. Rejects while the disk refuses one of them. */
export async function recordingsLeft(projectId: string): Promise<UnfinishedTake[]> {
  const folder = projectFolder('recordings', projectId);
  for (const { path, save } of unsavedRecordings()) if (dirname(path) === folder) await save();
  const left: UnfinishedTake[] = [];
  for (const name of await readdir(folder).catch(() => [])) {
    if (!name.endsWith(UNFINISHED)) continue;
    const path = join(folder, name.slice(0, -UNFINISHED.length));
    if (!takes.has(path)) takes.set(path, null);
    const take = await examine(path);
    if (take.duration > 0) left.push(take);
    else if (take.size <= WAV_HEADER_SIZE) await recordingDrop(path);
  }
  return left;
}

async function examine(path: string): Promise<UnfinishedTake> {
  const file = await open(unfinishedPath(path));
  try {
    const { size } = await file.stat();
    const { buffer } = await file.read(new Uint8Array(WAV_HEADER_SIZE), 0, WAV_HEADER_SIZE, 0);
    return { path, size, duration: wavDuration(buffer, size) };
  } finally {
    await file.close();
  }
}
