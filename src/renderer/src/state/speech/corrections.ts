/** Correcting heard words, in the "Talk" tab or in any line that shows them: the other lines follow. */

import { listClips, withClips } from '#shared/motion/clipTime.ts';
import type { Clip } from '#shared/project.ts';
import type { CorrectedWord } from '#shared/speech/captionLines.ts';
import { type HeardLine, heardAfterTyping, withCorrections } from '#shared/speech/heardLine.ts';
import { speechKey } from '#shared/speech/transcript.ts';
import { canBeSameLanguage, type SpeechFixes, withFix } from '#shared/speech/wordFixes.ts';
import { inEverySequence } from '#shared/timeline/sequences.ts';
import { get } from '../core.ts';
import type { Draft } from '../draft.ts';
import { beforeGesture, edit, inOneStep } from '../history.ts';
import { useHeardFiles } from './heardFiles.ts';

type Source = Pick<HeardLine, 'file' | 'lang'>;

/** Writes the corrected words of a file into all lines that show them. */
function correctLines(draft: Draft, { file, lang }: Source, words: readonly CorrectedWord[]): void {
  const right = new Map(words.map((word) => [word.index, word]));
  const follow = (line: Clip) =>
    line.heard?.file === file && canBeSameLanguage(line.heard.lang, lang) ? withCorrections(line, right) : line;
  const changed = (lines: readonly Clip[]) => lines.map(follow).filter((line, i) => line !== lines[i]);
  inEverySequence(draft, (sequence) => {
    sequence.clips = withClips(sequence.clips, changed(listClips(sequence.clips)));
    if (sequence.unsaid && changed(sequence.unsaid).length) sequence.unsaid = sequence.unsaid.map(follow);
  });
}

/** Corrects a heard word; without a text, removes its correction. */
export function fixWord(file: string, lang: HeardLine['lang'], index: number, text: string): void {
  const words = useHeardFiles.getState()[speechKey(file, lang)]?.words ?? [];
  const heard = words.find((word) => word.index === index)?.text;
  if (heard === undefined) return;
  const typed = text.trim().replace(/\s+/g, ' ');
  const fixed = typed === heard ? '' : typed;
  const { speechFixes, fixedWords } = get().project;
  const fixes = withFix({ speechFixes, fixedWords }, { file, lang }, words, index, fixed);
  edit((draft) => {
    Object.assign(draft, fixes);
    correctLines(draft, { file, lang }, [{ index, heard, ...(fixed && { fixed }) }]);
  });
}

/**
 * Runs a change of a text's words, as one undo step unless `history` is false. In a line made from speech, typed words
 * that replace heard ones become their corrections.
 */
export function retype(id: string, change: () => void, history: boolean): void {
  if (!get().project.clips[id]?.heard) {
    change();
    return;
  }
  const work = () => {
    // A word that is being typed can be missing for a moment, or be several: the line before the gesture counts.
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
  const { file, lang } = source;
  const heard = heardAfterTyping(line, typed.text.content);
  const known = useHeardFiles.getState()[speechKey(file, lang)]?.words;
  const all = known ?? words.map(({ index, heard: text }) => ({ index, text }));
  const now = heard?.words.length ? heard.words : words;
  const { speechFixes, fixedWords } = before;
  const fixes = now
    .filter((word, i) => word !== words[i])
    .reduce<SpeechFixes>((fixes, { index, fixed = '' }) => withFix(fixes, source, all, index, fixed), {
      speechFixes,
      fixedWords,
    });
  edit((draft) => {
    Object.assign(draft, fixes);
    correctLines(draft, source, now);
    draft.clips = withClips(draft.clips, [{ ...typed, heard }]);
  });
}
