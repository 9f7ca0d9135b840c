/*
 * Checks the .cube, .3dl and .look readers and the .cube writer with files built in memory. Many
 * cases write a small known table as text, parse it, and compare either the whole table or single
 * colours looked up through `sampleLut`. Such lookups also cover what a reader does after parsing,
 * like moving a domain or baking curves into a finer table. A file that can't be used has to give
 * null, not throw.
 */
import { describe, expect, test } from 'vitest';
import { type LutData, makeLut, sampleLut } from './lut.ts';
import { parse3dl, parseCube, parseLook, parseLutFile, serializeCube } from './lutFiles.ts';

/** The table that leaves colours as they are, with its red halved so that a wrong order shows. */
function halfRed(size: number): LutData {
  // Sizes 2 and 3 give only 0, 0.25, 0.5 and 1, which 32-bit floats hold exactly, so whole tables
  // can be compared without tolerance.
  return makeLut(size, (r, g, b, out) => {
    out[0] = r / (size - 1) / 2;
    out[1] = g / (size - 1);
    out[2] = b / (size - 1);
  });
}

function rows({ data }: LutData): string {
  return Array.from({ length: data.length / 3 }, (_, i) => data.subarray(i * 3, i * 3 + 3).join(' ')).join('\n');
}

function look(lut: LutData | null, r: number, g: number, b: number): number[] {
  const out: [number, number, number] = [0, 0, 0];
  if (lut) sampleLut(lut, r, g, b, out);
  return out.map((value) => Number(value.toFixed(4)));
}

describe('.cube', () => {
  test('reads a table as it stands, between comments, unknown keywords and broken lines', () => {
    // `1 2` is a number short and `1 x 3` has one that isn't finite, so neither may shift the rows
    // after them. The `\r` counts as white space, and text after a third number is ignored.
    const text = ['# made by hand', 'title "1 2 3"', 'lut_3d_size 2', 'LUT_3D_INPUT_RANGE 0 1', '1 2', '1 x 3', ''];
    const lut = halfRed(2);
    expect(parseCube(`${text.join('\r\n')}\r\n${rows(lut).replaceAll('\n', ' # note\r\n')}`)).toEqual(lut);
  });

  test.each(['DOMAIN_MIN 0 0 0\nDOMAIN_MAX 2 2 2', 'LUT_3D_INPUT_RANGE 0.0 2.0'])(
    'covers other inputs: %j',
    (domain) => {
      const lut = parseCube(`LUT_3D_SIZE 3\n${domain}\n${rows(halfRed(3))}`);
      // The last point now stands for input 1, halfway along a domain from 0 to 2, so it holds
      // what the old table gives at 0.5.
      expect([...lut!.data.slice(-3)]).toEqual([0.25, 0.5, 0.5]);
    },
  );

  test('takes a domain that is none for the usual one', () => {
    const broken = parseCube(`LUT_3D_SIZE 3\nDOMAIN_MIN 0 0\nDOMAIN_MAX 2 x 2\n${rows(halfRed(3))}`);
    expect(broken).toEqual(halfRed(3));
  });

  const curves = '0 0 0\n0.5 0.8 0.6\n1 1 0.6';

  test('spreads curves over a table', () => {
    const lut = parseCube(`LUT_1D_SIZE 3\n${curves}`);
    expect(look(lut, 0.25, 0.5, 1)).toEqual([0.25, 0.8, 0.6]);
    expect(lut!.size).toBeGreaterThanOrEqual(65);
    for (const domain of ['DOMAIN_MAX 2 2 2', 'LUT_1D_INPUT_RANGE 0 2'])
      expect(look(parseCube(`LUT_1D_SIZE 3\n${domain}\n${curves}`), 0.5, 1, 1)).toEqual([0.25, 0.8, 0.6]);
  });

  test('sends colours through the curves first when a file has both', () => {
    const sizes = 'LUT_1D_SIZE 3\nLUT_3D_SIZE 2\n';
    const both = parseCube(`${sizes}${curves}\n${rows(halfRed(2))}`);
    expect(look(both, 0.5, 0.5, 1)).toEqual([0.25, 0.8, 0.6]);
    expect(look(both, 0.25, 0.25, 0.25)).toEqual([0.125, 0.4, 0.3]);
    // Nine values are too few for the 24 that the table needs, so the curves are used alone.
    expect(look(parseCube(`${sizes}${curves}`), 0.5, 0.5, 1)).toEqual([0.5, 0.8, 0.6]);
  });

  // The absurd size has to fail on the count of values read, before anything of that size is
  // allocated.
  test.each([
    ['no size', '0 0 0\n1 1 1'],
    ['a size of one', 'LUT_3D_SIZE 1\n0 0 0'],
    ['too few values', `LUT_3D_SIZE 3\n${rows(halfRed(2))}`],
    ['an absurd size', `LUT_3D_SIZE 99999999999\n${rows(halfRed(2))}`],
    ['nothing', ''],
  ])('refuses a file with %s', (_, text) => expect(parseCube(text)).toBeNull());

  test('writes what it reads', () => {
    const lut = halfRed(2);
    // Six decimals would print this as `-0.000000`, so the writer has to drop the sign.
    lut.data[0] = -1e-9;
    const text = serializeCube(lut, 'Clip "1"\nLUT_3D_SIZE 9');
    expect(text.split('\n').slice(0, 8)).toEqual([
      `TITLE "Clip '1' LUT_3D_SIZE 9"`,
      '# Created with Qirvane',
      'LUT_3D_SIZE 2',
      'DOMAIN_MIN 0.0 0.0 0.0',
      'DOMAIN_MAX 1.0 1.0 1.0',
      '',
      '0.000000 0.000000 0.000000',
      '0.500000 0.000000 0.000000',
    ]);
    expect(text.endsWith('0.500000 1.000000 1.000000\n')).toBe(true);
    expect(parseCube(text)).toEqual(halfRed(2));
  });
});

