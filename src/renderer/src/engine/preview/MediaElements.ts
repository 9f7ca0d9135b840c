/**
 * The media elements that decode the clips' files: one for each clip, so that every clip stands at its own time. Only
 * clips that are on, or were or will be within seconds, have one.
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
  /** It was sent to another picture, which hasn't come. */
  awaited: boolean;
  /** It has begun to play, and shows the picture that it stood at. */
  isStarting: boolean;
  /** It has another picture than when it was last uploaded. */
  fresh: boolean;
  /** That picture, where copying it is the faster way. */
  copy: FrameCopy | null;
  /** The footage second of the picture that is shown; null where no matte asks for it. */
  shown: number | null;
  /** That of the picture which waits for its mattes. */
  next: number | null;
  /** Whether a picture that came has yet to get its mattes. */
  lacksMattes: boolean;
  /** Where it was sent last while it had nothing to look for, in its file's seconds, and when. */
  sought: { second: number; at: number };
  /** Milliseconds of the window. */
  lastUsed: number;
};

/** How close to a clip's time an element is taken over from another clip, in seconds. */
const NEAR = 0.1;

/** How long an element is kept that nothing uses, in milliseconds. */
const KEPT = 6000;

/** How long an element may look for what its link hasn't brought, while it is wanted elsewhere, in milliseconds. */
const PATIENCE = 500;

/** The texture of the picture that waits for its mattes. */
function nextKey(clipId: string): string {
  return `${clipId}:next`;
}

/** The ending of the key of an element that plays a clip's cleaned sound, in place of the one that has its file. */
const CLEANED_SUFFIX = ':clean';

function clipIdOf(key: string): string {
  return clipIdOfCard(key.endsWith(CLEANED_SUFFIX) ? key.slice(0, -CLEANED_SUFFIX.length) : key);
}

