import { describe, expect, it } from 'vitest';
import { copyBytes, decodeFrame, encodeFrame, frameToBase64, pack, totalBytes, unpack } from './message.ts';

function crossed(value: unknown): unknown {
  const { text, bytes } = pack(value);
  const joined = new Uint8Array(totalBytes(bytes));
  copyBytes(bytes, joined);
  return unpack(text, joined);
}

describe('a message', () => {
  it('brings plain data over unchanged', () => {
    const values = [
      undefined,
      null,
      -0,
      Number.NaN,
      { نص: 'كلمة', list: [1, undefined, Number.NEGATIVE_INFINITY, [-0]], gone: undefined, none: null, yes: true },
      [new Uint8Array([1, 2, 3]), { deep: [{ pixels: new Uint8Array([4]) }], empty: new Uint8Array() }],
      JSON.parse('{"__proto__": {"x": null}, "length": 3}'),
    ];
    for (const value of values) expect(crossed(value)).toStrictEqual(value);
    expect(crossed(values)).toStrictEqual(values);
  });

  it('leaves what it packs as it was', () => {
    const sent = Object.freeze({ pixels: new Uint8Array([1]), list: Object.freeze([Number.NaN]) });
    pack(sent);
    expect(sent).toStrictEqual({ pixels: new Uint8Array([1]), list: [Number.NaN] });
  });

  it('refuses what is no plain data, and says where it is', () => {
    for (const value of [() => 1, Symbol('s'), 1n, new Date(0), new Map(), Promise.resolve(), new Float32Array(1)]) {
      expect(() => pack({ clips: [{ value }] })).toThrow(/plain data.*at clips\.0\.value/);
    }
  });

  it('can’t reach an object’s prototype', () => {
    for (const path of [[0, '__proto__', 'x'], [0, 'constructor', 'x'], [1], [0, 'a', 'b']]) {
      expect(() => unpack(JSON.stringify([[{ a: 1 }], [[path, null]]]))).toThrow('no place');
    }
  });

  it('travels in one piece with its bytes', () => {
    const value = { id: 'صورة', pixels: new Uint8Array([7, 8, 9]) };
    const frame = encodeFrame(pack(value));
    const padded = new Uint8Array(frame.length + 3);
    padded.set(frame, 3);
    const { text, bytes } = decodeFrame(padded.subarray(3));
    expect(unpack(text, bytes)).toStrictEqual(value);
  });

  it('can travel as letters', () => {
    const value = { pixels: new Uint8Array(20_000).map((_, i) => i * 7) };
    const { text, bytes } = decodeFrame(Buffer.from(frameToBase64(encodeFrame(pack(value))), 'base64'));
    expect(unpack(text, bytes)).toStrictEqual(value);
  });
});
