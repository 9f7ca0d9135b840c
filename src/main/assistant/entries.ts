/** The models that the user chose, in the order in which they are asked. */

import type { AiEntry } from '#shared/ai.ts';
import { provider } from '#shared/assistant/providers.ts';
import { isRecord } from '#shared/shape.ts';
import { dataPath } from '../folders.ts';
import { readStored, type StoredFile, writeStored } from './storedFile.ts';

const DEFAULT_ENTRIES: AiEntry[] = ['anthropic', 'deepseek', 'moonshot', 'openrouter'].map((id) => {
  return { id, provider: id, model: provider(id).model, enabled: true };
});

const file = () => dataPath('ai-models.json');

function readChain(): Promise<StoredFile<AiEntry[]>> {
  return readStored(file(), async (bytes) => {
    const { entries } = JSON.parse(bytes.toString());
    return Array.isArray(entries) ? usableEntries(entries) : null;
  });
}

/** The valid entries of a list, with only the fields that we know. */
function usableEntries(list: unknown[]): AiEntry[] {
  return list.filter(isRecord).flatMap(({ id, provider, model, baseUrl, enabled }) => {
    if (typeof id !== 'string' || typeof provider !== 'string') return [];
    const address = trimmedText(baseUrl);
    return { id, provider, model: trimmedText(model), ...(address && { baseUrl: address }), enabled: !!enabled };
  });
}

function trimmedText(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}

export async function readEntries(): Promise<AiEntry[]> {
  return (await readChain()).content ?? DEFAULT_ENTRIES;
}

/** `knewAll` is false when the old file couldn't be read: it may hold entries that the user hasn't removed. */
export async function writeEntries(list: AiEntry[]): Promise<{ entries: AiEntry[]; knewAll: boolean }> {
  const entries = usableEntries(list);
  const { isDamaged } = await readChain();
  await writeStored(file(), JSON.stringify({ entries }, null, 1), isDamaged);
  return { entries, knewAll: !isDamaged };
}
