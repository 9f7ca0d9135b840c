import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

/** Encrypts by inverting every bit. */
const keychain = vi.hoisted(() => ({ isThere: true, refuses: false }));
vi.mock('electron', () => {
  const turned = (bytes: Buffer) => Buffer.from(bytes.map((byte) => ~byte));
  const safeStorage = {
    getSelectedStorageBackend: () => (keychain.isThere ? 'gnome_libsecret' : 'basic_text'),
    isAsyncEncryptionAvailable: async () => keychain.isThere,
    encryptStringAsync: async (plain: string) => turned(Buffer.from(plain)),
    decryptStringAsync: async (sealed: Buffer) => {
      if (keychain.refuses) throw new Error('locked');
      return { result: turned(sealed).toString() };
    },
  };
  return { safeStorage };
});

const disk = vi.hoisted(() => ({ isFull: false }));
vi.mock('../wholeFile.ts', async (original) => {
  const real = await original<typeof import('../wholeFile.ts')>();
  const writeWhole: typeof real.writeWhole = async (...args) => {
    if (disk.isFull) throw new Error('the disk is full');
    return real.writeWhole(...args);
  };
  return { ...real, writeWhole };
});

let data = '';
/** As the program finds it when it starts. */
async function started() {
  vi.resetModules();
  const { setFolders } = await import('../folders.ts');
  setFolders({ data, resources: data });
  return import('./settings.ts');
}

beforeEach(() => {
  Object.assign(keychain, { isThere: true, refuses: false });
  data = mkdtempSync(join(tmpdir(), 'qirvane-'));
});
afterEach(() => rmSync(data, { recursive: true, force: true }));

const CHAIN = 'ai-models.json';
const VAULT = 'ai-keys.bin';
const read = (name: string) => readFileSync(join(data, name), 'utf8');
const entry = (id: string, more = {}) => ({ id, provider: 'custom', model: 'm', enabled: true, ...more });

test('the usual models stand in until the user chooses, and an empty choice is one', async () => {
  const { aiSettings, saveEntries } = await started();
  const { entries, services } = await aiSettings();
  expect(entries.map(({ id, enabled, hasKey }) => [id, enabled, hasKey])).toEqual(
    ['anthropic', 'deepseek', 'moonshot', 'openrouter'].map((id) => [id, true, false]),
  );
  expect(services.map(({ id }) => id)).toEqual(['deepgram', 'elevenlabs']);
  expect(readdirSync(data)).toEqual([]);
  expect((await saveEntries([])).entries).toEqual([]);
});

test('of what is saved only the entries stay, and whoever edits the file can’t break it', async () => {
  const { aiSettings, saveEntries } = await started();
  const seen = { hasKey: true, keyEnd: 'abcd' };
  await saveEntries([entry('a', { model: ' ', baseUrl: ' http://x/v1 ', ...seen }), entry('b', { baseUrl: '  ' })]);
  const kept = [entry('a', { model: '', baseUrl: 'http://x/v1' }), entry('b')];
  expect(JSON.parse(read(CHAIN))).toEqual({ entries: kept });
  writeFileSync(join(data, CHAIN), JSON.stringify({ entries: [null, 'x', { id: 5 }, entry('c', { model: 7 })] }));
  expect((await aiSettings()).entries).toEqual([entry('c', { model: '', hasKey: false, keyEnd: '' })]);
});

test('keys are sealed, for their owner only, and of each the window sees four characters at most', async () => {
  const { aiSettings, setKey } = await started();
  await setKey('deepseek', `  sk-${'x'.repeat(30)}-last `);
  await setKey('anthropic', '1234');
  const { entries, vault } = await aiSettings();
  expect(vault).toBe('keychain');
  expect(entries[0]).toMatchObject({ hasKey: true, keyEnd: '' });
  expect(entries[1]).toMatchObject({ hasKey: true, keyEnd: 'last' });
  expect(read(VAULT)).not.toContain('sk-');
  expect(statSync(join(data, VAULT)).mode & 0o777).toBe(0o600);
  expect((await setKey('deepseek', '  ')).entries[1]).toMatchObject({ hasKey: false, keyEnd: '' });
});

test('changes at once all count, and an entry that is taken out takes only its own key along', async () => {
  const { aiSettings, saveEntries, setKey } = await started();
  const ids = ['a', 'b', 'service:deepgram', 'constructor'];
  await Promise.all([saveEntries([entry('a'), entry('b')]), ...ids.map((id) => setKey(id, `key of ${id}`))]);
  await saveEntries([entry('b')]);
  const { entries, services } = await saveEntries([entry('a'), entry('b'), entry('toString')]);
  expect(entries.map(({ hasKey }) => hasKey)).toEqual([false, true, false]);
  expect(services.map(({ hasKey }) => hasKey)).toEqual([true, false]);
  expect(await aiSettings()).toMatchObject({ entries, services });
});

test('a chain that can’t be read is kept, and the save that takes its place deletes no keys', async () => {
  const { saveEntries, setKey } = await started();
  await setKey('mine', 'key of mine');
  writeFileSync(join(data, CHAIN), '{"entries": [');
  await saveEntries([entry('a')]);
  expect(read(`${CHAIN}.damaged`)).toBe('{"entries": [');
  expect((await saveEntries([entry('a'), entry('mine')])).entries[1]).toMatchObject({ hasKey: true });
});

test('a full disk makes no empty chain of one that can’t be read', async () => {
  const { saveEntries, setKey } = await started();
  await setKey('mine', 'key of mine');
  writeFileSync(join(data, CHAIN), '{"entries": [');
  disk.isFull = true;
  await expect(saveEntries([entry('a')])).rejects.toThrow('full');
  disk.isFull = false;
  await saveEntries([entry('a')]);
  expect((await saveEntries([entry('a'), entry('mine')])).entries[1]).toMatchObject({ hasKey: true });
});

test('keys that can’t be unsealed for now are never written over', async () => {
  const { saveEntries, setKey } = await started();
  await setKey('a', 'key of a');
  const before = read(VAULT);
  keychain.refuses = true;
  await saveEntries([entry('b')]);
  expect(read(VAULT)).toBe(before);
  await setKey('b', 'key of b');
  await setKey('b', 'another');
  expect(read(`${VAULT}.damaged`)).toBe(before);
  expect(readdirSync(data).filter((name) => name.startsWith(VAULT))).toHaveLength(3);
});

test('without a keychain keys last as long as the program, and no file changes', async () => {
  keychain.isThere = false;
  const { aiSettings, setKey } = await started();
  writeFileSync(join(data, VAULT), JSON.stringify({ anthropic: 'left in the clear' }));
  const [{ entries, vault }] = await Promise.all([aiSettings(), setKey('deepseek', 'key of deepseek')]);
  expect(vault).toBe('plain');
  expect(entries[0]).toMatchObject({ keyEnd: 'lear' });
  expect((await aiSettings()).entries.map(({ hasKey }) => hasKey)).toEqual([true, true, false, false]);
  expect((await (await started()).aiSettings()).entries.map(({ hasKey }) => hasKey)).toEqual([
    true,
    false,
    false,
    false,
  ]);
  expect(read(VAULT)).toContain('left in the clear');
});
