/**
 * The file of a take. It is written while the take is recorded, so that only the last moments are left when that ends, or
 * when the window closes.
 */

import { WAV_HEAD, wavHead } from '#shared/sound/wav.ts';
import { framesOf, isStereo, type Take, toFile } from '#window/engine/recorder.ts';
import { api } from '#window/state/api.ts';

/** Parts that are sent at once: a few seconds of sound. */
const AT_ONCE = 16;

/** Bytes of a sample. */
const SAMPLE = 2;

export class TakeFile {
  /** Null until the host has begun it. */
  private path: string | null = null;
  private readonly begun: Promise<string>;
  /** How much of the take was sent. */
  private parts = 0;
  private frames = 0;
  /** One until the sides differ; then all is sent anew. */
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
  get size(): number {
    return WAV_HEAD + this.frames * this.channels * SAMPLE;
  }

  /** Sends what has come of the take since the last time. */
  async write(take: Take): Promise<void> {
    const path = await this.begun;
    for (const sent of this.send(path, take)) await sent;
  }

  /** Gives the path once the disk has the whole take. */
  async finish(take: Take): Promise<string> {
    await this.write(take);
    const path = await this.begun;
    await this.close(path, take);
    return path;
  }

  /** For a page that is about to go, which can wait for nothing. Gives the path, null where the host has none yet. */
  leave(take: Take): string | null {
    const { path } = this;
    if (path === null) return null;
    for (const sent of this.send(path, take)) sent.catch(() => {});
    this.close(path, take).catch(() => {});
    return path;
  }

  drop(): void {
    this.begun.then((path) => api.recordingDrop(path)).catch(() => {});
  }

  private *send(path: string, { parts }: Take): Generator<Promise<void>> {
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
      yield api.recordingPart(path, at, toFile(next, this.channels));
    }
  }

  private async close(path: string, { rate }: Take): Promise<void> {
    const written = api.recordingPart(path, 0, wavHead(this.frames, this.channels, rate));
    await Promise.all([written, api.recordingFinish(path)]);
  }
}
