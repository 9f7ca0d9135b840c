import { expect, test } from 'vitest';
import type { ChatMessage } from '#shared/ai.ts';
import { messagesForProvider } from './conversation.ts';

test('a call keeps its id where the provider takes it and no earlier call has it, and its answer goes along', () => {
  const messages = ['call_0', 'functions.undo:1', 'call_0'].flatMap((id): ChatMessage[] => [
    { role: 'assistant', content: '', tool_calls: [{ id, name: 'undo', arguments: '{}' }] },
    { role: 'tool', content: '{}', tool_call_id: id },
  ]);
  const sent = messagesForProvider(messages, 'anthropic');
  const ids = sent.flatMap(({ tool_calls }) => tool_calls?.map(({ id }) => id) ?? []);
  expect(sent.flatMap(({ tool_call_id }) => tool_call_id ?? [])).toEqual(ids);
  expect(ids).toEqual(['call_0', expect.stringMatching(/^[\w-]+$/), expect.stringMatching(/^[\w-]+$/)]);
  expect(new Set(ids).size).toBe(3);
  expect(messagesForProvider(messages.slice(0, 4), 'moonshot')).toEqual(messages.slice(0, 4));
});
