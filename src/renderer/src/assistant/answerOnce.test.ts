import '#window/state/testing.ts';
import { expect, test } from 'vitest';
import { addTextClip, get, undo } from '#window/state/store.ts';
import { answerOnce } from './answerOnce.ts';
import type { Call } from './tool.ts';

test('a call that was undone is made again, whatever was edited since', async () => {
  const call = { hasActed: () => true } as Call;
  const ask = () => answerOnce({ clip_id: 'talk' }, call, async () => ({ result: addTextClip(), line: '' }));
  const first = await ask();
  addTextClip();
  expect(await ask()).toBe(first);
  undo();
  undo();
  addTextClip();
  const { result } = await ask();
  expect(get().project.clips).toHaveProperty(String(result));
});
