/**
 * Asks the user's models in their order, until one answers. The window passes that one as `first` for the rest of a
 * question.
 */

import type { AiEntry, ChatMessage, ChatResult, TriedEntry } from '#shared/ai.ts';
import { entryName } from '#shared/assistant/providers.ts';
import { callAnthropic } from './anthropic.ts';
import { hasPictures, withoutPictures } from './conversation.ts';
import { readEntries } from './entries.ts';
import { readKeys, withoutKey } from './keys.ts';
import { callOpenAiStyle } from './openAi.ts';

/** How long one model may take, in milliseconds. */
const LONGEST_ANSWER = 180_000;

/** The running requests by their ids. */
const running = new Map<string, AbortController>();

export async function askModels(requestId: string, messages: ChatMessage[], first?: string): Promise<ChatResult> {
  const stop = new AbortController();
  running.set(requestId, stop);
  try {
    return await askInTurn(messages, first, stop.signal);
  } finally {
    running.delete(requestId);
  }
}

export function stopAskingModels(requestId: string): void {
  running.get(requestId)?.abort();
}

async function askInTurn(messages: ChatMessage[], first: string | undefined, stop: AbortSignal): Promise<ChatResult> {
  const [chain, { keys }] = await Promise.all([readEntries(), readKeys()]);
  const entries = chain
    .filter(({ enabled, model }) => enabled && model)
    .sort((a, b) => Number(b.id === first) - Number(a.id === first));
  const tried: TriedEntry[] = [];
  if (entries.length === 0) return { ok: false, error: 'no models are switched on', tried };
  for (const entry of entries) {
    if (stop.aborted) break;
    const key = keys.get(entry.id);
    const asked = { entryId: entry.id, label: entryName(entry, 'en') };
    try {
      return { ok: true, message: await inTime(stop, (signal) => ask(entry, key, messages, signal)), ...asked, tried };
    } catch (error) {
      if (stop.aborted) break;
      const reason = error instanceof Error ? error.message : String(error);
      tried.push({ ...asked, error: withoutKey(reason, key) });
    }
  }
  return { ok: false, error: stop.aborted ? 'stopped' : 'none of the models answered', tried };
}

/** Runs `work` until it takes too long, or the user stops the request. */
async function inTime<T>(stop: AbortSignal, work: (signal: AbortSignal) => Promise<T>): Promise<T> {
  const attempt = new AbortController();
  const end = () => attempt.abort();
  stop.addEventListener('abort', end);
  const timer = setTimeout(() => attempt.abort(new Error('no answer in 3 minutes')), LONGEST_ANSWER);
  try {
    return await work(attempt.signal);
  } catch (error) {
    attempt.signal.throwIfAborted();
    throw error;
  } finally {
    clearTimeout(timer);
    stop.removeEventListener('abort', end);
  }
}

async function ask(
  entry: AiEntry,
  key: string | undefined,
  messages: ChatMessage[],
  signal: AbortSignal,
): Promise<ChatMessage> {
  const call = entry.provider === 'anthropic' ? callAnthropic : callOpenAiStyle;
  try {
    return await call(entry, key, messages, signal);
  } catch (error) {
    // Models that only know text refuse a request with pictures.
    if (!isRefused(error) || !messages.some(hasPictures)) throw error;
    return call(entry, key, withoutPictures(messages), signal);
  }
}

function isRefused(error: unknown): boolean {
  return error instanceof Error && 'status' in error && (error.status === 400 || error.status === 422);
}
