/** Draws the frames of a film, each whole: what it shows is there before it is drawn. */

import { failed } from '#shared/exportFailure.ts';
import type { Size } from '#shared/geometry.ts';
import type { FrameFormat } from '#shared/media.ts';
import { activeVisual, seenAt } from '#shared/motion/clipTime.ts';
import type { Clip, Project } from '#shared/project.ts';
import { groupActive, groupWindow, ownView } from '#shared/timeline/nest.ts';
import { clipEnd } from '#shared/timeline/tracks.ts';
import { matteId } from '#shared/tracking/mattes.ts';
import { neededMattes } from '#shared/tracking/neededMattes.ts';
import { api } from '#window/state/api.ts';
import type { LayerCache } from '../clipLayer/kind.ts';
import { clipLayer } from '../clipLayer/kinds.ts';
import { drawFrame } from '../frame/drawFrame.ts';
import type { ResolveLayer } from '../frame/frame.ts';
import { Compositor } from '../gl/Compositor.ts';
import { fitsNv12 } from '../gl/passes/nv12.ts';
import { getLut } from '../loaded/luts.ts';
import { setWaveProject } from '../loaded/waves.ts';
import { ExportLog } from './ExportLog.ts';
import { FilmFiles } from './FilmFiles.ts';
import { BYTES_PER_PIXEL, FrameReadback } from './FrameReadback.ts';

/** The files of a clip are opened this long before it comes on, in seconds of the film. */
const AHEAD = 2;

type FilmOptions = Size & {
  /** Timeline second of the first frame. */
  from: number;
  fps: number;
  /** How many frames there are. */
  total: number;
  /** Without anything behind it, a frame is transparent instead of black. */
  seeThrough: boolean;
};

export class FilmRenderer {
  readonly log = new ExportLog();
  /** What its frames come in. */
  readonly format: FrameFormat;
  private readonly project: Project;
  private readonly options: FilmOptions;
  private readonly comp = newCompositor();
  private readonly files = new FilmFiles(this.comp, this.log);
  private readonly cache: LayerCache = new Map();
  private readonly reader: FrameReadback;
  /** What the frames are read into by turns. */
  private readonly buffers: Uint8Array[];
  /** The last frame whose clips were asked for. */
  private opened = 0;
  /** What the next frame has to wait for. */
  private coming: Promise<void>[] = [];

  /** `project` is flattened. */
  constructor(project: Project, options: FilmOptions) {
    const { comp } = this;
    if (Math.max(options.width, options.height) > comp.gpu.maxSize) {
      comp.dispose();
      throw failed('too-large');
    }
    this.project = project;
    this.options = options;
    setWaveProject(project);
    this.format = formatOf(comp, options);
    this.reader = new FrameReadback(comp, this.format);
    const length = options.width * options.height * BYTES_PER_PIXEL[this.format];
    this.buffers = Array.from({ length: 5 }, () => new Uint8Array(length));
    comp.lutProvider = getLut;
    comp.seeThrough = options.seeThrough;
    comp.setSize(options.width, options.height, project.width, project.height);
  }

  /**
   * Every frame in its order. The GPU draws the next one meanwhile. The bytes stay as they are until the fourth frame
   * from there is asked for.
   */
  async *frames(): AsyncGenerator<Uint8Array, void, void> {
    const { total } = this.options;
    this.log.begin();
    await this.tryToDraw(0);
    for (let frame = 0; frame < total; frame++) {
      if (frame + 1 < total) await this.tryToDraw(frame + 1);
      const pixels = await this.reader.finish();
      this.log.lap('read');
      yield pixels;
    }
  }

  private timeOf(frame: number): number {
    return this.options.from + frame / this.options.fps;
  }

  /** Without a GPU, whatever comes next fails, and says something else. */
  private async tryToDraw(frame: number): Promise<void> {
    try {
      await this.draw(frame);
    } catch (error) {
      throw this.comp.lost ? failed('no-gpu', { details: String(error) }) : error;
    }
  }

