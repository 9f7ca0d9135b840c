/**
 * The keys of models and services. They are saved encrypted by the system's keychain. Without a keychain they are only
 * kept in memory, until the program ends.
 */

import { safeStorage } from 'electron';
import type { AiSettings } from '#shared/ai.ts';
import { isRecord } from '#shared/shape.ts';
import { dataPath } from '../folders.ts';
import { IS_TEST } from '../testMode.ts';
import { readStored, writeStored } from './storedFile.ts';

/** By an entry's id, or by "service:" and a service's id. */
type Keys = Map<string, string>;

type Vault = {
  keys: Keys;
  kind: AiSettings['vault'];
  /** The file holds keys that can't be read, at least for now. */
  isDamaged: boolean;
};

const OWNER_ONLY = 0o600;
const file = () => dataPath('ai-keys.bin');

/** The keys when there is no keychain. */
let unsealedKeys: Promise<Keys> | null = null;

async function canSeal(): Promise<boolean> {
  // This backend encrypts with a password that is the same on every computer.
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

/** Hides the key in a message: a provider or a library may repeat it in an error. */
export function withoutKey(words: string, key: string | undefined): string {
  return key ? words.replaceAll(key, '…') : words;
}
