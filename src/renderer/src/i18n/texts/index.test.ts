import { expect, test } from 'vitest';
import { dict } from './index.ts';

const files = import.meta.glob<Record<string, object>>(['./*.ts', '!./{index,types,index.test}.ts'], { eager: true });

test('every text has its key to itself, in whichever file it stands', () => {
  const keys = Object.values(files).flatMap((file) => Object.values(file).flatMap(Object.keys));
  expect(keys.filter((key, at) => keys.indexOf(key) !== at)).toEqual([]);
  expect(keys).toHaveLength(Object.keys(dict).length);
});
