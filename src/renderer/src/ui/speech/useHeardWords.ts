/** Recognises the film's speech for as long as a component shows its words. */

import { useEffect, useMemo, useState } from 'react';
import type { SpeechLang } from '#shared/media.ts';
import { assetUrl } from '#shared/mediaUrl.ts';
import type { Project } from '#shared/project.ts';
import type { TimelineWord } from '#shared/speech/captionLines.ts';
import { speechKey, type UnheardSound } from '#shared/speech/transcript.ts';
import { mergeSpans } from '#shared/timeline/cutting.ts';
import { spanOf } from '#shared/timeline/tracks.ts';
import { type HeardResult, heardWords, wordsSoFar } from '#window/jobs/speech/heardWords.ts';
import {
  type CaptionSource,
  captionSources,
  useCleanCut,
  useHeardFiles,
  useSpeechModel,
  useStore,
} from '#window/state/store.ts';

/** The project whose speech is recognised. What a drag changes counts only when the drag ends. */
export function useSettledProject(): Project {
  return useStore(({ project, gesture }) => gesture ?? project);
}

export function useCaptionSources({ assets, clips, tracks }: Project): CaptionSource[] {
  return useMemo(() => captionSources({ assets, clips, tracks }), [assets, clips, tracks]);
}

/** A text that changes whenever the words of the files get other times. */
function placesOf(sources: readonly CaptionSource[]): string {
  const places = sources.map(({ asset, clips }) => [
    asset.id,
    ...clips.map(({ start, duration, offset, speed, ramp }) => [start, duration, offset, speed, ramp]),
  ]);
  return JSON.stringify(places);
}

/** What the timeline plays of the sources, in time order. */
function soundsOf(sources: readonly CaptionSource[]): UnheardSound[] {
  const sounds = sources.flatMap(({ asset: { id, name }, clips }) => {
    return mergeSpans(clips.map(spanOf)).map((span) => ({ ...span, name, file: id }));
  });
  return sounds.sort((a, b) => a.start - b.start);
}

export type HeardWords = {
  /** Of the files that were listened to so far. */
  words: TimelineWord[];
  problem: HeardResult['problem'];
  /** A file is still being listened to. */
  isBusy: boolean;
  /** 0 to 1. */
  progress: number;
  /** The sounds of the film that weren't listened to, in time order. */
  unheard: UnheardSound[];
};

/**
 * The recognised words of the film's media files. The files are listened to again when they change, and once the speech
 * model is installed.
 */
export function useHeardWords(
  film: Project,
  sources: readonly CaptionSource[],
  ids: string[],
  lang: SpeechLang,
): HeardWords {
  const arrived = useSpeechModel((state) => state.arrived);
  const addresses = ids.map((id) => film.assets[id] && assetUrl(film.assets[id]));
  const wanted = [...addresses, lang, arrived].join(' ');
  const [heard, setHeard] = useState<{ wanted: string; problem: HeardWords['problem'] } | null>(null);
  const [turn, setTurn] = useState({ id: '', index: 0, count: 1 });

  // biome-ignore lint/correctness/useExhaustiveDependencies: all that is listened to is in `wanted`
  useEffect(() => {
    const leaving = new AbortController();
    const { signal } = leaving;
    const onFile = (id: string, index: number, count: number) => setTurn({ id, index, count });
    heardWords(ids, lang, onFile, signal).then(({ problem }) => signal.aborted || setHeard({ wanted, problem }));
    return () => leaving.abort();
  }, [wanted]);

  const files = useHeardFiles();
  const places = useMemo(() => placesOf(sources), [sources]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the words depend on nothing else of the film
  const words = useMemo(() => wordsSoFar(film, ids, lang), [places, film.speechFixes, files, wanted]);

  const isUnheard = ({ asset: { id } }: CaptionSource) => !ids.includes(id) || !files[speechKey(id, lang)];
  // biome-ignore lint/correctness/useExhaustiveDependencies: as with the words
  const unheard = useMemo(() => soundsOf(sources.filter(isUnheard)), [places, files, wanted]);

  const done = useCleanCut((state) => state.progress[turn.id] ?? 0);
  const isDone = heard?.wanted === wanted;
  // Another tool can have heard the rest by now.
  const isLacking = ids.some((id) => !files[speechKey(id, lang)]);
  return {
    words,
    problem: isDone && isLacking ? heard.problem : null,
    isBusy: !isDone && isLacking,
    progress: (turn.index + done) / turn.count,
    unheard,
  };
}
