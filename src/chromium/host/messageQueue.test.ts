import { expect, it } from 'vitest';
import { createMessageQueue } from './messageQueue.ts';

it('hears messages in the order of sending, and the last of a page that is gone without what was lost', () => {
  const heard: string[] = [];
  const queue = createMessageQueue<string>((message) => heard.push(message));
  queue.arrive(1, 'b');
  expect(heard).toEqual([]);
  queue.arrive(0, 'a');
  queue.arrive(2, 'c');
  expect(heard).toEqual(['a', 'b', 'c']);

  queue.arrive(6, 'g');
  queue.arrive(4, 'e');
  queue.end();
  queue.arrive(7, 'h');
  expect(heard).toEqual(['a', 'b', 'c', 'e', 'g', 'h']);
});
