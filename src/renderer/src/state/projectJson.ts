/**
 * The JSON of the project's file. An autosave follows every few changes of a few clips, so the JSON of each record is
 * kept, and made again only when the record has changed.
 */

import type { Project } from '#shared/project.ts';

/** How long the window prepares JSON at a time, and how long it then pauses, in milliseconds. */
const SLICE = 4;
const PAUSE = 8;

const encoder = new TextEncoder();
const COMMA = encoder.encode(',');

type Piece = { record: object; json: Uint8Array };

/** The JSON of each record by its id, in the fields of the project that have many records. */
const knownPieces = {
  assets: new Map<string, Piece>(),
  clips: new Map<string, Piece>(),
  sequences: new Map<string, Piece>(),
};

export function projectJson(project: Project): Uint8Array {
  const parts = [...jsonParts(project)];
  const whole = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}

let aheadTimer: ReturnType<typeof setTimeout> | undefined;

/** Prepares the JSON that `projectJson` will need, a little at a time: one edit can change every clip. */
export function prepareJson(project: Project): void {
  const parts = jsonParts(project);
  const goOn = () => {
    const end = performance.now() + SLICE;
    while (performance.now() < end) if (parts.next().done) return;
    aheadTimer = setTimeout(goOn, PAUSE);
  };
  clearTimeout(aheadTimer);
  aheadTimer = setTimeout(goOn, PAUSE);
}

function* jsonParts({ assets, clips, sequences, ...rest }: Project): Generator<Uint8Array> {
  yield encoder.encode(JSON.stringify(rest).slice(0, -1));
  yield* jsonOfField('assets', assets);
  yield* jsonOfField('clips', clips);
  yield* jsonOfField('sequences', sequences);
  yield encoder.encode('}');
}

function* jsonOfField(
  field: keyof typeof knownPieces,
  records: Record<string, object | undefined>,
): Generator<Uint8Array> {
  const pieces = knownPieces[field];
  for (const id of pieces.keys()) if (!records[id]) pieces.delete(id);
  yield encoder.encode(`,"${field}":{`);
  let isFirst = true;
  for (const [id, record] of Object.entries(records)) {
    if (!record) continue;
    let piece = pieces.get(id);
    if (piece?.record !== record) {
      piece = { record, json: encoder.encode(JSON.stringify({ [id]: record }).slice(1, -1)) };
      pieces.set(id, piece);
    }
    if (!isFirst) yield COMMA;
    isFirst = false;
    yield piece.json;
  }
  yield encoder.encode('}');
}
