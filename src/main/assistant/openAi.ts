/** Asks a model with the chat-completions protocol, which all providers but one use (anthropic.ts). */

import { randomUUID } from 'node:crypto';
import type { AiEntry, ChatMessage, ToolCall } from '#shared/ai.ts';
import { provider } from '#shared/assistant/providers.ts';
import type { ToolDef } from '#shared/assistant/schema.ts';
import { AI_TOOLS } from '#shared/assistant/tools.ts';
import { isRecord, parseJson } from '#shared/shape.ts';
import { addressOf } from './address.ts';
import { argumentsOf, BROKE_OFF, messagesForProvider } from './conversation.ts';
import { withoutKey } from './keys.ts';

const PICTURES = 'The picture(s) from the tool call(s) above, for you to look at.';

/** How much of a provider's error message is kept, in characters. */
const KEPT_REFUSAL = 240;

class Refusal extends Error {
  readonly status: number;

  constructor(status: number, words: string) {
    super(`${status} ${words.slice(0, KEPT_REFUSAL)}`);
    this.status = status;
  }
}

export async function callOpenAiStyle(
  entry: AiEntry,
  key: string | undefined,
  messages: ChatMessage[],
  signal: AbortSignal,
): Promise<ChatMessage> {
  if (!key && !provider(entry.provider).local && entry.provider !== 'custom') throw new Error('no key');
  const answer = await fetch(`${await addressOf(entry, key)}/chat/completions`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', ...(key && { authorization: `Bearer ${key}` }) },
    body: JSON.stringify({
      model: entry.model,
      messages: openAiMessages(messagesForProvider(messages, entry.provider)),
      tools: openAiTools(AI_TOOLS),
      tool_choice: 'auto',
    }),
    signal,
  });
  const words = await answer.text();
  if (!answer.ok) throw new Refusal(answer.status, withoutKey(words, key));
  const content = parseJson(words);
  if (content === undefined) throw new Error('the answer was not JSON');
  return messageOf(content);
}

function messageOf(answer: unknown): ChatMessage {
  const [choice]: unknown[] = isRecord(answer) && Array.isArray(answer.choices) ? answer.choices : [];
  if (!isRecord(choice) || !isRecord(choice.message)) throw new Error('an empty answer');
  const { message, finish_reason } = choice;
  const calls = Array.isArray(message.tool_calls) ? message.tool_calls.filter(isRecord).map(callOf) : [];
  if (finish_reason === 'length' && calls.length > 0) throw new Error(BROKE_OFF);
  return { role: 'assistant', content: wordsOf(message.content), ...(calls.length > 0 && { tool_calls: calls }) };
}

/** Thoughts that local models write into their answers. The opening or the closing mark may be missing. */
const THOUGHTS = /(<think>|^).*?<\/think>|<think>.*$/gs;

/** The text of an answer, which may come in parts, without the model's thoughts. */
function wordsOf(content: unknown): string {
  if (Array.isArray(content)) return content.map((part) => (isRecord(part) ? wordsOf(part.text) : '')).join('');
  return typeof content === 'string' ? content.replace(THOUGHTS, '') : '';
}

function callOf(call: Record<string, unknown>): ToolCall {
  const { name, arguments: given }: Record<string, unknown> = isRecord(call.function) ? call.function : {};
  return {
    id: typeof call.id === 'string' && call.id ? call.id : randomUUID(),
    name: String(name ?? ''),
    arguments: typeof given === 'string' ? given || '{}' : JSON.stringify(given ?? {}),
  };
}

function openAiTools(tools: readonly ToolDef[]) {
  return tools.map(({ name, description, inputSchema }) => {
    return { type: 'function', function: { name, description, parameters: plainSchema(inputSchema) } };
  });
}

/** Removes null from types and enums: some providers refuse a type of "string or null". */
function plainSchema(schema: unknown): unknown {
  if (Array.isArray(schema)) return schema.map(plainSchema);
  if (!isRecord(schema)) return schema;
  return Object.fromEntries(Object.entries(schema).map(([name, value]) => [name, plainMember(name, value)]));
}

function plainMember(name: string, value: unknown): unknown {
  if (name === 'type' && Array.isArray(value)) return value.find((type) => type !== 'null') ?? 'string';
  if (name === 'enum' && Array.isArray(value)) return value.filter((choice) => choice !== null);
  return plainSchema(value);
}

/** Tools can only answer with text, so their pictures follow in a message from the user. */
function openAiMessages(messages: ChatMessage[]): object[] {
  return messages.flatMap((message, i) => {
    const isLastAnswer = message.role === 'tool' && messages[i + 1]?.role !== 'tool';
    return [openAiMessage(message), ...(isLastAnswer ? picturesUntil(messages, i) : [])];
  });
}

function openAiMessage({ role, content, tool_calls, tool_call_id }: ChatMessage): object {
  if (role === 'tool') return { role, tool_call_id, content };
  if (!tool_calls?.length) return { role, content };
  const calls = tool_calls.map((call) => {
    return {
      id: call.id,
      type: 'function',
      function: { name: call.name, arguments: JSON.stringify(argumentsOf(call)) },
    };
  });
  return { role, content: content || null, tool_calls: calls };
}

/** A message with the pictures of all tool answers in a row up to `last`; none without pictures. */
function picturesUntil(messages: ChatMessage[], last: number): object[] {
  const first = messages.findLastIndex(({ role }, i) => i < last && role !== 'tool') + 1;
  const pictures = messages.slice(first, last + 1).flatMap(({ images }) => images ?? []);
  if (pictures.length === 0) return [];
  const parts = pictures.map(({ type, data }) => {
    return { type: 'image_url', image_url: { url: `data:${type};base64,${data}` } };
  });
  return [{ role: 'user', content: [{ type: 'text', text: PICTURES }, ...parts] }];
}
