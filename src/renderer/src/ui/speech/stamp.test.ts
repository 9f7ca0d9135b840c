import { expect, test } from 'vitest';
import { stamp } from './stamp.ts';

test('a time is rounded before its minutes are told', () => {
  expect([59.96, 67.44, 0].map(stamp)).toEqual(['1:00.0', '1:07.4', '0:00.0']);
});
