/** Moving in on the speaker's face at chosen words: ordinary keyframes, and a sound with each if it is wanted. */

import { produce } from 'immer';
import { create } from 'zustand';
import type { SpeechLang } from '#shared/media.ts';
import { fitSize, voiceAsset } from '#shared/motion/clipTime.ts';
import { type Keyframe, keyedTransform, keyTime, keyToTimeline, stretchOf, withKey } from '#shared/motion/keyframes.ts';
import { putList } from '#shared/motion/keyPaths.ts';
import { snapToFrame } from '#shared/numbers.ts';
import { type Asset, type Clip, newClip, type Project, type Transform } from '#shared/project.ts';
import {
  DEFAULT_WORD_ZOOM,
  WORD_ZOOM,
  type WordZoom,
  wordZoomSteps,
  type ZoomStep,
  zoomSpans,
} from '#shared/sound/wordZoom.ts';
import { speechKey } from '#shared/speech/transcript.ts';
import { autoMarkWords } from '#shared/text/extras.ts';
import { addClips, changeClips } from '#shared/timeline/ripple.ts';
import { cleanupTracks, clipEnd, clipsNow, onSoundTrack, roomsOf } from '#shared/timeline/tracks.ts';
import { sampleTrack, type TrackData } from '#shared/tracking/trackName.ts';
import { edit, get } from '#window/state/core.ts';
import { sfxAsset } from '#window/state/sound/effects.ts';
import { readCleanOptions } from '#window/state/speech/cleanCut.ts';
import { type HeardResult, heardWords, useHeardFiles, wordsSoFar } from './heardWords.ts';
import { runTrackJob } from './tracks.ts';

type Busy = 'words' | 'face';

/** What is being done for clips, by their ids. */
export const useWordZoom = create<{ busy: Partial<Record<string, Busy>> }>()(() => ({ busy: {} }));

function setBusy(clipId: string, what?: Busy): void {
  useWordZoom.setState(({ busy }) => ({ busy: { ...busy, [clipId]: what } }));
}

/** A word heard in a clip, in timeline seconds. */
export type ClipWord = { text: string; start: number; end: number };

function within(words: readonly ClipWord[], clip: Clip): ClipWord[] {
  return words.filter(({ start }) => start >= clip.start - 0.001 && start < clipEnd(clip) - 0.05);
}

/** The words of a clip where they are now; null before they were heard. */
export function clipWords(project: Project, clipId: string, lang: SpeechLang): ClipWord[] | null {
  const clip = project.clips[clipId];
  const asset = clip && voiceAsset(project, clip);
  if (!asset || !useHeardFiles.getState()[speechKey(asset.id, lang)]) return null;
  return within(wordsSoFar(project, [asset.id], lang), clip);
}

export type WordsProblem = HeardResult['problem'] | 'noSound' | 'noWords';

/** Hears the words of a clip. */
export async function loadClipWords(clipId: string): Promise<{ words: ClipWord[]; problem: WordsProblem }> {
  const { project } = get();
  const clip = project.clips[clipId];
  const asset = clip && voiceAsset(project, clip);
  if (!asset?.hasAudio) return { words: [], problem: 'noSound' };
  setBusy(clipId, 'words');
  try {
    const heard = await heardWords([asset.id], readCleanOptions().lang);
    const now = get().project.clips[clipId];
    const words = now ? within(heard.words, now) : [];
    return { words, problem: words.length ? null : (heard.problem ?? 'noWords') };
  } finally {
    setBusy(clipId);
  }
}

/** The words that are worth a zoom. */
export function autoZoomWords<T extends { text: string }>(words: readonly T[]): T[] {
  return autoMarkWords(words.map(({ text }) => text.replace(/\s+/g, '')).join(' ')).flatMap((i) => words[i] ?? []);
}

type Settings = Pick<WordZoom, 'style' | 'amount' | 'sound'>;

/** How the words of a clip are zoomed on, or would be. */
export function zoomSettings({ wordZoom }: Clip): Settings {
  const { style, amount, sound } = wordZoom ?? DEFAULT_WORD_ZOOM;
  return { style: style in WORD_ZOOM ? style : DEFAULT_WORD_ZOOM.style, amount, sound };
}

const KEYED = ['scale', 'scaleW', 'x', 'y'] as const;

/** The clip without its zoom. The sounds of that stay. */
function withoutZoom(clip: Clip): Clip {
  return produce(clip, (draft) => {
    const spans = clip.wordZoom?.spans ?? [];
    const isFree = ({ t }: Keyframe) => !spans.some(([from, to]) => t >= from && t <= to);
    for (const prop of KEYED) putList(draft, prop, clip.keys?.[prop]?.filter(isFree));
    delete draft.wordZoom;
  });
}

/** The track of the face in a video's file; null where there is none to be found. */
async function faceTrack(clip: Clip, asset: Asset | undefined): Promise<TrackData | null> {
  if (clip.kind !== 'video' || !asset) return null;
  const t = Math.round((clip.offset + (clip.duration * clip.speed) / 2) * 100) / 100;
  const { data } = await runTrackJob(asset, { mode: 'face', x: 0.5, y: 0.4, t }).catch(() => ({ data: null }));
  return data;
}

