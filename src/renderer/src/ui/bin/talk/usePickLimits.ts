/** Says what a cut of the picked words does to the other tracks. */

import { useEffect, useMemo, useState } from 'react';
import { listClips } from '#shared/motion/clipTime.ts';
import type { Clip, Project } from '#shared/project.ts';
import { fileOf } from '#shared/timeline/talk/talk.ts';
import { clipEnd, lockedTracks, type Span } from '#shared/timeline/tracks.ts';
import { loadLevels } from '#window/engine/loaded/levels.ts';
import { useT } from '#window/i18n/index.ts';
import { clipsBeside, clipsInStep } from '#window/jobs/speech/besideTalk.ts';
import { clipsCutAlong, clipsOfTalk, pickedClips } from '#window/state/store.ts';
import { cutAlongText } from '../../speech/CutSettings.tsx';

const NO_PARTS: readonly Clip[] = [];

/**
 * The files that are in sync with a talk; undefined while they are listened to. That happens once, and not after each
 * cut: what was in sync stays so.
 */
function useFilesInStep(film: Project, parts: readonly Clip[]): ReadonlySet<string> | undefined {
  const [found, setFound] = useState<Record<string, ReadonlySet<string>>>({});
  const files = useMemo(() => {
    const [talk] = parts;
    return talk ? [...new Set([talk, ...clipsBeside(film, parts)].map(fileOf))].join(' ') : '';
  }, [film, parts]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only other files are listened to
  useEffect(() => {
    const asset = film.assets[parts[0]?.assetId ?? ''];
    if (!asset || found[files]) return;
    const listen = async () => {
      const levels = await loadLevels(asset);
      const inStep = levels ? await clipsInStep(film, { parts, levels }) : [];
      setFound((others) => ({ ...others, [files]: new Set(inStep.map(fileOf)) }));
    };
    listen();
  }, [files]);
  return found[files];
}

/** Empty when the cut changes nothing but the talk. `range` is the time that is cut out. */
export function usePickLimits(film: Project, range: Span | null): string {
  const t = useT();
  const [said] = pickedClips();
  // The same clip for all picks in one talk.
  const talk = said && (clipsOfTalk(film, said)[0] ?? said);
  const parts = useMemo(() => (talk ? clipsOfTalk(film, talk) : NO_PARTS), [film, talk]);
  const files = useFilesInStep(film, parts);
  if (!range) return '';

  const locked = lockedTracks(film).size > 0 && t('autoCutLocked');
  if (!talk || !files) return locked || '';
  const ranges = parts
    .map((part) => ({ start: Math.max(range.start, part.start), end: Math.min(range.end, clipEnd(part)) }))
    .filter(({ start, end }) => start < end);
  const inStep = new Set(listClips(film.clips).flatMap((clip) => (files.has(fileOf(clip)) ? clip.id : [])));
  const along = clipsCutAlong(film, talk, ranges, inStep);
  return [locked, along.length > 0 && cutAlongText(along, t)].filter(Boolean).join(' · ');
}
