/** Zooms in on the speaker's face at chosen words: with ordinary keyframes, and if wanted a sound for each. */

import { produce } from 'immer';
import { create } from 'zustand';
import type { Size } from '#shared/geometry.ts';
import type { SpeechLang } from '#shared/media.ts';
import { fitSize, placed, voiceAsset, withClips } from '#shared/motion/clipTime.ts';
import { type Keyframe, keyedTransform, keyTime, keyToTimeline, stretchOf, withKey } from '#shared/motion/keyframes.ts';
import { putList } from '#shared/motion/keyPaths.ts';
import { DEFAULT_WORD_ZOOM, WORD_ZOOM, type WordZoom, wordZoomSteps, zoomSpans } from '#shared/motion/wordZoom.ts';
import { snapToFrame } from '#shared/numbers.ts';
import type { Clip, Project, Transform } from '#shared/project.ts';
import { speechKey } from '#shared/speech/transcript.ts';
import { autoMarkWords } from '#shared/text/extras.ts';
import { placedSoundIds } from '#shared/timeline/clipRefs.ts';
import { changeClips } from '#shared/timeline/ripple.ts';
import { cleanupTracks, clipEnd } from '#shared/timeline/tracks.ts';
import { pointInFrame } from '#shared/tracking/inPicture.ts';
import { parseTrack, sampleRow, sampleTrack, type TrackData, type TrackSpec } from '#shared/tracking/motionTrack.ts';
import { trackCovers } from '#shared/tracking/neededTracks.ts';
import { loadTrack } from '#window/engine/loaded/tracks.ts';
import { get } from '#window/state/core.ts';
import { edit, inOneStep } from '#window/state/history.ts';
import { sfxAsset } from '#window/state/sound/effects.ts';
import { readCleanOptions } from '#window/state/speech/cleanCut.ts';
import { layOutSounds } from '#window/state/text/motionSounds.ts';
import { partsSince } from '#window/state/timeline/clips.ts';
import { middleFace } from '#window/state/tracking/subject.ts';
import { runTrackJob } from '../tracking/tracks.ts';
import { type HeardResult, heardWords, useHeardFiles, wordsSoFar } from './heardWords.ts';

type Busy = 'words' | 'face';

/** What is being done for clips, by their ids. */
export const useWordZoom = create<{ busy: Partial<Record<string, Busy>> }>()(() => ({ busy: {} }));

function setBusy(clipId: string, what?: Busy): void {
  useWordZoom.setState(({ busy }) => ({ busy: { ...busy, [clipId]: what } }));
}

/** A word heard in a clip, in timeline seconds. */
export type ClipWord = { text: string; start: number; end: number };

function wordsIn(words: readonly ClipWord[], clip: Clip): ClipWord[] {
  return words.filter(({ start }) => start >= clip.start - 0.001 && start < clipEnd(clip) - 0.05);
}

