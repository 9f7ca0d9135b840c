/**
 * The clean cut, which takes pauses and hesitations out of a talk: its window, its settings, and making the cuts on the
 * timeline. `shared/speech/cleanCut.ts` finds them.
 */

import { create } from 'zustand';
import { traitsOf } from '#shared/layers/kind.ts';
import type { SpeechLang } from '#shared/media.ts';
import { listClips, soundOf } from '#shared/motion/clipTime.ts';
import { footageTime } from '#shared/motion/ramp.ts';
import { type Asset, type Clip, isHere, type Project } from '#shared/project.ts';
import { all, flag, list, number, oneOf, orNull, record, type Shape, seconds, text } from '#shared/shape.ts';
import { type CleanOptions, DEFAULT_CLEAN_CUT, overlaps, type ProposedCut } from '#shared/speech/cleanCut.ts';
import { toTimeline, totalLength } from '#shared/speech/silence.ts';
import { speechKey } from '#shared/speech/transcript.ts';
import { SPEECH_LANGS } from '#shared/speech/wordFixes.ts';
import { originalId } from '#shared/timeline/clipParts.ts';
import { mergeSpans } from '#shared/timeline/cutting.ts';
import { belongsToOther } from '#shared/timeline/ripple.ts';
import { talkOf } from '#shared/timeline/talk/talk.ts';
import { clipEnd, clipOverlaps, lockedTracks, minClipDuration, type Span } from '#shared/timeline/tracks.ts';
import { get, useStore } from '../core.ts';
import { storedJson } from '../storage.ts';
import { cutTimeRanges } from '../timeline/ranges.ts';
import { addAssetClip } from '../timeline/tracks.ts';
import { select } from '../view.ts';
import { captionSources, likelyTalks } from './captionSources.ts';
import { filesWithTalk, useHeardFiles } from './heardFiles.ts';

type CleanCutState = {
  /** The clip that the window is open on. */
  clipId: string | null;
  /** The window says that there is nothing to clean. */
  lacksTalk: boolean;
  /** How much of each media file the host has heard, 0 to 1, by the id of its media item. */
  progress: Record<string, number>;
};

export const useCleanCut = create<CleanCutState>()(() => ({ clipId: null, lacksTalk: false, progress: {} }));

const WORD_SHAPE: Shape<string> = (value) => (typeof value === 'string' && value.trim() ? value : undefined);

type KeptOptions = Omit<CleanOptions, 'lang'> & Partial<Pick<CleanOptions, 'lang'>>;

const { lang: _, ...STANDARD } = DEFAULT_CLEAN_CUT;

const keptCleanOptions = storedJson(
  'zaverel.cleancut',
  record<KeptOptions>(
    {
      threshold: orNull(number),
      levelOf: orNull(text),
      ...all(seconds, 'minSilence', 'padding', 'soft'),
      ...all(flag, 'pauses', 'fillers', 'repeats', 'noises'),
      fillerWords: list(WORD_SHAPE),
    },
    { lang: oneOf('ar', 'en', 'auto') },
    STANDARD,
  ),
);

/**
 * The language in which the film was listened to, as its captions or its heard files tell; before that, the interface's.
 */
function langOfFilm(): SpeechLang {
  const { project, lang } = get();
  const files = useHeardFiles.getState();
  const ofCaptions = listClips(project.clips).flatMap(({ heard }) => heard?.lang ?? []);
  const ofFiles = SPEECH_LANGS.filter((one) =>
    Object.keys(project.assets).some((id) => files[speechKey(id, one)]?.words.length),
  );
  const known = ofCaptions.length ? ofCaptions : ofFiles;
  return known.includes(lang) ? lang : (known[0] ?? lang);
}

/** Until the user has chosen a language, it is the film's. */
export function readCleanOptions(): CleanOptions {
  return { ...STANDARD, lang: langOfFilm(), ...keptCleanOptions.read() };
}

