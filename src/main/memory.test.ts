import { expect, test } from 'vitest';
import { releaseBytes } from './memory.ts';

test('what is given back takes no more memory', () => {
  const before = process.memoryUsage().arrayBuffers;
  for (let i = 0; i < 100; i++) releaseBytes(new Uint8Array(1 << 24));
  expect(process.memoryUsage().arrayBuffers - before).toBeLessThan(1 << 25);
});
