/** Voice-overs. Their files are written while they are recorded, so that little is left to do when the window closes. */

import { type FileHandle, open } from 'node:fs/promises';
import { join } from 'node:path';
import { numbered, projectFolder, safeName } from './files.ts';
import { fileExists, finish, inOrder, makeBeside, unwritten } from './wholeFile.ts';

type Recording = {
  file: FileHandle;
  /** Why the disk doesn't take it. */
  failure: Error | null;
  /** Gives the file its name, or removes it. */
  end: (isWhole: boolean) => Promise<void>;
};

/** By the path that each will have. */
const running = new Map<string, Recording>();

/** Answers with the first free path of that name: "Voice.wav", "Voice (2).wav", … */
export async function recordingStart(projectId: string, name: string): Promise<string> {
  const folder = projectFolder('recordings', projectId);
  return inOrder(`names in ${folder}`, async () => {
    for (let n = 1; ; n++) {
      const path = join(folder, numbered(safeName(name, '.wav', 'Voice'), n, '.wav'));
      if (running.has(path) || (await fileExists(path))) continue;
      await begin(path);
      return path;
    }
  });
}

/** Settles once the file can be written to. */
function begin(path: string): Promise<void> {
  return new Promise((begun, refuse) => {
    const written = makeBeside(path, async (unfinished) => {
      const file = await open(unfinished, 'w');
      const isWhole = await new Promise<boolean>((resolve) => {
        const end = (isWhole: boolean) => {
          resolve(isWhole);
          return written;
        };
        running.set(path, { file, failure: null, end });
        begun();
      });
      await file.close();
      if (isWhole) await finish(unfinished, path);
    });
    written.catch((error) => refuse(unwritten(path, error)));
  });
}

export function recordingPart(path: string, at: number, bytes: Uint8Array): Promise<void> {
  return inOrder(path, async () => {
    const recording = running.get(path);
    if (!recording) return;
    if (recording.failure) throw recording.failure;
    try {
      for (let done = 0; done < bytes.length; ) {
        const { bytesWritten } = await recording.file.write(bytes, done, bytes.length - done, at + done);
        done += bytesWritten;
      }
    } catch (error) {
      recording.failure = unwritten(path, error);
      // A full disk gets its room back at once.
      await recording.end(false).catch(() => {});
      throw recording.failure;
    }
  });
}

export function recordingFinish(path: string): Promise<void> {
  return inOrder(path, async () => {
    const recording = running.get(path);
    if (!recording) throw new Error(`Nothing is recorded to ${path}`);
    running.delete(path);
    if (recording.failure) throw recording.failure;
    await recording.end(true).catch((error) => {
      throw unwritten(path, error);
    });
  });
}

export function recordingDrop(path: string): Promise<void> {
  return inOrder(path, async () => {
    const recording = running.get(path);
    running.delete(path);
    await recording?.end(false);
  });
}