describe('.3dl', () => {
  /** Blue varies fastest. */
  const entries = (size: number, top: number) =>
    Array.from({ length: size ** 3 }, (_, i) => {
      const [r, g, b] = [Math.floor(i / size ** 2), Math.floor(i / size) % size, i % size];
      return [r / 2, g, b].map((place) => Math.round((place / (size - 1)) * top)).join(' ');
    }).join('\n');

  test.each([
    ['with the scale told by its values', `0 512 1023\n${entries(3, 4095)}\nLUT8\ngamma 1.0`],
    ['with the scale given', `3DMESH\nMesh 1 16\n0 512 1023\n${entries(3, 65535)}`],
    ['without input codes', entries(3, 1023)],
  ])('reads a table %s', (_, text) => {
    const lut = parse3dl(text);
    // Codes 0, 512 and 1023 are within 1 of even steps, so the table keeps its 3 points instead of
    // being resampled to 65.
    expect(lut?.size).toBe(3);
    expect(look(lut, 1, 0.5, 0)).toEqual([0.5, 0.5, 0].map((value) => expect.closeTo(value, 2)));
    expect(look(lut, 0, 0, 1)).toEqual([0, 0, 1]);
  });

  test('follows input codes that are not evenly spaced', () => {
    const lut = parse3dl(`0 256 1023\n${entries(3, 4095)}`);
    // 0.25 of 1023 is 255.75, almost the middle code 256, so green comes out near 0.5.
    expect(look(lut, 0, 0.25, 1)).toEqual([0, expect.closeTo(0.5, 2), 1]);
  });

  // Equal codes would leave a step of zero width to divide by. Cutting 20 characters spoils the
  // last two entries, and the 26 rows left make no cube.
  test.each([
    ['codes out of order', `0 0 1023\n${entries(3, 4095)}`],
    ['missing entries', `0 512 1023\n${entries(3, 4095).slice(0, -20)}`],
    ['no numbers', 'LUT8'],
  ])('refuses a file with %s', (_, text) => expect(parse3dl(text)).toBeNull());
});

describe('.look', () => {
  // These are the bytes as they lie in memory. The reader takes the low byte first, so the two
  // agree on a little-endian platform.
  const hex = (lut: LutData) => Buffer.from(lut.data.buffer).toString('hex').toUpperCase();
  const file = (size: string, data: string) =>
    `<?xml version="1.0"?><look><shaders/><LUT><name/><size> "${size}" </size><data>"${data}"</data></LUT></look>`;

  test('reads the bytes of its floats, over white space, and takes what is no number as 0', () => {
    const lut = halfRed(2);
    expect(parseLook(file('2', hex(lut).replace(/.{30}/g, '$&\n\t')))).toEqual(lut);
    expect(parseLook(file('2', `0000C07F${hex(lut).slice(8)}`))).toEqual(lut);
  });

  // 191 digits and two quotes pass the first length check, so the count of real digits has to
  // refuse them. The size of 4000000 is refused before its buffer is allocated.
  test.each([
    ['too few digits', file('2', hex(halfRed(2)).slice(1))],
    ['a size that does not fit', file('4000000', hex(halfRed(2)))],
    ['no table', '<look><size>2</size></look>'],
    ['no end', file('2', hex(halfRed(2))).replace('</data>', '')],
  ])('refuses a file with %s', (_, text) => expect(parseLook(text)).toBeNull());
});

test('the ending of the name decides how a file is read', () => {
  const cube = `LUT_3D_SIZE 2\n${rows(halfRed(2))}`;
  expect(parseLutFile(cube, 'Film.CUBE')).toEqual(halfRed(2));
  expect(parseLutFile(cube, 'look')).toEqual(halfRed(2));
  expect(
    parseLutFile(
      '0 1023\n0 0 0\n0 0 1023\n0 1023 0\n0 1023 1023\n512 0 0\n512 0 1023\n512 1023 0\n512 1023 1023',
      'x.3DL',
    )?.data[1],
  ).toBe(0);
  expect(parseLutFile(cube, 'x.look')).toBeNull();
});
