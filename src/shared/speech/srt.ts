/** Timed lines of text, and the subtitle files ("SubRip") that hold them. */

import type { CaptionWord } from '../text/caption.ts';
import { withoutLamAlefSigns } from '../text/letters.ts';
import type { HeardLine } from './heardLine.ts';

export type SubtitleLine = {
  /** Timeline seconds; those of a file count from its beginning. */
  start: number;
  end: number;
  /** May have several rows. */
  text: string;
  /** On lines made from speech: when each word is heard, and in which clip. */
  words?: (CaptionWord & { clip?: string })[];
  heard?: HeardLine;
};

const STAMP = String.raw`(\d+):(\d{1,2}):(\d{1,2})[,.](\d{1,3})`;
const TIME = new RegExp(String.raw`${STAMP}\s*-->\s*${STAMP}`);
/** What a block begins with: its number, if it has one, and the row of its times, which may be damaged. */
const HEAD = /^(?:[ \t]*\d+[ \t]*\n)?(.*\d[^\S\n]*-->[^\S\n]*\d.*)$/gm;
/** The number of a block that has lost its times. */
const HEADLESS = /\n[ \t]*\n[ \t]*\d+[ \t]*(?:\n|$)/;
/** What players read as looks and places: "<i>", "</font>", "{\an8}". */
const MARKUP = /<\/?[a-z][^>]*>|\{\\[^}]*\}/gi;
/** HTML entities that subtitle files use. */
const SIGNS = new Map([
  ['&amp;', '&'],
  ['&lt;', '<'],
  ['&gt;', '>'],
  ['&quot;', '"'],
  ['&#39;', "'"],
  ['&apos;', "'"],
  ['&nbsp;', ' '],
  ['&lrm;', '\u200e'],
  ['&rlm;', '\u200f'],
]);

function seconds([hours, minutes, seconds, fraction]: string[]): number {
  return Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds) + Number(fraction!.padEnd(3, '0')) / 1000;
}

function readBlock(times: string, body: string): SubtitleLine | null {
  const time = TIME.exec(times);
  if (!time) return null;
  const start = seconds(time.slice(1, 5));
  const end = seconds(time.slice(5));
  const [words = ''] = body.split(HEADLESS);
  const text = words
    .replace(MARKUP, '')
    .replace(/&#?\w+;/g, (sign) => SIGNS.get(sign) ?? sign)
    .split('\n')
    .map((row) => row.trimEnd())
    .filter(Boolean)
    .join('\n')
    .trim();
  return text && end > start ? { start, end, text } : null;
}

/** The lines of a subtitle file in time order. What can't be read costs only itself. */
export function parseSrt(file: string): SubtitleLine[] {
  const text = withoutLamAlefSigns(file)
    .replace(/\uFEFF/g, '')
    .replace(/\r*\n|\r/g, '\n');
  const heads = [...text.matchAll(HEAD)];
  return heads
    .flatMap((head, i) => readBlock(head[1]!, text.slice(head.index + head[0].length, heads[i + 1]?.index)) ?? [])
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
