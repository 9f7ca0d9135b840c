/**
 * The media elements that decode and play the clips' files in the viewer. Each clip has its own, so that each can be at
 * its own time. Only the clips at the playhead and within seconds of it have one. In exports, `exporter/FilmFiles.ts`
 * has this role.
 */

import { clipIdOfCard } from '#shared/layers/cards.ts';
import { assetUrl } from '#shared/mediaUrl.ts';
import { footageTime, speedNow } from '#shared/motion/ramp.ts';
import type { Asset, Clip, ClipKind, Project } from '#shared/project.ts';
import type { UploadedPicture } from '../clipLayer/kind.ts';
import type { ClipMatte } from '../clipLayer/mattes.ts';
import type { Compositor } from '../gl/Compositor.ts';
import { canCopyFrames, copyFrame, type FrameCopy, uploadFrame } from '../gl/frameCopies.ts';
import { cleanPath } from '../loaded/cleanedSound.ts';
import { footageSecond, playerTime } from '../playerTime.ts';
import { soundsAt } from './activeSounds.ts';
import { MatteFilms } from './MatteFilms.ts';
import type { SoundBus } from './SoundBus.ts';
import { playAt, type SyncedPlayer, standAt } from './syncPlayer.ts';

type ClipMedia = SyncedPlayer & {
  el: HTMLVideoElement | HTMLAudioElement;
  kind: ClipKind;
  url: string;
  /** As it was when the element was opened. */
  asset: Asset;
  /** Null for a file without sound. */
  gain: GainNode | null;
  /** It seeks or loads, and its new picture hasn't come yet. */
  awaitsPicture: boolean;
  /** It has just started to play, and still shows the picture at which it was paused. */
  isStarting: boolean;
  /** Its picture has changed since the last upload. */
  hasNewPicture: boolean;
  /** A copy of that picture, when uploading a copy is faster. */
  copy: FrameCopy | null;
  /** The footage second of the uploaded picture; null for clips without mattes. */
  shownSecond: number | null;
  /** The footage second of the picture that waits for its mattes. */
  waitingSecond: number | null;
  /** The mattes of a picture are still loading. */
  lacksMattes: boolean;
  /** The last second of its file that it was sent to while it wasn't seeking, and when that was. */
  sought: { second: number; at: number };
  /** Milliseconds of the window. */
  lastUsed: number;
};

/** Another clip's element is reused if it is this close to the needed time, in seconds. */
const NEAR = 0.1;

/** How long an unused element is kept, in milliseconds. */
const KEPT = 6000;

/** How long an element may seek to a part that isn't downloaded, while another part is needed, in milliseconds. */
const PATIENCE = 500;

/** The texture key of the picture that waits for its mattes. */
function waitingKey(clipId: string): string {
  return `${clipId}:next`;
}

/** The key of an element that plays a clip's cleaned sound is the clip's id with this suffix. */
const CLEANED_SUFFIX = ':clean';

function clipIdOf(key: string): string {
  return clipIdOfCard(key.endsWith(CLEANED_SUFFIX) ? key.slice(0, -CLEANED_SUFFIX.length) : key);
}

export class MediaElements {
  private readonly byClip = new Map<string, ClipMedia>();
  /** The cleaned copies that were played, by path. */
  private readonly cleaned = new Map<string, Asset>();
  /** The elements that the current frame needs. */
  private readonly inUse = new Set<ClipMedia>();
  /** When the last frame was finished, in milliseconds of the window. */
  private lastFrameAt = 0;
  /** Whether pictures are copied before they are uploaded. Null until the first one is shown. */
  private copies: Promise<boolean> | null = null;
  private readonly bus: SoundBus;
  private readonly onPicture: () => void;
  private readonly mattes: MatteFilms;

  constructor(bus: SoundBus, onPicture: () => void) {
    this.bus = bus;
    this.onPicture = onPicture;
    this.mattes = new MatteFilms(onPicture);
  }

  /**
   * Uploads the clip's picture at `t` under the clip's id, and returns its size. While the new picture or its mattes
   * are loading, the last one stays.
   */
  show(
    comp: Compositor,
    clip: Clip,
    asset: Asset,
    t: number,
    rate: number,
    mattes: ClipMatte[],
  ): UploadedPicture | null {
    this.copies ??= canCopyFrames(comp);
    const media = this.elementAt(clip, asset, t, rate);
    const { el, copy } = media;
    if (!('videoWidth' in el)) return null;
    const { videoWidth: width, videoHeight: height } = el;
    const hasPicture = copy || el.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;
    // A player outside the page can get stuck on its first picture for a quarter of a second, unless that is read.
    if (media.isStarting && el.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) new VideoFrame(el).close();
    media.lacksMattes &&= mattes.length > 0;
    if (mattes.length > 0) this.showWithMattes(comp, clip, asset, media, hasPicture ? el : null, mattes);
    else if (hasPicture && (media.hasNewPicture || !comp.hasTexture(clip.id))) {
      if (copy) comp.lendPixels(clip.id, copy.width, copy.height, copy.pixels);
      else comp.upload(clip.id, el, width, height);
      media.hasNewPicture = false;
      media.shownSecond = null;
      media.waitingSecond = null;
    }
    if (!comp.hasTexture(clip.id)) return null;
    const size = width > 0 ? { width, height } : { width: asset.width, height: asset.height };
    return mattes.length > 0 ? { ...size, mattes: this.mattes.texturesOf(clip) } : size;
  }

