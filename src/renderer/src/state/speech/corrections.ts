/** Putting heard words right, under "Talk" or in any line that says them: the other lines follow. */

import { listClips, withClips } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import type { HeardAs } from '#shared/speech/captionLines.ts';
import { type HeardLine, heardAfterTyping, withCorrections } from '#shared/speech/heardLine.ts';
import { speechKey } from '#shared/speech/transcript.ts';
import { type WordFix, withFix } from '#shared/speech/wordFixes.ts';
import { inEverySequence } from '#shared/timeline/sequences.ts';
import { beforeGesture, type Draft, edit, get, inOneStep } from '../core.ts';
import { useHeardFiles } from './heardFiles.ts';

type Source = Pick<HeardLine, 'file' | 'lang'>;

/** Has all lines say words of a file as they are right. */
function correctLines(draft: Draft, { file, lang }: Source, words: readonly HeardAs[]): void {
  const right = new Map(words.map((word) => [word.index, word]));
  const follow = (line: Clip) =>
    line.heard?.file === file && line.heard.lang === lang ? withCorrections(line, right) : line;
  const changed = (lines: readonly Clip[]) => lines.map(follow).filter((line, i) => line !== lines[i]);
  inEverySequence(draft, (sequence) => {
    sequence.clips = withClips(sequence.clips, changed(listClips(sequence.clips)));
    if (sequence.unsaid && changed(sequence.unsaid).length) sequence.unsaid = sequence.unsaid.map(follow);
  });
}

/** Keeps the corrections of a file. */
function keepFixes(draft: Draft, { file, lang }: Source, fixes: readonly WordFix[]): void {
  const { [speechKey(file, lang)]: _, ...others } = draft.speechFixes ?? {};
  draft.speechFixes = fixes.length ? { ...others, [speechKey(file, lang)]: [...fixes] } : others;
}

/** Writes a heard word another way; without a text, as it was heard. */
export function fixWord(file: string, lang: HeardLine['lang'], index: number, text: string): void {
  const key = speechKey(file, lang);
  const words = useHeardFiles.getState()[key]?.words ?? [];
  const heard = words.find((word) => word.index === index)?.text;
  if (heard === undefined) return;
  const typed = text.trim().replace(/\s+/g, ' ');
  const fixed = typed === heard ? '' : typed;
  const fixes = withFix(words, get().project.speechFixes?.[key] ?? [], index, fixed);
  edit((draft) => {
    keepFixes(draft, { file, lang }, fixes);
    correctLines(draft, { file, lang }, [{ index, heard, ...(fixed && { fixed }) }]);
  });
}

/**
 * Runs a change of what a text says, as one undo step unless `history` is false. In a line made from speech, words that
 * take the places of heard ones correct these.
 */
export function retype(id: string, change: () => void, history: boolean): void {
  if (!get().project.clips[id]?.heard) {
    change();
    return;
  }
  const work = () => {
    // A word that is being typed isn't there for a moment, or is several.
    const before = beforeGesture();
    change();
    correctAsTyped(id, before);
  };
  if (history) inOneStep(work);
  else work();
}

function correctAsTyped(id: string, before: ReturnType<typeof beforeGesture>): void {
  const line = before.clips[id];
  const typed = get().project.clips[id];
  if (!line?.heard?.words.length || !typed?.text) return;
  const { words, ...source } = line.heard;
  const heard = heardAfterTyping(line, typed.text.content);
  const key = speechKey(source.file, source.lang);
  const file = useHeardFiles.getState()[key]?.words ?? words.map(({ index, heard: text }) => ({ index, text }));
  const now = heard?.words.length ? heard.words : words;
  const fixes = now
    .filter((word, i) => word !== words[i])
    .reduce((list, { index, fixed = '' }) => withFix(file, list, index, fixed), before.speechFixes?.[key] ?? []);
  edit((draft) => {
    keepFixes(draft, source, fixes);
    correctLines(draft, source, now);
    draft.clips = withClips(draft.clips, [{ ...typed, heard }]);
  });
}