export class MediaElements {
  private readonly byClip = new Map<string, ClipMedia>();
  /** The cleaned copies that were played, by path. */
  private readonly cleaned = new Map<string, Asset>();
  /** Those that the frame being drawn needs. */
  private readonly inUse = new Set<ClipMedia>();
  /** When a frame was last seen to, in milliseconds of the window. */
  private tended = 0;
  /** Whether pictures are copied before they are uploaded; asked with the first that is shown. */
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
   * Uploads what the clip shows at `t`, under the clip's id, and returns the picture's own size. Until the element gets
   * there, the picture before stays, and so it does until the new one's mattes are there.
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
    const media = this.at(clip, asset, t, rate);
    const { el, copy } = media;
    if (!('videoWidth' in el)) return null;
    const { videoWidth: width, videoHeight: height } = el;
    const hasPicture = copy || el.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA;
    // A player that isn't on the page can show its first picture for a quarter of a second, unless somebody takes it.
    if (media.isStarting && el.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA) new VideoFrame(el).close();
    media.lacksMattes &&= mattes.length > 0;
    if (mattes.length > 0) this.showInStep(comp, clip, asset, media, hasPicture ? el : null, mattes);
    else if (hasPicture && (media.fresh || !comp.hasTexture(clip.id))) {
      if (copy) comp.lendPixels(clip.id, copy.width, copy.height, copy.pixels);
      else comp.upload(clip.id, el, width, height);
      media.fresh = false;
      media.shown = null;
      media.next = null;
    }
    if (!comp.hasTexture(clip.id)) return null;
    const size = width > 0 ? { width, height } : { width: asset.width, height: asset.height };
    return mattes.length > 0 ? { ...size, mattes: this.mattes.of(clip) } : size;
  }

  /** Shows a picture together with its mattes. While these are on their way it waits on the GPU, and newer ones are left out. */
  private showInStep(
    comp: Compositor,
    clip: Clip,
    asset: Asset,
    media: ClipMedia,
    el: HTMLVideoElement | null,
    mattes: ClipMatte[],
  ): void {
    const next = nextKey(clip.id);
    const areThere = (second: number) => {
      media.lacksMattes = !this.mattes.show(comp, clip, mattes, second, this.copies!);
      return !media.lacksMattes;
    };
    if (media.next !== null && comp.hasTexture(next)) {
      if (!areThere(media.next)) return;
      comp.rename(next, clip.id);
      media.shown = media.next;
      media.next = null;
      // A newer one may have come meanwhile.
      if (!media.fresh) return;
    }
    if (media.shown !== null && !media.fresh && comp.hasTexture(clip.id)) {
      // They may have been made, or asked for, since the picture came.
      areThere(media.shown);
      return;
    }
    if (!el) return;
    const { copy } = media;
    // The frame itself, since the element can go on to another at any time.
    const frame = copy ? null : new VideoFrame(el);
    const second = footageSecond(asset, (copy ?? frame!).timestamp / 1e6);
    const isInStep = areThere(second);
    const picture = { image: frame ?? el, width: el.videoWidth, height: el.videoHeight };
    uploadFrame(comp, isInStep ? clip.id : next, picture, copy);
    frame?.close();
    media.fresh = false;
    if (isInStep) media.shown = second;
    else media.next = second;
  }

  /** The clip's element, sent to where it belongs at `t`. It plays there at `rate`, or stands still at rate 0. */
  at(clip: Clip, asset: Asset, t: number, rate: number): ClipMedia {
    const url = assetUrl(asset);
    let media = this.byClip.get(clip.id);
    const second = playerTime(asset, footageTime(clip, t));
    // What broke off may go on since something of the file has changed, as when it has come down whole.
    const isBroken = media?.el.error && media.asset !== asset;
    const speed = rate > 0 ? speedNow(clip, t) * rate : 0;
    if (media?.url !== url || isBroken || (asset.cloud?.pending && this.isLost(media, second, speed))) {
      this.drop(clip.id);
      media = this.takeOver(clip, url, second) ?? this.open(clip, asset, url);
      this.byClip.set(clip.id, media);
    }
    this.inUse.add(media);
    if (!media.el.seeking) media.sought = { second, at: performance.now() };
    media.isStarting ||= speed > 0 && media.el.paused;
    if (speed > 0) playAt(media, second, speed);
    else standAt(media, second);
    media.awaited ||= media.el.seeking;
    return media;
  }

  /** Players wait for what they look for, and until then can't be sent back to what is here. */
  private isLost({ el, sought }: ClipMedia, second: number, speed: number): boolean {
    const waited = performance.now() - sought.at;
    const ahead = second - sought.second;
    const isElsewhere = ahead < -NEAR || ahead > NEAR + (speed * waited) / 1000;
    if (!isElsewhere || !(el.seeking || el.error)) return false;
    // The next frame asks again.
    if (waited < PATIENCE) setTimeout(this.onPicture, PATIENCE - waited);
    return waited >= PATIENCE;
  }

  /** An element that is there already and not needed: the part that is cut off a clip so shows at once. */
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
      awaited: true,
      isStarting: false,
      fresh: false,
      copy: null,
      shown: null,
      next: null,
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
      // It was dropped meanwhile.
      if (!el.src) return;
      media.awaited = el.seeking;
      // Several events tell of one picture.
      if (copy && copy === media.copy) return;
      media.copy = copy;
      media.fresh = true;
      media.isStarting = false;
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

  private drop(clipId: string): void {
    const media = this.byClip.get(clipId);
    if (!media) return;
    this.byClip.delete(clipId);
    media.el.pause();
    media.gain?.disconnect();
    // Without a source the element gives its decoder and buffers back.
    media.el.removeAttribute('src');
    media.el.load();
    // The browser keeps an element whose sound was ever led elsewhere, and its listeners keep this.
    media.copy = null;
  }

  /** Whether what the last frame needed is still on its way. */
  get isBehind(): boolean {
    return [...this.byClip.values()].some((media) => {
      const { el, awaited, lacksMattes, lastUsed } = media;
      const isNeeded = lastUsed === this.tended || this.inUse.has(media);
      return isNeeded && !el.error && (awaited || lacksMattes || el.readyState < HTMLMediaElement.HAVE_CURRENT_DATA);
    });
  }

  pause(): void {
    for (const { el } of this.byClip.values()) el.pause();
  }

  clear(): void {
    for (const id of this.byClip.keys()) this.drop(id);
    this.mattes.clear();
  }

  /** The element of a clip's sound: its cleaned copy once that is made, its file while the original is to be heard. */
  private soundAt(clip: Clip, asset: Asset, t: number, rate: number, original: boolean): ClipMedia {
    const path = original ? null : cleanPath(asset, clip.clean, clip.id);
    if (!path) return this.at(clip, asset, t, rate);
    let copy = this.cleaned.get(path);
    if (!copy) {
      // It begins where the footage does, whatever the file's own time stamps say.
      copy = { ...asset, path, proxyPath: undefined, clock: undefined };
      this.cleaned.set(path, copy);
    }
    return this.at({ ...clip, id: clip.id + CLEANED_SUFFIX, kind: 'audio' }, copy, t, rate);
  }

  /** Has the elements of a clip that comes on soon stand at its start, and its mattes decoded from there on. */
  prepare(clip: Clip, asset: Asset, start: number, mattes: ClipMatte[], original: boolean): void {
    this.at(clip, asset, start, 0);
    if (clip.clean) this.soundAt(clip, asset, start, 0, original);
    if (this.copies) this.mattes.prepare(mattes, footageTime(clip, start), this.copies);
  }

  /** Brings the sound to its time while no frame is drawn. */
  hear(project: Project, t: number, rate: number, original: boolean): void {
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

  /** After a frame: brings the sound to its time, and releases the elements that are done with. */
  keepUp(project: Project, t: number, rate: number, keep: Set<string>, original: boolean): void {
    this.followSounds(project, t, rate, original);
    const now = performance.now();
    this.tended = now;
    for (const [id, media] of this.byClip) {
      if (this.inUse.has(media)) {
        media.lastUsed = now;
        if (media.next !== null) keep.add(nextKey(id));
      } else if (!(clipIdOf(id) in project.clips) || now - media.lastUsed > KEPT) this.drop(id);
      else {
        media.el.pause();
        keep.add(id);
      }
    }
    this.inUse.clear();
    this.mattes.keepUp(keep);
  }
}
