/** Splitting a line of text or caption before a word, and joining lines. */

import { withClips } from '#shared/motion/clipTime.ts';
import { clamp, snapToFrame } from '#shared/numbers.ts';
import type { Clip, Project } from '#shared/project.ts';
import { type CaptionWord, captionText, captionTime } from '#shared/text/caption.ts';
import {
  clampToCaption,
  heardInLines,
  isLine,
  joinableLines,
  type Line,
  lineName,
  lineWords,
  partOfLine,
  storedWords,
  wordsOfLine,
} from '#shared/text/lines.ts';
import { cutSpans } from '#shared/timeline/cutting.ts';
import { changeClips } from '#shared/timeline/ripple.ts';
import { clipEnd, lockedTracks, minClipDuration, trackClips } from '#shared/timeline/tracks.ts';
import { get } from '../core.ts';
import { edit } from '../history.ts';
import { deselectRemoved } from '../timeline/clips.ts';
import { select } from '../view.ts';

/** After a longer pause than this, in seconds, the words of joined captions would disappear in between. */
const PAUSE = 0.5;

/** The clip with other words. It is no longer a part of the text that it was cut from. */
function withContent({ stay: _, ...clip }: Clip, content: string): Clip {
  return { ...clip, name: lineName(content), text: clip.text && { ...clip.text, content } };
}

/** Splits a line before its word number `k`, where that is spoken. Picks the second part, and returns its id. */
export function splitLine(clipId: string, k: number): string | null {
  const { project } = get();
  const line = project.clips[clipId];
  if (!line || !isLine(line) || lockedTracks(project).has(line.trackId)) return null;
  const words = lineWords(line);
  const frame = 1 / project.fps;
  if (!(k >= 1 && k < words.length) || line.duration < frame + minClipDuration(project)) return null;

  const cut = clamp(snapToFrame(words[k]!.start, project.fps), line.start + frame, clipEnd(line) - frame);
  const halves = [partOfLine(line, 0, k), partOfLine(line, k, words.length)];
  let made: string | null = null;
  edit((draft) => {
    const [second] = cutSpans(draft, ({ id }) => (id === clipId ? [{ start: cut, end: cut }] : []));
    const first = draft.clips[clipId];
    if (!first || !second) return;
    const parts = [first, second].map((part, i) => {
      const { name, text, caption, heard, wordTimes } = halves[i]!;
      const own = caption && { ...caption, words: caption.words.map((word) => clampToCaption(part, word)) };
      return { ...part, stay: undefined, name, text, wordTimes, ...(own && { caption: own }), ...(heard && { heard }) };
    });
    draft.clips = withClips(draft.clips, parts);
    made = second.id;
  });
  if (made) select([made]);
  return made;
}

/** Joins neighbouring lines into the first, which keeps its look. Picks it, and returns its id. */
export function mergeLines(ids: readonly string[]): string | null {
  const { project } = get();
  const lines = joinableLines(project, ids);
  const first = lines[0];
  const last = lines.at(-1);
  if (!first || !last || lockedTracks(project).has(first.trackId)) return null;

  const whole = {
    ...first,
    ...{ duration: clipEnd(last) - first.start, fadeOut: last.fadeOut },
    heard: heardInLines(lines),
    // The joined line counts as said where it lies now.
    said: undefined,
  };
  const words = joinedWords(lines);
  const texts = lines.map(({ text }) => text.content.trim()).filter(Boolean);
  const joined = {
    ...withContent(whole, first.caption ? captionText(words) : texts.join(' ')),
    ...storedWords(first, words),
  };
  if (joined.caption) joined.caption = { ...joined.caption, maxWords: Math.max(joined.caption.maxWords, words.length) };
  edit((draft) => {
    changeClips(draft, new Map(lines.map(({ id }) => [id, id === first.id ? joined : null])));
  });
  deselectRemoved();
  select([first.id]);
  return first.id;
}

/** The words of lines in the first one's caption time, each at its moment on the timeline. */
function joinedWords(lines: readonly Line[]): CaptionWord[] {
  const first = lines[0]!;
  const words = lines.flatMap((line) => {
    const by = captionTime(first, line.start) - line.offset;
    return wordsOfLine(line).map((word) => ({ ...word, start: word.start + by, end: word.end + by }));
  });
  return words.map((word, i) => {
    const next = words[i + 1];
    return next && next.start - word.end > PAUSE ? { ...word, end: next.start } : word;
  });
}

/** The line right after (`dir` 1) or before (-1) one on its track, when the two can be joined. */
export function neighbourLine(project: Project, clipId: string, dir: 1 | -1): Clip | null {
  const row = trackClips(project, project.clips[clipId]?.trackId ?? '');
  const next = row[row.findIndex(({ id }) => id === clipId) + dir];
  return next && joinableLines(project, [clipId, next.id]).length ? next : null;
}

export function mergeWithNeighbour(clipId: string, dir: 1 | -1): string | null {
  const next = neighbourLine(get().project, clipId, dir);
  return next && mergeLines([clipId, next.id]);
}
