import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { ffmpeg, lavfiInput, mediaFolder } from './testMedia.ts';

const { makeProxy } = await import('./proxies.ts');
const { probe } = await import('./probe.ts');

function u16(...values: number[]): Buffer {
  return Buffer.concat(values.map((value) => Buffer.of(value >> 8, value & 255)));
}

function u32(...values: number[]): Buffer {
  return Buffer.concat(values.map((value) => u16(value >>> 16, value & 0xffff)));
}

function box(type: string, ...parts: (Buffer | string)[]): Buffer {
  const body = Buffer.concat(parts.map((part) => Buffer.from(part as string, 'latin1')));
  return Buffer.concat([u32(body.length + 8), Buffer.from(type, 'latin1'), body]);
}

/** The units of a stream, without the marks before them. */
function unitsOf(stream: Buffer): Buffer[] {
  const units: Buffer[] = [];
  for (let at = stream.indexOf('\0\0\x01'); at >= 0; ) {
    const next = stream.indexOf('\0\0\x01', at + 3);
    const end = next < 0 ? stream.length : next;
    units.push(stream.subarray(at + 3, stream[end - 1] === 0 && next >= 0 ? end - 1 : end));
    at = next;
  }
  return units;
}

const TILE = 64;
const [WIDTH, HEIGHT] = [100, 120];
const PROFILE = 'What the colours mean';

/** A photo as phones store it: four tiles, of one colour each, that are cut to size and have to be turned clockwise. */
function photo(): Buffer {
  const tiles = ['red', 'lime', 'blue', 'white'].map((colour) =>
    unitsOf(
      ffmpeg(
        ...lavfiInput(`color=${colour}:s=${TILE}x${TILE}`),
        ...['-frames:v', '1', '-pix_fmt', 'yuvj420p', '-c:v', 'libx265', '-x265-params', 'log-level=error:info=0'],
        ...['-f', 'hevc', '-'],
      ),
    ),
  );
  const isSetting = (unit: Buffer) => [32, 33, 34].includes(unit[0]! >> 1);
  const settings = tiles[0]!.filter(isSetting);
  const lists = settings.flatMap((unit) => [Buffer.of(unit[0]! >> 1), u16(1, unit.length), unit]);
  const data = tiles.map((units) =>
    Buffer.concat(units.filter((unit) => !isSetting(unit)).flatMap((unit) => [u32(unit.length), unit])),
  );

  const item = (id: number, type: string) => box('infe', u32(0x02000000), u16(id, 0), type, '\0');
  const size = (width: number, height: number) => box('ispe', u32(0, width, height));
  const properties = [
    box('hvcC', Buffer.from([1, ...Array(20).fill(0), 3, settings.length]), ...lists),
    ...[size(TILE, TILE), size(WIDTH, HEIGHT), box('irot', Buffer.of(3)), box('colr', 'prof', PROFILE)],
  ];
  const ids = [1, 2, 3, 4];
  const uses = [...ids.flatMap((id) => [u16(id), Buffer.of(2, 0x81, 2)]), u16(5), Buffer.of(3, 3, 0x84, 5)];
  const grid = Buffer.concat([Buffer.of(0, 0, 1, 1), u16(WIDTH, HEIGHT)]);
  /** `start` is where the first tile lies in the file. */
  const meta = (start: number) => {
    const places = data.map((tile, i) => {
      const from = start + data.slice(0, i).reduce((sum, { length }) => sum + length, 0);
      return Buffer.concat([u16(i + 1, 0, 0, 1), u32(from, tile.length)]);
    });
    return box(
      'meta',
      ...[u32(0), box('hdlr', u32(0, 0), 'pict', u32(0, 0, 0), '\0'), box('pitm', u32(0), u16(5))],
      box('iinf', u32(0), u16(5), ...ids.map((id) => item(id, 'hvc1')), item(5, 'grid')),
      box('iref', u32(0), box('dimg', u16(5, 4, ...ids))),
      box('iprp', box('ipco', ...properties), box('ipma', u32(0, 5), ...uses)),
      box('idat', grid),
      box('iloc', u32(0x01000000), u16(0x4400, 5), ...places, u16(5, 1, 0, 1), u32(0, grid.length)),
    );
  };
  const type = box('ftyp', 'heic', u32(0), 'mif1heic');
  return Buffer.concat([type, meta(type.length + meta(0).length + 8), box('mdat', ...data)]);
}

test('a photo of a phone is put together from its tiles and turned', async () => {
  const path = join(mediaFolder, 'photo.heic');
  writeFileSync(path, photo());
  const asset = await probe(path, 'id');
  expect(asset).toMatchObject({ kind: 'image', width: HEIGHT, height: WIDTH, codec: 'hevc' });

  const copy = await makeProxy(asset!, 'encoded');
  const pixels = ffmpeg(
    '-err_detect',
    'crccheck+explode',
    '-i',
    copy ?? '',
    '-pix_fmt',
    'rgb24',
    '-f',
    'rawvideo',
    '-',
  );
  expect(pixels.length).toBe(3 * WIDTH * HEIGHT);
  const png = readFileSync(copy ?? '');
  const profile = png.indexOf('iCCPprofile') + 'iCCPprofile'.length + 2;
  expect(inflateSync(png.subarray(profile)).toString()).toBe(PROFILE);
  const colourAt = (x: number, y: number) => [0, 1, 2].map((i) => Math.round(pixels[3 * (y * HEIGHT + x) + i]! / 255));
  expect([colourAt(110, 5), colourAt(110, 90), colourAt(5, 5), colourAt(5, 90)]).toEqual([
    [1, 0, 0],
    [0, 1, 0],
    [0, 0, 1],
    [1, 1, 1],
  ]);
});

test('a damaged photo is refused', async () => {
  const whole = photo();
  const path = join(mediaFolder, 'damaged.heic');
  for (const length of [0, 20, 200, 600, whole.length - 1]) {
    writeFileSync(path, whole.subarray(0, length));
    expect(await probe(path, 'id')).toBeNull();
  }
});
