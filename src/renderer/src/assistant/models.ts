/** The assistant's models and keys, as the host last returned them, and the functions that change them. */

import { create } from 'zustand';
import type { AiEntry, AiSettings } from '#shared/ai.ts';
import { api } from '#window/state/store.ts';

/** Null until the host has answered. */
export const useModels = create<{ settings: AiSettings | null }>()(() => ({ settings: null }));

let latest = Promise.resolve();

/** Each request waits for the answer to the one before it. */
function inTurn(ask: () => Promise<AiSettings>): Promise<void> {
  const answered = latest.then(async () => useModels.setState({ settings: await ask() }));
  latest = answered.catch(() => {});
  return answered;
}

export function loadAiSettings(): Promise<void> {
  return inTurn(() => api.aiSettings());
}

/** `change` receives the entries as the change before it left them. */
export function saveEntries(change: (entries: AiEntry[]) => AiEntry[]): Promise<void> {
  return inTurn(async () => {
    const { entries } = useModels.getState().settings ?? (await api.aiSettings());
    return api.aiSaveEntries(change(entries));
  });
}

/** Null removes the key. */
export function saveKey(id: string, key: string | null): Promise<void> {
  return inTurn(() => api.aiSetKey(id, key));
}