export function saveCleanOptions(options: CleanOptions): void {
  const { lang, ...others } = options;
  const isChosen = keptCleanOptions.read()?.lang !== undefined || lang !== langOfFilm();
  keptCleanOptions.write(isChosen ? options : others);
}

function canHear(asset: Asset | undefined): boolean {
  return isHere(asset) && asset.hasAudio;
}

/** Whether a clip's own file has sound that can be listened to now. */
export function talks(clip: Clip | undefined): boolean {
  if (clip?.kind !== 'video' && clip?.kind !== 'audio') return false;
  const { assets, clips } = get().project;
  const asset = clip.assetId ? assets[soundOf(clip, clips).assetId ?? ''] : undefined;
  return canHear(asset);
}

/** Whether somebody talks in a clip; undefined as long as nobody has listened to its file. Ducked music is no talk. */
function isTalk(clip: Clip): boolean | undefined {
  const { assetId = '' } = soundOf(clip, get().project.clips);
  return clip.duck ? false : filesWithTalk.get(assetId);
}

/**
 * The clip to clean when none is given: a picked one, or a part of what is heard longest. What has captions comes first,
 * then what is known to be talk, then videos, and music last. On an empty timeline, the first media file with sound is
 * added.
 */
function clipToClean(): string | null {
  const { project, selection } = get();
  const picked = selection.find((id) => talks(project.clips[id]));
  if (picked) return picked;
  const heard = listClips(project.clips).filter(talks);
  const captioned = new Set(listClips(project.clips).map(({ heardIn }) => project.clips[heardIn ?? '']?.assetId));
  const unknown = captionSources(project).filter(({ clips }) => isTalk(clips[0]!) === undefined);
  const likely = likelyTalks(unknown);
  const talksOf = [
    heard.filter(({ assetId }) => captioned.has(assetId)),
    heard.filter(isTalk),
    heard.filter((clip) => likely.includes(soundOf(clip, project.clips).assetId ?? '')),
    heard.filter((clip) => isTalk(clip) !== false),
    heard,
  ];
  const lengths = new Map<string, number>();
  for (const clip of heard) lengths.set(originalId(clip), (lengths.get(originalId(clip)) ?? 0) + clip.duration);
  const lengthOf = (clip: Clip) => lengths.get(originalId(clip))!;
  const [longest] = (talksOf.find(({ length }) => length) ?? []).sort((a, b) => lengthOf(b) - lengthOf(a));
  if (longest) return longest.id;
  if (listClips(project.clips).length) return null;
  const media = Object.values(project.assets).find((asset) => canHear(asset) && asset.kind !== 'image');
  return media ? addAssetClip(media.id) : null;
}

let isWatching = false;

/** Closes the window when its clip is gone, for example because another sequence was opened. */
function watchClip(): void {
  if (isWatching) return;
  isWatching = true;
  useStore.subscribe(({ project }, before) => {
    if (project === before.project) return;
    const { clipId, lacksTalk } = useCleanCut.getState();
    const isGone = lacksTalk ? project.seqId !== before.project.seqId : clipId && !(clipId in project.clips);
    if (isGone) closeCleanCut();
  });
}

/** Opens the window on a clip. Returns false when there is nothing to clean; the window then says so. */
export function openCleanCut(clipId?: string): boolean {
  const id = clipId && talks(get().project.clips[clipId]) ? clipId : clipToClean();
  watchClip();
  if (id) select([id]);
  useCleanCut.setState({ clipId: id, lacksTalk: !id });
  return !!id;
}

export function closeCleanCut(): void {
  useCleanCut.setState({ clipId: null, lacksTalk: false });
}

/**
 * The clips that play the same talk as a clip: all that cuts have made of one recording. Parts that can't be cut are
 * left out.
 */
