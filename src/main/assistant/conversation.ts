/**
 * Adapts a conversation to a provider. Other models may have written parts of it, and each provider refuses different
 * things.
 */

import { createHash } from 'node:crypto';
import type { ChatMessage, ToolCall } from '#shared/ai.ts';
import { isRecord, parseJson } from '#shared/shape.ts';

/** The ids of calls that a provider accepts. Other providers accept any. */
const CALL_IDS = new Map([
  ['anthropic', /^[\w-]+$/],
  ['mistral', /^[A-Za-z\d]{9}$/],
]);

/**
 * Leaves out empty answers, and replaces call ids that the provider refuses or that an earlier call has. A call gets
 * the same new id in every request, and so does its tool's answer.
 */
export function messagesForProvider(messages: ChatMessage[], provider: string): ChatMessage[] {
  const takes = CALL_IDS.get(provider) ?? /./;
  const taken = new Set<string>();
  /** The new ids by the old ones. If several calls had one id, an answer belongs to the latest. */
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

/** Nine letters and digits, as the strictest provider wants them. */
function shortHash(id: string): string {
  return createHash('sha256').update(id).digest('hex').slice(0, 9);
}

/** Why a call that lacks the rest of its arguments isn't made: the answer has reached its limit. */
export const BROKE_OFF = 'the answer was too long and broke off within a call';

/** The arguments of a call; none when the model didn't write a record. */
export function argumentsOf(call: ToolCall): Record<string, unknown> {
  const given = parseJson(call.arguments);
  return isRecord(given) ? given : {};
}

export function hasPictures({ images }: ChatMessage): boolean {
  return !!images?.length;
}

/** The conversation for a model that only knows text. */
export function withoutPictures(messages: ChatMessage[]): ChatMessage[] {
  return messages.map((message) => {
    if (!hasPictures(message)) return message;
    return { ...message, images: [], content: `${message.content} (this model cannot see pictures)` };
  });
}
