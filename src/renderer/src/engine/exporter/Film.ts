/** Draws the frames of a film, each whole: what it shows is there before it is drawn. */

import { activeVisual, seenAt } from '#shared/motion/clipTime.ts';
import { groupActive, groupWindow, ownView } from '#shared/nest.ts';
import type { Clip, Project } from '#shared/project.ts';
import { clipEnd } from '#shared/tracks.ts';
import type { LayerCache, Size } from '../clipLayer/kind.ts';
import { clipLayer } from '../clipLayer/kinds.ts';
import { drawFrame } from '../frame/drawFrame.ts';
import { Compositor } from '../gl/Compositor.ts';
import { getLut } from '../luts.ts';
import { FilmFiles } from './FilmFiles.ts';
import { FrameReader } from './FrameReader.ts';
import type { Stopwatch } from './Stopwatch.ts';

/** The files of a clip are opened this long before it comes on, in seconds of the film. */
const AHEAD = 1;

export type FilmOptions = Size & {
  /** Timeline second of the first frame. */
  from: number;
  fps: number;
  /** How many frames there are. */
  total: number;
  /** Without anything behind it, a frame is transparent instead of black. */
  seeThrough: boolean;
};

export class Film {
  private readonly project: Project;
  private readonly options: FilmOptions;
  private readonly comp = new Compositor(document.createElement('canvas'));
  readonly files = new FilmFiles(this.comp);
  private readonly cache: LayerCache = new Map();
  private readonly reader: FrameReader;

  /** `project` is flattened. */
  constructor(project: Project, options: FilmOptions) {
    const { comp } = this;
    this.project = project;
    this.options = options;
    this.reader = new FrameReader(comp, options.seeThrough);
    comp.lutProvider = getLut;
    comp.seeThrough = options.seeThrough;
    comp.setSize(options.width, options.height, project.width, project.height);
  }

  /**
   * Every frame in its order: RGBA, the bottom row first. The GPU draws the next one meanwhile. The bytes stay as they
   * are until the frame after the next is asked for.
   */
  async *frames(watch: Stopwatch): AsyncGenerator<Uint8Array, void, void> {
    const { width, height, total } = this.options;
    if (!this.comp.fullSize || Math.max(width, height) > this.comp.gpu.maxSize) {
      throw new Error('The picture is too large for this GPU');
    }
    const buffers = [new Uint8Array(width * height * 4), new Uint8Array(width * height * 4)] as const;
    await this.draw(0, watch);
    for (let frame = 0; frame < total; frame++) {
      if (frame + 1 < total) await this.draw(frame + 1, watch);
      const pixels = buffers[frame % 2 === 0 ? 0 : 1];
      await this.reader.finish(pixels);
      watch.lap('read');
      yield pixels;
    }
  }

  private timeOf(frame: number): number {
    return this.options.from + frame / this.options.fps;
  }

  private async draw(frame: number, watch: Stopwatch): Promise<void> {
    const { comp, project, options } = this;
    const t = this.timeOf(frame);
    this.openAhead(frame + Math.round(AHEAD * options.fps));

    const keep = new Set<string>();
    const clips = this.seen(t);
    for (;;) {
      const awaited = this.ask(clips, t, keep);
      watch.lap('upload');
      if (awaited.length === 0) break;
      await Promise.all(awaited);
      watch.lap('seek');
    }
    const sources = { comp, t, footage: this.files.footage([]), cache: this.cache, keep };
    drawFrame(comp, project, t, (clip, view) => clipLayer(sources, view, clip));
    this.reader.begin();
    watch.lap('read');

    comp.releaseExcept(keep);
    this.releaseBefore(t);
  }

  private seen(t: number): Clip[] {
    return activeVisual(this.project, t).filter((clip) => groupActive(this.project, clip, t));
  }

  /** Has the pictures of the clips on the GPU, and answers what has still to come for them. */
  private ask(clips: Clip[], t: number, keep: Set<string>): Promise<void>[] {
    const awaited: Promise<void>[] = [];
    const sources = { comp: this.comp, t, footage: this.files.footage(awaited), cache: this.cache, keep };
    for (const clip of clips) clipLayer(sources, ownView(this.project, clip), seenAt(clip, t));
    return awaited;
  }

  /** Asks for the clips that begin with a later frame, and doesn't wait for them. */
  private openAhead(frame: number): void {
    if (frame >= this.options.total) return;
    const before = this.seen(this.timeOf(frame - 1));
    const beginning = this.seen(this.timeOf(frame)).filter((clip) => !before.includes(clip));
    this.ask(beginning, this.timeOf(frame), new Set());
  }

  private releaseBefore(t: number): void {
    const { project, cache } = this;
    const isOver = (id: string) => {
      const clip = project.clips[id];
      return !clip || Math.min(clipEnd(clip), groupWindow(project, clip)[1]) <= t;
    };
    this.files.release(isOver);
    for (const id of cache.keys()) if (isOver(id)) cache.delete(id);
  }

  close(): void {
    this.files.release(() => true);
    this.comp.dispose();
  }
}