/** The words of a clip where they are now; null before they were heard. */
export function clipWords(project: Project, clipId: string, lang: SpeechLang): ClipWord[] | null {
  const clip = project.clips[clipId];
  const asset = clip && voiceAsset(project, clip);
  if (!asset || !useHeardFiles.getState()[speechKey(asset.id, lang)]) return null;
  return wordsIn(wordsSoFar(project, [asset.id], lang), clip);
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
    const words = now ? wordsIn(heard.words, now) : [];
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

/** The settings of a clip's word zoom, or those that a new one begins with. */
export function zoomSettings({ wordZoom }: Clip): Settings {
  const { style, amount, sound } = wordZoom ?? DEFAULT_WORD_ZOOM;
  return { style: style in WORD_ZOOM ? style : DEFAULT_WORD_ZOOM.style, amount, sound };
}

const KEYED = ['scale', 'scaleW', 'x', 'y'] as const;

/** The clip without its zoom. The sounds of the zoom stay. */
function withoutZoom(clip: Clip): Clip {
  return produce(clip, (draft) => {
    const spans = clip.wordZoom?.spans ?? [];
    const isFree = ({ t }: Keyframe) => !spans.some(([from, to]) => t >= from && t <= to);
    for (const prop of KEYED) putList(draft, prop, clip.keys?.[prop]?.filter(isFree));
    delete draft.wordZoom;
  });
}

/** The face of a clip is the one nearest to the frame's middle, in the middle of the clip and before any zoom. */
function faceOf(clip: Clip): TrackSpec {
  return { mode: 'face', ...middleFace(withoutZoom(clip), clip.start + clip.duration / 2) };
}

/** A known face that is farther from the frame's middle than this share of its width may be somebody else's. */
const NEAR = 1 / 3;

/** How far from the frame's middle a tracked face is in the middle of a clip; infinite when it isn't seen. */
function distanceToFace(clip: Clip, track: TrackData): number {
  const { project } = get();
  const asset = project.assets[clip.assetId ?? ''];
  const t = clip.start + clip.duration / 2;
  const row = sampleRow(track, keyTime(clip, t));
  if (!row[5]) return Number.POSITIVE_INFINITY;
  const size = fitSize(project, asset?.width, asset?.height);
  const { x, y } = pointInFrame({ x: row[1]!, y: row[2]! }, size, placed(project, withoutZoom(clip), t));
  return Math.abs(y) < project.height / 2 ? Math.abs(x) : Number.POSITIVE_INFINITY;
}

/** The track of the face that the frame shows, of those that cover the whole clip; null when there is none. */
async function knownFace(clip: Clip): Promise<TrackData | null> {
  const { assets, width } = get().project;
  const asset = assets[clip.assetId ?? ''];
  if (!asset) return null;
  let nearest: { track: TrackData | null; way: number } = { track: null, way: NEAR * width };
  for (const [name, { path }] of Object.entries(asset.tracks ?? {})) {
    const mode = parseTrack(name)?.mode;
    const isFace = mode === 'face' || mode === 'marks';
    const covers = isFace && trackCovers(asset, { assetId: asset.id, track: name, footage: [clip] });
    const track = covers ? await loadTrack(path) : null;
    const way = track ? distanceToFace(clip, track) : Number.POSITIVE_INFINITY;
    if (way <= nearest.way) nearest = { track, way };
  }
  return nearest.track;
}

/**
 * Face tracks that are being made, by the ids of their files: a whole file takes minutes, and all its clips use its
 * track.
 */
const following = new Map<string, Promise<unknown>>();

/** The track of the face in a video's file; null where there is none to be found. */
async function faceTrack(clip: Clip): Promise<TrackData | null> {
  const { assetId = '' } = clip;
  if (clip.kind !== 'video' || !assetId) return null;
  setBusy(clip.id, 'face');
  try {
    await following.get(assetId);
    const known = await knownFace(clip);
    const asset = get().project.assets[assetId];
    if (known || !asset) return known;
    const job = runTrackJob(asset, faceOf(clip)).catch(() => ({ data: null }));
    following.set(assetId, job);
    return (await job).data;
  } finally {
    setBusy(clip.id);
  }
}

/** A clip's place when it is `zoom` times as large, and the point at these shares of its picture stays where it is. */
function zoomedOn(place: Transform, size: Size, x: number, y: number, zoom: number) {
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

/** The clip with a new zoom in place of its old one. Every step begins from the clip's own size. */
function withZoom(project: Project, zoomed: Clip, wordZoom: WordZoom, face: TrackData | null): Clip {
  const { fps, width } = project;
  const clip = withoutZoom(zoomed);
  const { words, style, amount } = wordZoom;
  const times = words.map(({ t }) => keyToTimeline(clip, t));
  const asset = project.assets[clip.assetId ?? ''];
  const size = fitSize(project, asset?.width, asset?.height);
  return produce(clip, (draft) => {
    const lists = Object.fromEntries(KEYED.map((prop) => [prop, clip.keys?.[prop] ?? []]));
    for (const { tl, zoom, jolt, ease } of wordZoomSteps(times, style, amount, clip, fps)) {
      const at = snapToFrame(tl, fps);
      const t = keyTime(clip, at);
      const { x, y } = face ? sampleTrack(face, t) : { x: 0.5, y: 0.5 };
      const place = zoomedOn(keyedTransform(clip, at), size, x, y, zoom);
      place.x += jolt * width;
      for (const prop of KEYED) lists[prop] = withKey(lists[prop]!, { t, v: place[prop], ease }, fps);
    }
    for (const prop of KEYED)
      if (prop !== 'scaleW' || clip.transform.uniform === false) putList(draft, prop, lists[prop]);
    draft.wordZoom = wordZoom;
  });
}

/** Replaces a clip by its version with another zoom, or none. Sounds that only the old zoom had are removed. */
function putZoom(before: Clip, after: Clip): void {
  const { clips } = get().project;
  const old = placedSoundIds(before).filter((id) => id in clips && !placedSoundIds(after).includes(id));
  edit((draft) => {
    changeClips(draft, new Map([[after.id, after], ...old.map((id) => [id, null] as const)]));
    cleanupTracks(draft);
  });
}

/** Zooms on those of the words that a clip plays, in place of its old zooms; returns how many there are. */
function zoomOn(
  clip: Clip,
  said: WordZoom['words'],
  settings: Settings,
  face: TrackData | null,
  sfx: string | null,
): number {
  const { project } = get();
  const { fps } = project;
  const { out } = WORD_ZOOM[settings.style];
  const times = said.map(({ t }) => keyToTimeline(clip, t));
  const spans = zoomSpans(times, settings.style, clip);
  if (!spans.length) {
    removeWordZoom(clip.id);
    return 0;
  }
  const wordZoom: WordZoom = {
    ...settings,
    words: said,
    // The first keyframe is a frame before, and each lies up to half a frame beside its time.
    spans: spans.map(([from, to]) => [keyTime(clip, from - 2 / fps), keyTime(clip, to + out + 1 / fps)]),
    sfx: clip.wordZoom?.sfx ?? [],
  };
  putZoom(clip, withZoom(project, clip, wordZoom, face));
  layOutSounds(clip.id, new Map([[WORD_ZOOM[settings.style].sfx, sfx]]), true);
  return spans.length;
}

/**
 * Zooms in on words of a clip, in place of the zoom that it has; without words it has none then. `t` is in timeline
 * seconds. Returns how many zooms there are, and whether they are on a face.
 */
export async function applyWordZoom(
  clipId: string,
  words: readonly { t: number; text: string }[],
  options: Partial<Settings> = {},
): Promise<{ spans: number; face: boolean }> {
  const before = get().project.clips;
  const asked = before[clipId];
  if (!asked || asked.kind === 'audio' || asked.kind === 'text') return { spans: 0, face: false };
  const settings = { ...zoomSettings(asked), ...options };
  // The clip may lie elsewhere once its face is found.
  const said = words.map(({ t, text }) => ({ t: keyTime(asked, t), text })).sort((a, b) => a.t - b.t);

  const face = said.length ? await faceTrack(asked) : null;
  const sfx = said.length && settings.sound ? await sfxAsset(WORD_ZOOM[settings.style].sfx) : null;

  let spans = 0;
  inOneStep(() => {
    for (const part of partsSince(before, clipId)) spans += zoomOn(part, said, settings, face, sfx);
  });
  return { spans, face: spans > 0 && face !== null };
}

/**
 * Loads the face that a clip is zoomed on. Returns a function that makes the zoom again, from the size and rotation
 * that the clip has then.
 */
export async function prepareWordZoom(clipId: string): Promise<() => void> {
  const asked = get().project.clips[clipId];
  const face = asked?.wordZoom ? await knownFace(asked) : null;
  return () =>
    edit((draft) => {
      const clip = draft.clips[clipId];
      if (clip?.wordZoom) draft.clips = withClips(draft.clips, [withZoom(get().project, clip, clip.wordZoom, face)]);
    });
}

/** Takes the zoom off a clip, with its sounds. */
export function removeWordZoom(clipId: string): void {
  const clip = get().project.clips[clipId];
  if (clip?.wordZoom) putZoom(clip, withoutZoom(clip));
}
