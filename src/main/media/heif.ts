/**
 * Reads photos of phones (.heic, .avif). Their picture is often stored in tiles. The window opens only some of these
 * files, and older versions of ffmpeg none, but ffmpeg can decode the tiles that are taken out here.
 */

import { readAll } from '../drives.ts';

export type HeifPicture = {
  /** ffmpeg's name for the format of `stream`, which holds the tiles row by row. */
  format: 'hevc' | 'obu';
  stream: Buffer;
  columns: number;
  rows: number;
  /** Size of the whole picture in pixels, before it is turned. */
  width: number;
  height: number;
  /** Quarter turns, anticlockwise. */
  turns: number;
  /** Its ICC profile, if it has one. */
  profile: Buffer | null;
};

/** Returns null when the file is damaged, or of another kind. */
export async function readHeif(path: string): Promise<HeifPicture | null> {
  try {
    return pictureIn(await readAll(path));
  } catch {
    return null;
  }
}

type Box = { type: string; body: Buffer };

function boxesIn(bytes: Buffer): Box[] {
  const boxes: Box[] = [];
  for (let at = 0; at + 8 <= bytes.length; ) {
    const told = bytes.readUInt32BE(at);
    const head = told === 1 ? 16 : 8;
    const size = told === 1 ? Number(bytes.readBigUInt64BE(at + 8)) : told || bytes.length - at;
    if (size < head) throw new Error('A box is smaller than its own head');
    boxes.push({ type: bytes.toString('latin1', at + 4, at + 8), body: bytes.subarray(at + head, at + size) });
    at += size;
  }
  return boxes;
}

function bodyOf(boxes: Box[], type: string): Buffer {
  const box = boxes.find((one) => one.type === type);
  if (!box) throw new Error(`There is no ${type}`);
  return box.body;
}

/** Returns a function that reads one number after the other, of as many bytes as it is asked for (0 for none). */
function reader(bytes: Buffer, at = 0): (size: number) => number {
  return (size) => {
    at += size;
    if (size === 8) return Number(bytes.readBigUInt64BE(at - 8));
    return size > 0 ? bytes.readUIntBE(at - size, size) : 0;
  };
}

/** Most boxes begin with one byte for their version, on which the size of ids depends, and three bytes for flags. */
const AFTER_FLAGS = 4;

type Item = { type: string; data: Buffer[]; properties: Box[]; parts: Item[] };

function pictureIn(file: Buffer): HeifPicture {
  const meta = boxesIn(bodyOf(boxesIn(file), 'meta').subarray(AFTER_FLAGS));
  const items = itemsIn(meta);
  placeData(items, meta, file);
  giveProperties(items, boxesIn(bodyOf(meta, 'iprp')));
  tieParts(items, meta);

  const main = bodyOf(meta, 'pitm');
  const whole = items.get(reader(main, AFTER_FLAGS)(main[0] === 0 ? 2 : 4))!;
  const take = reader(bodyOf(whole.properties, 'ispe'), AFTER_FLAGS);
  const colours = whole.properties.find(({ type, body }) => type === 'colr' && /^(prof|rICC)/.test(`${body}`));
  return {
    ...(whole.type === 'grid' ? tiledStream(whole) : { ...streamOf([whole]), columns: 1, rows: 1 }),
    ...{ width: take(4), height: take(4) },
    turns: (whole.properties.find(({ type }) => type === 'irot')?.body[0] ?? 0) & 3,
    profile: colours?.body.subarray(4) ?? null,
  };
}

function itemsIn(meta: Box[]): Map<number, Item> {
  const list = bodyOf(meta, 'iinf');
  const entries = boxesIn(list.subarray(AFTER_FLAGS + (list[0] === 0 ? 2 : 4)));
  return new Map(
    entries.map(({ body }) => {
      const idSize = body[0] === 2 ? 2 : 4;
      const typeAt = AFTER_FLAGS + idSize + 2;
      const type = body.toString('latin1', typeAt, typeAt + 4);
      return [reader(body, AFTER_FLAGS)(idSize), { type, data: [], properties: [], parts: [] }];
    }),
  );
}

