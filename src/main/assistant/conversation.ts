/** The conversation as one provider takes it. Other models wrote in it, and each provider refuses other things. */

import { createHash } from 'node:crypto';
import type { ChatMessage, ToolCall } from '#shared/ai.ts';
import { isRecord, parseJson } from '#shared/shape.ts';

/** Which ids of calls a provider takes; the others take any. */
const CALL_IDS = new Map([
  ['anthropic', /^[\w-]+$/],
  ['mistral', /^[A-Za-z\d]{9}$/],
]);

/**
 * Without answers that say nothing, and with an id for each call that the provider takes and that no earlier call has:
 * the same one in every request, and in the tool's answer too.
 */
export function messagesForProvider(messages: ChatMessage[], provider: string): ChatMessage[] {
  const takes = CALL_IDS.get(provider) ?? /./;
  const taken = new Set<string>();
  /** By the ids that the calls came with; of several calls with one id, the latest is answered. */
  const ids = new Map<string, string>();
  const fit = (call: ToolCall): ToolCall => {
    const isFine = takes.test(call.id) && !taken.has(call.id);
    const id = isFine ? call.id : shortHash(`${taken.size} ${call.id}`);
    taken.add(id);
    ids.set(call.id, id);
    return { ...call, id };
  };
  return messages.filter(saysSomething).map((message) => {
    const { tool_calls, tool_call_id } = message;
    if (tool_calls) return { ...message, tool_calls: tool_calls.map(fit) };
    if (tool_call_id) return { ...message, tool_call_id: ids.get(tool_call_id) ?? tool_call_id };
    return message;
  });
}

function saysSomething({ role, content, tool_calls }: ChatMessage): boolean {
  return role !== 'assistant' || content.trim() !== '' || !!tool_calls?.length;
}

/** Nine letters and digits. */
function shortHash(id: string): string {
  return createHash('sha256').update(id).digest('hex').slice(0, 9);
}

/** What a model gave a tool; nothing where it wrote no record. */
export function argumentsOf(call: ToolCall): Record<string, unknown> {
  const given = parseJson(call.arguments);
  return isRecord(given) ? given : {};
}

export function hasPictures({ images }: ChatMessage): boolean {
  return !!images?.length;
}

/** For a model that knows only words. */
export function withoutPictures(messages: ChatMessage[]): ChatMessage[] {
  return messages.map((message) => {
    if (!hasPictures(message)) return message;
    return { ...message, images: [], content: `${message.content} (this model cannot see pictures)` };
  });
}
