/**
 * The assistant's models and keys, as the window sees and changes them. Keys are never sent to the window, only their
 * ends.
 */

import type { AiEntry, AiSettings, KeyPresence } from '#shared/ai.ts';
import { SERVICES } from '#shared/assistant/providers.ts';
import { inOrder } from '../wholeFile.ts';
import { hasAnthropicSdk } from './anthropic.ts';
import { readEntries, writeEntries } from './entries.ts';
import { readKeys, writeKeys } from './keys.ts';

/** The key for `inOrder`: each change reads and writes the files before the next one begins. */
const CHANGES = 'assistant’s settings';

const SERVICE = 'service:';
const SHOWN_KEY_END = 4;

export async function aiSettings(): Promise<AiSettings> {
  const [entries, { keys, kind }] = await Promise.all([readEntries(), readKeys()]);
  const presence = (id: string): KeyPresence => {
    const key = keys.get(id) ?? '';
    return { hasKey: key !== '', keyEnd: key.length > SHOWN_KEY_END ? key.slice(-SHOWN_KEY_END) : '' };
  };
  return {
    entries: entries.map((entry) => ({ ...entry, ...presence(entry.id) })),
    services: SERVICES.map(({ id }) => ({ id, ...presence(SERVICE + id) })),
    vault: kind,
    anthropicReady: hasAnthropicSdk(),
  };
}

/** Saves the chain of models, and deletes the keys of entries that are no longer in it. */
export async function saveEntries(list: AiEntry[]): Promise<AiSettings> {
  await inOrder(CHANGES, async () => {
    const { entries, knewAll } = await writeEntries(list);
    if (!knewAll) return;
    const vault = await readKeys();
    const isGone = (id: string) => !id.startsWith(SERVICE) && !entries.some((entry) => entry.id === id);
    const gone = [...vault.keys.keys()].filter(isGone);
    for (const id of gone) vault.keys.delete(id);
    if (gone.length > 0) await writeKeys(vault);
  });
  return aiSettings();
}

/** Saves a key. Null or an empty text removes it. */
export async function setKey(id: string, key: string | null): Promise<AiSettings> {
  await inOrder(CHANGES, async () => {
    const vault = await readKeys();
    const given = key?.trim();
    if (given) vault.keys.set(id, given);
    else vault.keys.delete(id);
    await writeKeys(vault);
  });
  return aiSettings();
}
