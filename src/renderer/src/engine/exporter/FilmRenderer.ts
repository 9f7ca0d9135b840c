/**
 * Renders the frames of an export, one after another, for `jobs/export.ts`, which sends them to the encoder. A frame is
 * drawn only when everything that it shows has loaded: `FilmFiles` loads it. `FrameReadback` reads the drawn frames
 * back.
 */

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

/** How many seconds before a clip begins its files are opened. */
const AHEAD = 2;

type FilmOptions = Size & {
  /** Timeline second of the first frame. */
  from: number;
  fps: number;
  /** How many frames there are. */
  total: number;
  /** The background of frames is transparent instead of black. */
  seeThrough: boolean;
};

export class FilmRenderer {
  readonly log = new ExportLog();
  /** The pixel format of the frames. */
  readonly format: FrameFormat;
  private readonly project: Project;
  private readonly options: FilmOptions;
  private readonly comp = newCompositor();
  private readonly files = new FilmFiles(this.comp, this.log);
  private readonly cache: LayerCache = new Map();
  private readonly reader: FrameReadback;
  /** Frames are read into these in turn. */
  private readonly buffers: Uint8Array[];
  /** The last frame for which `openAhead` has opened the clips. */
  private openedUpTo = 0;
  /** What the next frame has to wait for. */
  private loading: Promise<void>[] = [];

  /** `project` has to be flattened. */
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
   * Returns every frame in order. While the caller uses one, the GPU draws the next. The bytes of a frame stay valid
   * until the fourth frame after it is requested.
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

  /** When the GPU is lost, any step can fail, with any error. That is reported as "no-gpu". */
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
    const clips = this.visibleClips(t);
    if (frame === 0) this.prepare(frame);
    while (this.loading.length > 0) {
      await Promise.all(this.loading);
      this.log.lap('seek');
      this.loading = this.uploadPictures(clips, t, keep);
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

  /** Starts to load what a frame shows, while the frame before it is drawn and sent. */
  private prepare(frame: number): void {
    const t = this.timeOf(frame);
    this.loading = this.uploadPictures(this.visibleClips(t), t, new Set());
    this.openAhead(frame);
    this.log.lap('upload');
  }

  /** For a clip without a picture: throws if it has a file, which then can't be read. */
  private async expectNoFile({ assetId = '' }: Clip): Promise<void> {
    const asset = this.project.assets[assetId];
    if (!asset || asset.missing) return;
    const isThere = await api.fileExists(asset.path);
    throw failed(isThere ? 'file-unreadable' : 'file-gone', { names: [asset.name] });
  }

  private visibleClips(t: number): Clip[] {
    return activeVisual(this.project, t).filter((clip) => groupActive(this.project, clip, t));
  }

  /** Uploads the pictures of the clips. Returns a promise for each picture that is still loading. */
  private uploadPictures(clips: Clip[], t: number, keep: Set<string>, isAhead = false): Promise<void>[] {
    const awaited: Promise<void>[] = [];
    const sources = { comp: this.comp, t, footage: this.files.footage(awaited, isAhead), cache: this.cache, keep };
    for (const clip of clips) clipLayer(sources, ownView(this.project, clip), seenAt(clip, t));
    return awaited;
  }

  /** Opens the files of the clips that begin soon, without waiting for them. */
  private openAhead(frame: number): void {
    const { fps, total } = this.options;
    const last = Math.min(total - 1, frame + Math.round(AHEAD * fps));
    while (this.openedUpTo < last) {
      const before = this.visibleClips(this.timeOf(this.openedUpTo));
      this.openedUpTo++;
      const t = this.timeOf(this.openedUpTo);
      const beginning = this.visibleClips(t).filter((clip) => !before.includes(clip));
      this.uploadPictures(beginning, t, new Set(), true);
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

/** Chooses the format that takes the least time to convert and to send. */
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