  private async draw(frame: number): Promise<void> {
    const { comp, project } = this;
    const t = this.timeOf(frame);
    const keep = new Set<string>();
    const clips = this.seen(t);
    if (frame === 0) this.prepare(frame);
    while (this.coming.length > 0) {
      await Promise.all(this.coming);
      this.log.lap('seek');
      this.coming = this.ask(clips, t, keep);
      this.log.lap('upload');
    }
    const sources = { comp, t, footage: this.files.footage([]), cache: this.cache, keep };
    const unread: Clip[] = [];
    const resolve: ResolveLayer = (clip, view) => {
      const layer = clipLayer(sources, view, clip);
      if (!layer) unread.push(clip);
      else if (neededMattes(clip, project).some((use) => !layer.mattes?.[matteId(use)])) {
        throw failed('matte-not-ready', { names: [clip.name] });
      }
      return layer;
    };
    drawFrame(comp, project, t, resolve, keep);
    this.reader.begin(this.buffers[frame % this.buffers.length]!);
    this.log.lap('read');
    for (const clip of unread) await this.expectNoFile(clip);

    comp.releaseExcept(keep);
    this.releaseBefore(t);
    if (frame + 1 < this.options.total) this.prepare(frame + 1);
  }

  /** Asks for what a frame shows, which comes while the one before it is drawn and sent. */
  private prepare(frame: number): void {
    const t = this.timeOf(frame);
    this.coming = this.ask(this.seen(t), t, new Set());
    this.openAhead(frame);
    this.log.lap('upload');
  }

  /** A clip may have no picture, but never because its file can't be read. */
  private async expectNoFile({ assetId = '' }: Clip): Promise<void> {
    const asset = this.project.assets[assetId];
    if (!asset || asset.missing) return;
    const isThere = await api.fileExists(asset.path);
    throw failed(isThere ? 'file-unreadable' : 'file-gone', { names: [asset.name] });
  }

  private seen(t: number): Clip[] {
    return activeVisual(this.project, t).filter((clip) => groupActive(this.project, clip, t));
  }

  /** Uploads the pictures of the clips, and returns what has still to be loaded for them. */
  private ask(clips: Clip[], t: number, keep: Set<string>, isAhead = false): Promise<void>[] {
    const awaited: Promise<void>[] = [];
    const sources = { comp: this.comp, t, footage: this.files.footage(awaited, isAhead), cache: this.cache, keep };
    for (const clip of clips) clipLayer(sources, ownView(this.project, clip), seenAt(clip, t));
    return awaited;
  }

  /** Asks for the clips that begin soon, and doesn't wait for them. */
  private openAhead(frame: number): void {
    const { fps, total } = this.options;
    const last = Math.min(total - 1, frame + Math.round(AHEAD * fps));
    while (this.opened < last) {
      const before = this.seen(this.timeOf(this.opened));
      this.opened++;
      const t = this.timeOf(this.opened);
      const beginning = this.seen(t).filter((clip) => !before.includes(clip));
      this.ask(beginning, t, new Set(), true);
    }
  }

  private releaseBefore(t: number): void {
    const { project, cache } = this;
    const isOver = (clip?: Clip) => !clip || Math.min(clipEnd(clip), groupWindow(project, clip)[1]) <= t;
    this.files.release(isOver);
    for (const id of cache.keys()) if (isOver(project.clips[id])) cache.delete(id);
  }

  close(): void {
    this.files.release(() => true);
    this.comp.dispose();
  }
}

/** What takes the least time to make and to send. */
function formatOf({ gpu }: Compositor, options: FilmOptions): FrameFormat {
  if (options.seeThrough) return 'rgba';
  if (gpu.isSoftware) return 'yuv420p';
  return fitsNv12(options) ? 'nv12' : 'rgba';
}

function newCompositor(): Compositor {
  try {
    return new Compositor(document.createElement('canvas'));
  } catch (error) {
    throw failed('no-gpu', { details: String(error) });
  }
}
