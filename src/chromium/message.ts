/**
 * Packs plain data for messages between the host and the page: as JSON text, with a list of marks for values that JSON
 * doesn't have, and with the byte arrays beside it.
 */

export type Packed = { text: string; bytes: Uint8Array[] };

type Path = (string | number)[];

/**
 * A value that JSON doesn't have, and its place: a number as text, the length of a byte array, or null for undefined.
 */
type Mark = [path: Path, what: string | number | null];

/** Fails for what isn't plain data, such as functions, dates, maps and promises. */
export function pack(value: unknown): Packed {
  const marks: Mark[] = [];
  const bytes: Uint8Array[] = [];
  const path: Path = [];

  /** Returns what JSON can write as it is. Other values become null and get a mark. */
  function written(value: unknown): unknown {
    if (typeof value === 'string' || typeof value === 'boolean' || value === null) return value;
    if (typeof value === 'number') {
      if (Object.is(value, -0)) return marked('-0');
      return Number.isFinite(value) ? value : marked(String(value));
    }
    if (value === undefined) return marked(null);
    if (value instanceof Uint8Array) {
      bytes.push(value);
      return marked(value.length);
    }
    if (Array.isArray(value)) return writtenArray(value);
    if (isRecord(value)) return writtenRecord(value);
    throw new TypeError(`Only plain data can be sent, not ${String(value)} (at ${path.slice(1).join('.')})`);
  }

  function marked(what: Mark[1]): null {
    marks.push([[...path], what]);
    return null;
  }

  function writtenArray(array: unknown[]): unknown[] {
    let copy: unknown[] | null = null;
    for (let i = 0; i < array.length; i++) {
      path.push(i);
      const item = written(array[i]);
      path.pop();
      if (item === array[i]) continue;
      copy ??= [...array];
      copy[i] = item;
    }
    return copy ?? array;
  }

  function writtenRecord(record: Record<string, unknown>): Record<string, unknown> {
    let copy: Record<string, unknown> | null = null;
    for (const key of Object.keys(record)) {
      path.push(key);
      const item = written(record[key]);
      path.pop();
      if (item === record[key]) continue;
      copy ??= { ...record };
      copy[key] = item;
    }
    return copy ?? record;
  }

  return { text: JSON.stringify([written([value]), marks]), bytes };
}

/** Reads a packed message. `bytes` holds its byte arrays one after the other. */
export function unpack<T>(text: string, bytes: Uint8Array = new Uint8Array()): T {
  const [root, marks]: [[T], Mark[]] = JSON.parse(text);
  let at = 0;
  for (const [path, what] of marks) {
    if (typeof what !== 'number') {
      put(root, path, what === null ? undefined : Number(what));
      continue;
    }
    put(root, path, what === bytes.length ? bytes : bytes.slice(at, at + what));
    at += what;
  }
  return root[0];
}

function put(root: unknown, path: Path, value: unknown): void {
  let holder = root;
  for (const [depth, key] of path.entries()) {
    // Only own properties: through a prototype, a path could reach every object of the program.
    if (!isHolder(holder) || !Object.hasOwn(holder, key))
      throw new TypeError('A mark points to no place of its message');
    if (depth === path.length - 1) holder[key] = value;
    else holder = holder[key];
  }
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return Object.prototype.toString.call(value) === '[object Object]';
}

function isHolder(value: unknown): value is Record<string | number, unknown> {
  return typeof value === 'object' && value !== null;
}

export function totalBytes(bytes: Uint8Array[]): number {
  return bytes.reduce((sum, part) => sum + part.length, 0);
}

/** Copies byte arrays into `target`, one after the other. */
export function copyBytes(bytes: Uint8Array[], target: Uint8Array, start = 0): void {
  let at = start;
  for (const part of bytes) {
    target.set(part, at);
    at += part.length;
  }
}

const LENGTH_FIELD = 4;

/** A message with byte arrays as one piece: the text's length, the text, the bytes. */
export function encodeFrame({ text, bytes }: Packed): Uint8Array<ArrayBuffer> {
  const letters = new TextEncoder().encode(text);
  const frame = new Uint8Array(LENGTH_FIELD + letters.length + totalBytes(bytes));
  new DataView(frame.buffer).setUint32(0, letters.length);
  copyBytes([letters, ...bytes], frame, LENGTH_FIELD);
  return frame;
}

/** How many arguments a function can be called with. */
const MOST_LETTERS = 1 << 14;

/** A frame as text, for the debugging pipe, which only takes text. */
export function frameToBase64(frame: Uint8Array): string {
  let letters = '';
  for (let at = 0; at < frame.length; at += MOST_LETTERS) {
    letters += String.fromCharCode(...frame.subarray(at, at + MOST_LETTERS));
  }
  return btoa(letters);
}

export function decodeFrame(frame: Uint8Array): { text: string; bytes: Uint8Array } {
  const end = LENGTH_FIELD + new DataView(frame.buffer, frame.byteOffset).getUint32(0);
  return {
    text: new TextDecoder().decode(frame.subarray(LENGTH_FIELD, end)),
    bytes: new Uint8Array(frame.subarray(end)),
  };
}
