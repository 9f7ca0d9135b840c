/**
 * The file of a take. It is written while the take is recorded, so that only the last moments are left when that ends, or
 * when the window closes.
 */

import { nanoid } from 'nanoid';
import type { UnfinishedTake } from '#shared/media.ts';
import type { Asset } from '#shared/project.ts';
import { WAV_HEADER_SIZE, wavHeader } from '#shared/sound/wav.ts';
import { framesOf, isStereo, type Take, takeLength, toFileBytes } from '#window/engine/recorder.ts';
import { api } from '#window/state/api.ts';
import { fileName } from '#window/state/media/media.ts';

/** Parts that are sent at once: a few seconds of sound. */
const AT_ONCE = 4;

/** Bytes of a sample. */
const SAMPLE = 2;

/** A take as a media item, for when the host can't be asked about its file. */
export function takeItem({ path, size, duration }: UnfinishedTake): Asset {
  return {
    ...{ id: nanoid(8), path, name: fileName(path), kind: 'audio', duration, size, codec: 'pcm_s16le' },
    ...{ width: 0, height: 0, fps: 0, hasAudio: true, hasVideo: false },
  };
}

export class TakeFile {
  /** Null until the host has begun it. */
  private path: string | null = null;
  private readonly begun: Promise<string>;
  /** How much of the take was sent. */
  private parts = 0;
  private frames = 0;
  /** Mono until the two sides differ; then everything is sent again in stereo. */
  private channels: 1 | 2 = 1;

  constructor(projectId: string, name: string) {
    this.begun = api.recordingStart(projectId, name);
    this.begun.then(
      (path) => {
        this.path = path;
      },
      () => {},
    );
  }

  /** In bytes. */
  private get size(): number {
    return WAV_HEADER_SIZE + this.frames * this.channels * SAMPLE;
  }

  /** Sends what has come of the take since the last time. */
  async write(take: Take): Promise<void> {
    const path = await this.begun;
    try {
      for (const sent of this.send(path, take)) await sent;
    } catch (error) {
      // The host has lost what it had.
      this.parts = 0;
      this.frames = 0;
      throw error;
    }
  }

  /** Returns the path once the disk has the whole take. */
  async finish(take: Take): Promise<string> {
    await this.write(take);
    const path = await this.begun;
    await api.recordingFinish(path);
    return path;
  }

  /** For a page that is about to go, which can wait for nothing. Null where the host hasn't begun the file yet. */
  leave(take: Take): UnfinishedTake | null {
    const { path } = this;
    if (path === null) return null;
    for (const sent of this.send(path, take)) sent.catch(() => {});
    return { path, size: this.size, duration: takeLength(take) };
  }

  drop(): void {
    this.begun.then((path) => api.recordingDrop(path)).catch(() => {});
  }

  /** Sends the new parts, and then a header for all the sound so far: whatever happens next, the file can be played. */
  private *send(path: string, { parts, rate }: Take): Generator<Promise<void>> {
    while (this.parts < parts.length) {
      const next = parts.slice(this.parts, this.parts + AT_ONCE);
      if (this.channels === 1 && isStereo(next, this.frames)) {
        this.channels = 2;
        this.parts = 0;
        this.frames = 0;
        continue;
      }
      const at = this.size;
      this.parts += next.length;
      this.frames += framesOf(next);
      yield api.recordingPart(path, at, toFileBytes(next, this.channels));
    }
    yield api.recordingPart(path, 0, wavHeader(this.frames, this.channels, rate));
  }
}