  /**
   * Shows a picture together with its mattes. While these load, it waits on the GPU, and newer pictures are skipped.
   */
  private showWithMattes(
    comp: Compositor,
    clip: Clip,
    asset: Asset,
    media: ClipMedia,
    el: HTMLVideoElement | null,
    mattes: ClipMatte[],
  ): void {
    const waiting = waitingKey(clip.id);
    const showMattes = (second: number) => {
      media.lacksMattes = !this.mattes.show(comp, clip, mattes, second, this.copies!);
      return !media.lacksMattes;
    };
    if (media.waitingSecond !== null && comp.hasTexture(waiting)) {
      if (!showMattes(media.waitingSecond)) return;
      comp.rename(waiting, clip.id);
      media.shownSecond = media.waitingSecond;
      media.waitingSecond = null;
      // A newer picture may have come meanwhile.
      if (!media.hasNewPicture) return;
    }
    if (media.shownSecond !== null && !media.hasNewPicture && comp.hasTexture(clip.id)) {
      // The picture is the same, but mattes may have been added since.
      showMattes(media.shownSecond);
      return;
    }
    if (!el) return;
    const { copy } = media;
    // The element can go on to another frame at any time, so this one is held.
    const frame = copy ? null : new VideoFrame(el);
    const second = footageSecond(asset, (copy ?? frame!).timestamp / 1e6);
    const hasMattes = showMattes(second);
    const picture = { image: frame ?? el, width: el.videoWidth, height: el.videoHeight };
    uploadFrame(comp, hasMattes ? clip.id : waiting, picture, copy);
    frame?.close();
    media.hasNewPicture = false;
    if (hasMattes) media.shownSecond = second;
    else media.waitingSecond = second;
  }

  /** Returns the clip's element, and syncs it to `t`: it plays at `rate`, or is paused if that is 0. */
  elementAt(clip: Clip, asset: Asset, t: number, rate: number): ClipMedia {
    const url = assetUrl(asset);
    let media = this.byClip.get(clip.id);
    const second = playerTime(asset, footageTime(clip, t));
    // An element that failed can work again when its file has changed, for example when it is downloaded completely.
    const isBroken = media?.el.error && media.asset !== asset;
    const speed = rate > 0 ? speedNow(clip, t) * rate : 0;
    if (media?.url !== url || isBroken || (asset.cloud?.pending && this.isLost(media, second, speed))) {
      this.close(clip.id);
      media = this.takeOver(clip, url, second) ?? this.open(clip, asset, url);
      this.byClip.set(clip.id, media);
    }
    this.inUse.add(media);
    if (!media.el.seeking) media.sought = { second, at: performance.now() };
    media.isStarting ||= speed > 0 && media.el.paused;
    if (speed > 0) playAt(media, second, speed);
    else standAt(media, second);
    media.awaitsPicture ||= media.el.seeking;
    return media;
  }

  /**
   * Whether an element is stuck in a part of its file that isn't downloaded, while another part is needed. A player
   * that waits for data can't seek anywhere else, so it has to be replaced.
   */
  private isLost({ el, sought }: ClipMedia, second: number, speed: number): boolean {
    const waited = performance.now() - sought.at;
    const ahead = second - sought.second;
    const isElsewhere = ahead < -NEAR || ahead > NEAR + (speed * waited) / 1000;
    if (!isElsewhere || !(el.seeking || el.error)) return false;
    // A later frame checks again.
    if (waited < PATIENCE) setTimeout(this.onPicture, PATIENCE - waited);
    return waited >= PATIENCE;
  }

  /** Reuses an element that no clip needs any more. When a clip is cut, its new part then shows its picture at once. */
  private takeOver(clip: Clip, url: string, second: number): ClipMedia | null {
    for (const [id, media] of this.byClip) {
      const fits = media.url === url && media.kind === clip.kind && !media.el.error && !this.inUse.has(media);
      if (!fits || Math.abs(media.el.currentTime - second) > NEAR) continue;
      this.byClip.delete(id);
      return media;
    }
    return null;
  }

