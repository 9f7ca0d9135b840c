/**
 * The keys of models and services. The system's keychain seals them; where it can't, they are in no file and last until
 * the program ends.
 */

import { safeStorage } from 'electron';
import type { AiSettings } from '#shared/ai.ts';
import { isRecord } from '#shared/shape.ts';
import { dataPath } from '../folders.ts';
import { IS_TEST } from '../testMode.ts';
import { readStored, writeStored } from './storedFile.ts';

/** By an entry's id, or "service:" and a service's. */
type Keys = Map<string, string>;

type Vault = {
  keys: Keys;
  kind: AiSettings['vault'];
  /** Its file holds keys that can't be read, for now or for good. */
  isDamaged: boolean;
};

const OWNER_ONLY = 0o600;
const file = () => dataPath('ai-keys.bin');

/** Where nothing seals them. */
let unsealedKeys: Promise<Keys> | null = null;

async function canSeal(): Promise<boolean> {
  // That one seals with a password that is the same on every computer.
  const isOpen = process.platform === 'linux' && safeStorage.getSelectedStorageBackend() === 'basic_text';
  return !isOpen && safeStorage.isAsyncEncryptionAvailable();
}

export async function readKeys(): Promise<Vault> {
  if (!IS_TEST && (await canSeal())) {
    const unseal = async (bytes: Buffer) => keysOf((await safeStorage.decryptStringAsync(bytes)).result);
    const { content, isDamaged } = await readStored(file(), unseal);
    return { keys: content ?? new Map(), kind: 'keychain', isDamaged };
  }
  unsealedKeys ??= readStored(file(), async (bytes) => keysOf(bytes.toString())).then(
    ({ content }) => content ?? new Map(),
  );
  return { keys: new Map(await unsealedKeys), kind: 'plain', isDamaged: false };
}

export async function writeKeys({ keys, kind, isDamaged }: Vault): Promise<void> {
  if (kind === 'plain') {
    unsealedKeys = Promise.resolve(keys);
    return;
  }
  const sealed = await safeStorage.encryptStringAsync(JSON.stringify(Object.fromEntries(keys)));
  await writeStored(file(), sealed, isDamaged, OWNER_ONLY);
}

function keysOf(json: string): Keys | null {
  const keys: unknown = JSON.parse(json);
  if (!isRecord(keys)) return null;
  return new Map(Object.entries(keys).flatMap(([id, key]) => (typeof key === 'string' ? [[id, key]] : [])));
}

/** What a provider or a library says may repeat the key that it was given. */
export function withoutKey(words: string, key: string | undefined): string {
  return key ? words.replaceAll(key, '…') : words;
}