/** A clip's place when it is `zoom` times as large and the picture's point at these shares stays where it is. */
function zoomedOn(place: Transform, size: { width: number; height: number }, x: number, y: number, zoom: number) {
  const { scale, rotation, flipH, ax = 0, ay = 0 } = place;
  const scaleW = scale * stretchOf(place);
  const across = ((x - 0.5) * size.width * (flipH ? -1 : 1) - ax) * scaleW;
  const down = ((y - 0.5) * size.height - ay) * scale;
  const angle = (rotation * Math.PI) / 180;
  return {
    scale: scale * zoom,
    scaleW: scaleW * zoom,
    x: place.x + (across * Math.cos(angle) - down * Math.sin(angle)) * (1 - zoom),
    y: place.y + (across * Math.sin(angle) + down * Math.cos(angle)) * (1 - zoom),
  };
}

/** The clip with the keyframes of these steps. It has no zoom yet, so that every step begins from its own size. */
function withSteps(project: Project, clip: Clip, steps: ZoomStep[], face: TrackData | null): Clip {
  const { fps, width } = project;
  const asset = project.assets[clip.assetId ?? ''];
  const size = fitSize(project, asset?.width, asset?.height);
  return produce(clip, (draft) => {
    const lists = Object.fromEntries(KEYED.map((prop) => [prop, clip.keys?.[prop] ?? []]));
    for (const { tl, zoom, jolt, ease } of steps) {
      const at = snapToFrame(tl, fps);
      const t = keyTime(clip, at);
      const { x, y } = face ? sampleTrack(face, t) : { x: 0.5, y: 0.5 };
      const place = zoomedOn(keyedTransform(clip, at), size, x, y, zoom);
      place.x += jolt * width;
      for (const prop of KEYED) lists[prop] = withKey(lists[prop]!, { t, v: place[prop], ease }, fps);
    }
    for (const prop of KEYED)
      if (prop !== 'scaleW' || clip.transform.uniform === false) putList(draft, prop, lists[prop]);
  });
}

/** Seconds. */
const LONGEST_SOUND = 0.9;
const SHORTEST_SOUND = 0.05;
const SOUND_VOLUME = 0.7;

function soundAt(start: number, { id: assetId, name, duration: length }: Asset): Clip {
  const duration = Math.max(SHORTEST_SOUND, Math.min(length, LONGEST_SOUND));
  const fadeOut = Math.min(0.08, duration / 3);
  return newClip({ kind: 'audio', name, trackId: '', assetId, start, duration, volume: SOUND_VOLUME, fadeOut });
}

/** Puts a clip with another zoom, or none, in place of itself, with the sounds of that in place of the old ones. */
function putZoom(before: Clip, after: Clip, sounds: readonly Clip[]): void {
  const { clips } = get().project;
  const old = (before.wordZoom?.sfx ?? []).filter((id) => id in clips);
  edit((draft) => {
    changeClips(draft, new Map([[after.id, after], ...old.map((id) => [id, null] as const)]));
    const rooms = roomsOf(clipsNow(draft));
    addClips(
      draft,
      sounds.map((sound) => onSoundTrack(draft, rooms, sound)),
    );
    cleanupTracks(draft);
  });
}

/**
 * Zooms in on words of a clip, in place of the zoom that it has; without words it has none then. `t` is in timeline
 * seconds. Answers how many zooms there are, and whether they are on a face.
 */
export async function applyWordZoom(
  clipId: string,
  words: readonly { t: number; text: string }[],
  options: Partial<Settings> = {},
): Promise<{ spans: number; face: boolean }> {
  const nothing = { spans: 0, face: false };
  const { clips, assets } = get().project;
  const asked = clips[clipId];
  if (!asked || asked.kind === 'audio' || asked.kind === 'text') return nothing;
  const settings = { ...zoomSettings(asked), ...options };
  // The clip may lie elsewhere once its face is found.
  const said = words.map(({ t, text }) => ({ t: keyTime(asked, t), text })).sort((a, b) => a.t - b.t);

  let face: TrackData | null = null;
  let sfx: string | null = null;
  if (said.length) {
    setBusy(clipId, 'face');
    face = await faceTrack(asked, assets[asked.assetId ?? '']);
    sfx = settings.sound ? await sfxAsset(WORD_ZOOM[settings.style].sfx) : null;
    setBusy(clipId);
  }

  const { project } = get();
  const { fps } = project;
  const clip = project.clips[clipId];
  if (!clip) return nothing;
  const { style, amount } = settings;
  const { out } = WORD_ZOOM[style];
  const times = said.map(({ t }) => keyToTimeline(clip, t));
  const spans = zoomSpans(times, style, clip);
  const plain = withoutZoom(clip);
  if (!spans.length) {
    if (clip.wordZoom) putZoom(clip, plain, []);
    return nothing;
  }
  const sound = project.assets[sfx ?? ''];
  const sounds = sound ? spans.map(([from]) => soundAt(snapToFrame(from, fps), sound)) : [];
  const wordZoom: WordZoom = {
    ...settings,
    words: said,
    // The first keyframe is a frame before, and each lies up to half a frame beside its time.
    spans: spans.map(([from, to]) => [keyTime(clip, from - 2 / fps), keyTime(clip, to + out + 1 / fps)]),
    sfx: sounds.map(({ id }) => id),
  };
  const zoomed = withSteps(project, plain, wordZoomSteps(times, style, amount, clip, fps), face);
  putZoom(clip, { ...zoomed, wordZoom }, sounds);
  return { spans: spans.length, face: face !== null };
}

/** Takes the zoom off a clip, with its sounds. */
export function removeWordZoom(clipId: string): void {
  const clip = get().project.clips[clipId];
  if (clip?.wordZoom) putZoom(clip, withoutZoom(clip), []);
}
