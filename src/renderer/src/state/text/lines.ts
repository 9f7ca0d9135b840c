/** Cutting a line of text or caption before a word, and joining lines. */

import { clamp, snapToFrame } from '#shared/numbers.ts';
import type { Clip, Project } from '#shared/project.ts';
import { type CaptionWord, captionSpan, captionText, captionTime } from '#shared/text/caption.ts';
import { cutText, isLine, joinable, lineName, lineWords, shownWords } from '#shared/text/lines.ts';
import { cutOut } from '#shared/timeline/cutting.ts';
import { changeClips } from '#shared/timeline/ripple.ts';
import { clipEnd, lockedTracks, shortest, trackClips } from '#shared/timeline/tracks.ts';
import { edit, get, select } from '../core.ts';
import { keepPicked } from '../timeline/clips.ts';

/** Seconds that a word keeps at least, where a cut goes through it. */
const SHORTEST_WORD = 0.01;
/** After a longer pause than this, the words of joined captions would go away in between. */
const PAUSE = 0.5;

/** The clip with other words, which have its time to themselves. */
function withContent({ stay: _, ...clip }: Clip, content: string): Clip {
  return { ...clip, name: lineName(content), text: clip.text && { ...clip.text, content } };
}

/** The clip without its first `count` words, whose marks go with them. */
function withoutFirst(clip: Clip, count: number): Clip {
  const { text } = clip;
  if (!text?.marks) return clip;
  const words = text.marks.words.map((word) => word - count).filter((word) => word >= 0);
  return { ...clip, text: { ...text, marks: { ...text.marks, words } } };
}

function withWords(clip: Clip, words: CaptionWord[]): Clip {
  return { ...withContent(clip, captionText(words)), caption: clip.caption && { ...clip.caption, words } };
}

function inside(clip: Clip, word: CaptionWord): CaptionWord {
  const [from, to] = captionSpan(clip);
  const start = clamp(word.start, from, to - SHORTEST_WORD);
  return { ...word, start, end: clamp(word.end, start + SHORTEST_WORD, to) };
}

/** Cuts a line before its word number `k`, where that is spoken. Picks the second part, and gives its id. */
export function splitLine(clipId: string, k: number): string | null {
  const { project } = get();
  const line = project.clips[clipId];
  if (!line || !isLine(line) || lockedTracks(project).has(line.trackId)) return null;
  const words = lineWords(line);
  const frame = 1 / project.fps;
  if (!(k >= 1 && k < words.length) || line.duration < frame + shortest(project)) return null;

  const cut = clamp(snapToFrame(words[k]!.start, project.fps), line.start + frame, clipEnd(line) - frame);
  const spoken = shownWords(line);
  const texts = cutText(line.text.content, k);
  let made: string | null = null;
  edit((draft) => {
    const [second] = cutOut(draft, ({ id }) => (id === clipId ? [{ start: cut, end: cut }] : []));
    const first = draft.clips[clipId];
    if (!first || !second) return;
    const part = (clip: Clip, of: CaptionWord[], content: string) =>
      line.caption
        ? withWords(
            clip,
            of.map((word) => inside(clip, word)),
          )
        : withContent(clip, content);
    draft.clips[clipId] = part(first, spoken.slice(0, k), texts[0]);
    draft.clips[second.id] = part(withoutFirst(second, k), spoken.slice(k), texts[1]);
    made = second.id;
  });
  if (made) select([made]);
  return made;
}

/** Joins neighbouring lines into the first, which keeps its look. Picks it, and gives its id. */
export function mergeLines(ids: readonly string[]): string | null {
  const { project } = get();
  const lines = joinable(project, ids);
  const first = lines[0];
  const last = lines.at(-1);
  if (!first || !last || lockedTracks(project).has(first.trackId)) return null;

  const whole = { ...first, duration: clipEnd(last) - first.start, fadeOut: last.fadeOut };
  const texts = lines.map(({ text }) => text.content.trim());
  const joined = first.caption
    ? withWords({ ...whole, caption: first.caption }, joinedWords(lines))
    : withContent(whole, texts.filter(Boolean).join(' '));
  if (joined.caption)
    joined.caption = {
      ...joined.caption,
      maxWords: Math.max(joined.caption.maxWords, joined.caption.words.length),
    };
  edit((draft) => {
    changeClips(draft, new Map(lines.map(({ id }) => [id, id === first.id ? joined : null])));
  });
  keepPicked();
  select([first.id]);
  return first.id;
}

/** The words of captions in the first one's caption time, each at its moment on the timeline. */
function joinedWords(lines: readonly Clip[]): CaptionWord[] {
  const first = lines[0]!;
  const words = lines.flatMap((line) => {
    const by = captionTime(first, line.start) - line.offset;
    return shownWords(line).map((word) => ({ ...word, start: word.start + by, end: word.end + by }));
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
  return next && joinable(project, [clipId, next.id]).length ? next : null;
}

export function mergeWithNeighbour(clipId: string, dir: 1 | -1): string | null {
  const next = neighbourLine(get().project, clipId, dir);
  return next && mergeLines([clipId, next.id]);
}