function placeData(items: Map<number, Item>, meta: Box[], file: Buffer): void {
  const places = bodyOf(meta, 'iloc');
  const version = places[0]!;
  const take = reader(places, AFTER_FLAGS);
  const sizes = take(2);
  const idSize = version < 2 ? 2 : 4;
  for (let left = take(idSize); left > 0; left--) {
    const item = items.get(take(idSize));
    const isInside = version > 0 && (take(2) & 15) === 1;
    take(2);
    const base = take((sizes >> 4) & 15);
    const source = isInside ? bodyOf(meta, 'idat') : file;
    for (let pieces = take(2); pieces > 0; pieces--) {
      if (version > 0) take(sizes & 15);
      const from = base + take(sizes >> 12);
      const length = take((sizes >> 8) & 15);
      const end = length > 0 ? from + length : source.length;
      if (end > source.length) throw new Error('The file ends too early');
      item?.data.push(source.subarray(from, end));
    }
  }
}

function giveProperties(items: Map<number, Item>, boxes: Box[]): void {
  const known = boxesIn(bodyOf(boxes, 'ipco'));
  const uses = bodyOf(boxes, 'ipma');
  const take = reader(uses, AFTER_FLAGS);
  const isLarge = (uses[3]! & 1) === 1;
  for (let left = take(4); left > 0; left--) {
    const item = items.get(take(uses[0] === 0 ? 2 : 4));
    for (let count = take(1); count > 0; count--) {
      const property = known[(isLarge ? take(2) & 0x7fff : take(1) & 0x7f) - 1];
      if (property) item?.properties.push(property);
    }
  }
}

function tieParts(items: Map<number, Item>, meta: Box[]): void {
  const ties = meta.find(({ type }) => type === 'iref')?.body;
  if (!ties) return;
  const idSize = ties[0] === 0 ? 2 : 4;
  for (const { type, body } of boxesIn(ties.subarray(AFTER_FLAGS))) {
    const take = reader(body);
    const whole = items.get(take(idSize));
    for (let count = take(2); type === 'dimg' && count > 0; count--) whole?.parts.push(items.get(take(idSize))!);
  }
}

function tiledStream(whole: Item): Pick<HeifPicture, 'format' | 'stream' | 'columns' | 'rows'> {
  const [, , rows = 0, columns = 0] = Buffer.concat(whole.data);
  return { ...streamOf(whole.parts), rows: rows + 1, columns: columns + 1 };
}

function streamOf(tiles: Item[]): Pick<HeifPicture, 'format' | 'stream'> {
  const [first] = tiles;
  const isAv1 = first?.type === 'av01';
  if (!isAv1 && first?.type !== 'hvc1') throw new Error('This picture is stored in another way');
  const stream = Buffer.concat(tiles.flatMap(isAv1 ? av1Frame : hevcFrame));
  return { format: isAv1 ? 'obu' : 'hevc', stream };
}

/** Each AV1 picture begins with this unit. */
const AV1_START = Buffer.of(0x12, 0);

function av1Frame({ data, properties }: Item): Buffer[] {
  return [AV1_START, bodyOf(properties, 'av1C').subarray(4), ...data];
}

const HEVC_START = Buffer.of(0, 0, 0, 1);

/** In the file, each unit begins with its length. In a stream it begins with `HEVC_START`. */
function hevcFrame({ data, properties }: Item): Buffer[] {
  const settings = bodyOf(properties, 'hvcC');
  const units: Buffer[] = [];
  let at = 23;
  for (let lists = settings[22]!; lists > 0; lists--) {
    const count = settings.readUInt16BE(at + 1);
    at += 3;
    for (let left = count; left > 0; left--) {
      const end = at + 2 + settings.readUInt16BE(at);
      units.push(HEVC_START, settings.subarray(at + 2, end));
      at = end;
    }
  }
  const lengthSize = (settings[21]! & 3) + 1;
  const frame = Buffer.concat(data);
  for (let place = 0; place < frame.length; ) {
    const from = place + lengthSize;
    place = from + frame.readUIntBE(place, lengthSize);
    units.push(HEVC_START, frame.subarray(from, place));
  }
  return units;
}
