/**
 * The matte videos of the clips in the viewer. `MediaElements` asks for the mattes of the very frame that a clip shows,
 * and they are uploaded together.
 */

import { mediaUrl } from '#shared/mediaUrl.ts';
import type { Clip } from '#shared/project.ts';
import { matteSecond } from '#shared/tracking/neededMattes.ts';
import { type ClipMatte, matteTextures } from '../clipLayer/mattes.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { uploadFrame } from '../gl/frameCopies.ts';
import type { Mattes } from '../gl/selection.ts';
import { MatteStream } from '../loaded/MatteStream.ts';

/** `uploaded` is the second at which the frame on the GPU begins. */
type MatteFilm = { stream: MatteStream; uploaded: number };

/** How long an unused matte video stays open, in milliseconds. */
const KEPT = 6000;

export class MatteFilms {
  /** By texture key. */
  private readonly films = new Map<string, MatteFilm>();
  /** Those that the frame being drawn needs. */
  private readonly inUse = new Set<MatteFilm>();
  /** The uploaded mattes, by clip id. */
  private readonly shown = new Map<string, Mattes>();
  private readonly onFrame: () => void;

  constructor(onFrame: () => void) {
    this.onFrame = onFrame;
  }

  /** Returns the uploaded mattes of a clip. */
  texturesOf({ id }: Clip): Mattes {
    return this.shown.get(id) ?? {};
  }

  /**
   * Uploads all mattes of the picture at a footage second. Returns false if one of them isn't decoded yet: then the
   * earlier ones stay.
   */
  show(comp: Compositor, { id }: Clip, mattes: ClipMatte[], footage: number, copies: Promise<boolean>): boolean {
    const frames = [];
    for (const matte of mattes) {
      const second = matteSecond(matte.file, footage);
      if (second === null) continue;
      const film = this.open(matte, second, copies);
      if (!film.stream.broken) frames.push({ matte, film, frame: film.stream.at(second) });
    }
    if (frames.some(({ frame }) => !frame)) return false;
    for (const { matte, film, frame } of frames) {
      if (!frame || (film.uploaded === frame.start && comp.hasTexture(matte.key))) continue;
      uploadFrame(comp, matte.key, frame, frame.copy);
      film.uploaded = frame.start;
    }
    this.shown.set(id, matteTextures(frames.map(({ matte }) => matte)));
    return true;
  }

  /** Starts to decode the mattes at a footage second. */
  prepare(mattes: ClipMatte[], footage: number, copies: Promise<boolean>): void {
    for (const matte of mattes) {
      const second = matteSecond(matte.file, footage);
      if (second !== null) this.open(matte, second, copies).stream.at(second);
    }
  }

  private open({ key, file }: ClipMatte, second: number, copies: Promise<boolean>): MatteFilm {
    const url = mediaUrl(file.path);
    const film = this.films.get(key) ?? this.takeOver(url, second) ?? newFilm(url, copies, this.onFrame);
    this.films.set(key, film);
    this.inUse.add(film);
    return film;
  }

  /**
   * Reuses an open video that nothing needs any more. When a clip is cut, its new part then shows its matte at once.
   */
  private takeOver(url: string, second: number): MatteFilm | null {
    for (const [key, film] of this.films) {
      if (film.stream.url !== url || this.inUse.has(film) || !film.stream.reaches(second)) continue;
      this.films.delete(key);
      return { stream: film.stream, uploaded: Number.NaN };
    }
    return null;
  }

  /**
   * Call it after each frame: closes the videos that are no longer used, and adds the textures of the others to `keep`.
   */
  finishFrame(keep: Set<string>): void {
    const now = performance.now();
    for (const [key, film] of this.films) {
      if (this.inUse.has(film) || now - film.stream.lastUsed <= KEPT) keep.add(key);
      else {
        film.stream.close();
        this.films.delete(key);
      }
    }
    this.inUse.clear();
  }

  clear(): void {
    for (const { stream } of this.films.values()) stream.close();
    this.films.clear();
    this.shown.clear();
  }
}

function newFilm(url: string, copies: Promise<boolean>, onFrame: () => void): MatteFilm {
  return { stream: new MatteStream(url, copies, onFrame), uploaded: Number.NaN };
}
