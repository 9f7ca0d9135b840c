/** Timed lines of text, and the subtitle files ("SubRip") that hold them. */

import type { CaptionWord } from '../text/caption.ts';

export type SubtitleLine = {
  /** Timeline seconds; those of a file count from its beginning. */
  start: number;
  end: number;
  /** May have several rows. */
  text: string;
  /** On lines made from speech: when each word is heard. */
  words?: Pick<CaptionWord, 'text' | 'start' | 'end'>[];
};

const STAMP = String.raw`(\d+):(\d{1,2}):(\d{1,2})[,.](\d{1,3})`;
const TIME = new RegExp(String.raw`${STAMP}\s*-->\s*${STAMP}`);
/** What players read as looks and places: "<i>", "</font>", "{\an8}". */
const MARKUP = /<\/?[a-z][^>]*>|\{\\[^}]*\}/gi;

function seconds([hours, minutes, seconds, fraction]: string[]): number {
  return Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds) + Number(fraction!.padEnd(3, '0')) / 1000;
}

function readBlock(block: string): SubtitleLine | null {
  const rows = block.split('\n').map((row) => row.trimEnd());
  const at = rows.findIndex((row) => TIME.test(row));
  const time = TIME.exec(rows[at] ?? '');
  if (!time) return null;
  const start = seconds(time.slice(1, 5));
  const end = seconds(time.slice(5));
  const text = rows
    .slice(at + 1)
    .join('\n')
    .replace(MARKUP, '')
    .trim();
  return text && end > start ? { start, end, text } : null;
}

/** The lines of a subtitle file in time order. What can't be read costs only itself. */
export function parseSrt(text: string): SubtitleLine[] {
  return text
    .replace(/^\uFEFF/, '')
    .replace(/\r\n?/g, '\n')
    .split(/\n[ \t]*\n/)
    .flatMap((block) => readBlock(block) ?? [])
    .sort((a, b) => a.start - b.start);
}

function stamp(t: number): string {
  const ms = Math.max(0, Math.round(t * 1000));
  const two = (n: number) => String(Math.floor(n)).padStart(2, '0');
  const fraction = String(ms % 1000).padStart(3, '0');
  return `${two(ms / 3_600_000)}:${two((ms / 60_000) % 60)}:${two((ms / 1000) % 60)},${fraction}`;
}

export function formatSrt(lines: SubtitleLine[]): string {
  return lines
    .filter(({ start, end, text }) => text.trim() && end > start)
    .sort((a, b) => a.start - b.start)
    .map(({ start, end, text }, i) => {
      // An empty row would end the block.
      const rows = text.trim().replace(/\n\s*\n/g, '\n');
      return `${i + 1}\n${stamp(start)} --> ${stamp(end)}\n${rows}\n`;
    })
    .join('\n');
}