export function clipsOfTalk(project: Project, clip: Clip): readonly Clip[] {
  const sound = soundOf(clip, project.clips);
  const heard = talkOf(project.clips, sound.id)?.parts;
  // Its sound may have been detached and deleted.
  const parts = heard?.includes(sound)
    ? heard
    : listClips(project.clips).filter((part) => originalId(part) === originalId(sound));
  const locked = lockedTracks(project);
  const canBeCut = ({ assetId, trackId, ramp }: Clip) =>
    assetId === sound.assetId && !locked.has(trackId) && !ramp?.length;
  return parts.filter((part) => part === sound || canBeCut(part));
}

/** The spans of the file that the clips of a talk play. */
export function playedSpans(talk: readonly Clip[]): Span[] {
  return talk.map((part) => ({ start: part.offset, end: footageTime(part, clipEnd(part)) }));
}

/** Where on the timeline a talk plays spans of its file. */
export function timelineRanges({ fps }: Project, talk: readonly Clip[], spans: readonly Span[]): Span[] {
  const ranges = talk.flatMap((part) => {
    const [played] = playedSpans([part]);
    return toTimeline(
      spans.filter((span) => overlaps(span, played!)),
      part,
      fps,
    );
  });
  return mergeSpans(ranges);
}

/**
 * Why a clip can't be cut by its sound, here at `ranges` of the timeline; null when it can. On a locked track or with a
 * speed ramp, the other tracks would close up without it or at the wrong moments; or nothing would be left of its talk.
 */
export function whyNotCuttable(
  project: Project,
  clip: Clip,
  ranges: readonly Span[] = [],
): 'autoCutLocked' | 'cleanRamp' | 'autoCutAll' | null {
  const sound = soundOf(clip, project.clips);
  const locked = lockedTracks(project);
  if (locked.has(clip.trackId) || locked.has(sound.trackId)) return 'autoCutLocked';
  if (clip.ramp?.length || sound.ramp?.length) return 'cleanRamp';
  const length = clipsOfTalk(project, clip).reduce((sum, { duration }) => sum + duration, 0);
  return length - totalLength(ranges) < minClipDuration(project) ? 'autoCutAll' : null;
}

const NONE: ReadonlySet<string> = new Set();

/**
 * The music and other footage that is cut along with a clip's talk, here at `ranges` of the timeline, and then skips.
 * Not among them: clips that belong to the talk or to another clip, clips that continue over a cut, such as titles, and
 * those `inStep`, which have to stay in sync with the talk.
 */
export function clipsCutAlong(project: Project, talk: Clip, ranges: readonly Span[], inStep = NONE): Clip[] {
  const locked = lockedTracks(project);
  const belongs = belongsToOther(project.clips);
  const isCut = (clip: Clip) => ranges.some(({ start, end }) => clipOverlaps(clip, start, end));
  return listClips(project.clips).filter(
    (clip) =>
      traitsOf(clip).plays &&
      clip.assetId !== talk.assetId &&
      soundOf(clip, project.clips).id !== talk.id &&
      !inStep.has(clip.id) &&
      !locked.has(clip.trackId) &&
      !belongs(clip) &&
      isCut(clip),
  );
}

/**
 * Takes spans of a clip's sound file out of every unlocked track, wherever its talk plays them, as one undo step;
 * the new ends fade for `soft` seconds. Returns the number of cuts.
 */
export function cutFromTalk(clipId: string, spans: readonly Span[], soft: number): number {
  const { project } = get();
  const clip = project.clips[clipId];
  if (!clip) return 0;
  const ranges = timelineRanges(project, clipsOfTalk(project, clip), spans);
  if (whyNotCuttable(project, clip, ranges)) return 0;
  cutTimeRanges(ranges, soft, [soundOf(clip, project.clips).assetId ?? '']);
  return ranges.length;
}

export function applyCleanCut(clipId: string, cuts: readonly ProposedCut[], soft: number): number {
  return cutFromTalk(
    clipId,
    cuts.filter(({ on }) => on),
    soft,
  );
}