  private open(clip: Clip, asset: Asset, url: string): ClipMedia {
    const el = document.createElement(clip.kind === 'audio' ? 'audio' : 'video');
    el.crossOrigin = 'anonymous';
    el.preload = 'auto';
    el.muted = !asset.hasAudio;
    el.src = url;
    const media: ClipMedia = {
      el,
      kind: clip.kind,
      url,
      asset,
      gain: asset.hasAudio ? this.bus.route(el) : null,
      awaitsPicture: true,
      isStarting: false,
      hasNewPicture: false,
      copy: null,
      shownSecond: null,
      waitingSecond: null,
      lacksMattes: false,
      sought: { second: 0, at: performance.now() },
      lastUsed: 0,
      nudging: false,
      sentAt: Number.NEGATIVE_INFINITY,
      lead: 0,
    };
    const pictureCame = async () => {
      const copies = 'videoWidth' in el && (await this.copies);
      const copy = copies ? await copyFrame(el, media.copy).catch(() => null) : null;
      // The element was closed meanwhile.
      if (!el.src) return;
      media.awaitsPicture = el.seeking;
      // Several events can come for the same picture.
      if (!copy || copy !== media.copy) {
        media.copy = copy;
        media.hasNewPicture = true;
        media.isStarting = false;
      }
      // Also for the same picture: the playhead may have gone on during a seek, and only a frame sends the player there.
      this.onPicture();
    };
    for (const event of ['seeked', 'loadeddata', 'canplay']) el.addEventListener(event, pictureCame);
    if ('requestVideoFrameCallback' in el) {
      const presented = () => {
        if (!el.src) return;
        pictureCame();
        el.requestVideoFrameCallback(presented);
      };
      el.playsInline = true;
      el.requestVideoFrameCallback(presented);
    }
    return media;
  }

  private close(clipId: string): void {
    const media = this.byClip.get(clipId);
    if (!media) return;
    this.byClip.delete(clipId);
    media.el.pause();
    media.gain?.disconnect();
    // Without a source, the element releases its decoder and buffers.
    media.el.removeAttribute('src');
    media.el.load();
    // The browser never releases an element that was connected to an audio graph, and its listeners hold `media`.
    media.copy = null;
  }

  /** Whether something that the last frame needs is still loading. */
  get isBehind(): boolean {
    return [...this.byClip.values()].some((media) => {
      const { el, awaitsPicture, lacksMattes, lastUsed } = media;
      const isNeeded = lastUsed === this.lastFrameAt || this.inUse.has(media);
      const isLoading = awaitsPicture || lacksMattes || el.readyState < HTMLMediaElement.HAVE_CURRENT_DATA;
      return isNeeded && !el.error && isLoading;
    });
  }

  pause(): void {
    for (const { el } of this.byClip.values()) el.pause();
  }

  clear(): void {
    for (const id of this.byClip.keys()) this.close(id);
    this.mattes.clear();
  }

  /** Returns the element that plays a clip's sound: of the cleaned copy if there is one, and `original` is false. */
  private soundAt(clip: Clip, asset: Asset, t: number, rate: number, original: boolean): ClipMedia {
    const path = original ? null : cleanPath(asset, clip.clean, clip.id);
    if (!path) return this.elementAt(clip, asset, t, rate);
    let copy = this.cleaned.get(path);
    if (!copy) {
      // A cleaned copy starts at 0, even if the time stamps of the original file don't.
      copy = { ...asset, path, proxyPath: undefined, clock: undefined };
      this.cleaned.set(path, copy);
    }
    return this.elementAt({ ...clip, id: clip.id + CLEANED_SUFFIX, kind: 'audio' }, copy, t, rate);
  }

  /** For a clip that begins soon: opens its elements, seeks them to its start, and starts to decode its mattes. */
  prepare(clip: Clip, asset: Asset, start: number, mattes: ClipMatte[], original: boolean): void {
    this.elementAt(clip, asset, start, 0);
    if (clip.clean) this.soundAt(clip, asset, start, 0, original);
    if (this.copies) this.mattes.prepare(mattes, footageTime(clip, start), this.copies);
  }

  /** Keeps the sound in sync while no frame is drawn. */
  updateSound(project: Project, t: number, rate: number, original: boolean): void {
    this.followSounds(project, t, rate, original);
    this.inUse.clear();
  }

  private followSounds(project: Project, t: number, rate: number, original: boolean): void {
    const gains = new Map<ClipMedia, number>();
    for (const { clip, asset, gain } of soundsAt(project, t)) {
      gains.set(this.soundAt(clip, asset, t, rate, original), gain);
    }
    for (const media of this.byClip.values()) {
      if (media.gain) media.gain.gain.value = rate > 0 ? (gains.get(media) ?? 0) : 0;
    }
  }

  /** Call it after each frame: syncs the sound, and releases the elements that aren't used any more. */
  finishFrame(project: Project, t: number, rate: number, keep: Set<string>, original: boolean): void {
    this.followSounds(project, t, rate, original);
    const now = performance.now();
    this.lastFrameAt = now;
    for (const [id, media] of this.byClip) {
      if (this.inUse.has(media)) {
        media.lastUsed = now;
        if (media.waitingSecond !== null) keep.add(waitingKey(id));
      } else if (!(clipIdOf(id) in project.clips) || now - media.lastUsed > KEPT) this.close(id);
      else {
        media.el.pause();
        keep.add(id);
      }
    }
    this.inUse.clear();
    this.mattes.finishFrame(keep);
  }
}
