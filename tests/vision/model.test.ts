/** Models in the TFLite format, run by the runtime that the build lays beside the program. */

import { expect, it } from 'vitest';
import { modelFrom } from '../../src/vision/tflite.ts';

/** What a record of the format may hold: a number of four bytes, raw bytes, a record, or a list of records or numbers. */
type Field = number | Uint8Array | Field[] | { fields: Field[] } | undefined;

const record = (...fields: Field[]) => ({ fields });

/** Writes records as the format has them: each field is a number, or the way to where the rest of it lies. */
function write(root: { fields: Field[] }): Uint8Array {
  const bytes: number[] = [];
  const put = (at: number, value: number, count = 4) => {
    for (let i = 0; i < count; i++) bytes[at + i] = (value >> (8 * i)) & 255;
  };
  const place = (value: Exclude<Field, number | undefined>): number => {
    const start = bytes.length;
    if (value instanceof Uint8Array) {
      put(start, value.length);
      bytes.push(...value);
      return start;
    }
    const isList = Array.isArray(value);
    const fields = isList ? value : value.fields;
    // Before a record lies a table of where its fields are; before a list, how many there are.
    const table = isList ? 0 : 4 + 2 * fields.length;
    const first = start + table + 4;
    put(start + table, isList ? fields.length : table);
    if (!isList) {
      put(start, table, 2);
      put(start + 2, 4 + 4 * fields.length, 2);
      for (const [i, field] of fields.entries()) put(start + 4 + 2 * i, field === undefined ? 0 : 4 + 4 * i, 2);
    }
    for (const i of fields.keys()) put(first + 4 * i, 0);
    for (const [i, field] of fields.entries()) {
      const at = first + 4 * i;
      if (field !== undefined) put(at, typeof field === 'number' ? field : place(field) - at);
    }
    return start + table;
  };
  put(0, 0);
  put(0, place(root));
  return Uint8Array.from(bytes);
}

it('reads a model’s steps and half floats, and works through them', async () => {
  const numbers = (values: number[]) => new Uint8Array(Int32Array.from(values).buffer);
  // 2, 0.5 and -1.5 as half floats.
  const halves = Uint8Array.from([0x00, 0x40, 0x00, 0x38, 0x00, 0xbe]);
  const [FLOAT, HALF, INTEGER] = [0, 1, 2];
  const contents = [new Uint8Array(), halves, new Uint8Array(4), numbers([0, 0, 0, 1, 1, 0, 0, 0])];
  const variable = (shape: number[], type: number, content: number) => record(shape, type, content);
  const variables = [
    variable([1, 2, 2, 3], FLOAT, 0),
    variable([1, 1, 1, 3], HALF, 1),
    variable([1, 1, 1, 3], FLOAT, 0),
    variable([1], FLOAT, 2),
    variable([1, 2, 2, 1], FLOAT, 0),
    variable([1, 2, 2, 1], FLOAT, 0),
    variable([4, 2], INTEGER, 3),
    variable([1, 3, 3, 1], FLOAT, 0),
  ];
  const [WIDEN, FOLD, CUT, PAD] = [0, 1, 2, 3];
  const steps = [
    record(WIDEN, [1], [2]),
    record(FOLD, [0, 2, 3], [4], undefined, record(1, 1, 1)),
    record(CUT, [4], [5]),
    record(PAD, [5, 6], [7]),
  ];
  const kinds = [6, 3, 19, 34].map((kind) => record(undefined, undefined, undefined, kind));
  const file = write(
    record(
      3,
      kinds,
      [record(variables, [0], [7], steps)],
      undefined,
      contents.map((c) => record(c)),
    ),
  );

  const model = await modelFrom(file);
  const [answer] = model(Float32Array.of(1, 0, 0, 0, 1, 0, 0, 0, 1, 1, 2, 1));
  // Each pixel becomes 2 of its red, half of its green and less its blue; what is below 0 is cut.
  expect([...answer!]).toEqual([0, 2, 0.5, 0, 0, 1.5, 0, 0, 0]);
});
