/** Reads the words from whisper-cli's output: its full JSON, with a segment for each word. */

import type { HeardWord, SpeechLang, SpeechWords } from '#shared/media.ts';
import { isRecord } from '#shared/shape.ts';

type Piece = { text: string; p: number /** In seconds. */; t: number | null };

const SPOKEN = /[\p{L}\p{N}]/u;

export function readWords({ result, transcription }: Record<string, unknown>, lang: SpeechLang): SpeechWords {
  const words: HeardWord[] = [];
  for (const segment of recordsIn(transcription)) {
    const text = textOf(segment.text).trim();
    const last = words.at(-1);
    if (SPOKEN.test(text)) words.push({ text, ...placeOf(segment) });
    else if (last) last.text += text;
  }
  return { language: textOf(recordOf(result).language) || (lang === 'auto' ? '' : lang), words };
}

function placeOf({ tokens, offsets }: Record<string, unknown>): Omit<HeardWord, 'text'> {
  const pieces = recordsIn(tokens).map(pieceOf).filter(isHeard);
  const timed = pieces.filter((piece) => piece.t !== null);
  const spoken = timed.filter((piece) => SPOKEN.test(piece.text));
  const placed = spoken.length > 0 ? spoken : timed;
  const { from, to } = recordOf(offsets);
  const t = placed[0]?.t ?? numberOf(from, 0) / 1000;
  const end = placed.at(-1)?.t ?? numberOf(to, 0) / 1000;
  const p = pieces.length > 0 ? Math.min(...pieces.map((piece) => piece.p)) : 0;
  return { t, end: Math.max(t, end), p: Math.round(p * 100) / 100 };
}

function pieceOf({ text, p, t_dtw }: Record<string, unknown>): Piece {
  const hundredths = numberOf(t_dtw, -1);
  return { text: textOf(text), p: numberOf(p, 1), t: hundredths < 0 ? null : hundredths / 100 };
}

/** Tokens such as "[_BEG_]" are the model's own marks, and not spoken. */
function isHeard({ text }: Piece): boolean {
  return !text.startsWith('[_');
}

const recordOf = (value: unknown) => (isRecord(value) ? value : {});
const recordsIn = (value: unknown) => (Array.isArray(value) ? value.filter(isRecord) : []);
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');
const numberOf = (value: unknown, otherwise: number) => (typeof value === 'number' ? value : otherwise);
