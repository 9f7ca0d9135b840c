import { expect, test } from 'vitest';
import type { AiEntry, AiSettings } from '#shared/ai.ts';
import { host } from '#window/state/testing.ts';
import { saveEntries, useModels } from './models.ts';

test('quick changes of the chain all count, and one that fails costs only itself', async () => {
  const told = (entries: AiEntry[]): AiSettings => ({
    entries: entries.map((entry) => ({ ...entry, hasKey: false, keyEnd: '' })),
    services: [],
    vault: 'plain',
    anthropicReady: true,
  });
  const entry = (id: string): AiEntry => ({ id, provider: 'custom', model: 'old', enabled: true });
  let isFull = true;
  Object.assign(host, {
    aiSettings: async () => told([entry('a')]),
    aiSaveEntries: async (entries: AiEntry[]) => {
      if (entries.length > 1 && isFull) throw new Error('the disk is full');
      return told(entries);
    },
  });
  const rename = saveEntries((entries) => entries.map((one) => ({ ...one, model: 'new' })));
  const failed = saveEntries((entries) => [...entries, entry('b')]);
  await rename;
  await expect(failed).rejects.toThrow('full');
  isFull = false;
  await Promise.all(['c', 'd'].map((id) => saveEntries((entries) => [...entries, entry(id)])));
  const chain = useModels.getState().settings?.entries.map(({ id, model }) => [id, model]);
  expect(chain).toEqual([
    ['a', 'new'],
    ['c', 'old'],
    ['d', 'old'],
  ]);
});
