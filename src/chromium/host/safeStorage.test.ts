import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';

const folder = mkdtempSync(join(tmpdir(), 'qirvane-'));
afterAll(() => rmSync(folder, { recursive: true, force: true }));
beforeEach(() => vi.stubEnv('PATH', `${folder}:${process.env.PATH}`));

function keyring(script: string): void {
  writeFileSync(join(folder, 'secret-tool'), `#!/bin/sh\n${script}`);
  chmodSync(join(folder, 'secret-tool'), 0o755);
}

/** As the next start of the program finds it. */
async function started() {
  vi.resetModules();
  return (await import('./safeStorage.ts')).safeStorage;
}

test('what one run seals, the next one reads, and nobody can have changed it', async () => {
  keyring(`case $1 in store) cat > '${folder}/kept';; lookup) cat '${folder}/kept' 2>/dev/null;; esac`);
  const sealed = await (await started()).encryptStringAsync('مفتاح');
  const next = await started();
  expect(await next.isAsyncEncryptionAvailable()).toBe(true);
  expect(await next.decryptStringAsync(sealed)).toMatchObject({ result: 'مفتاح' });
  sealed[sealed.length - 1]! ^= 1;
  await expect(next.decryptStringAsync(sealed)).rejects.toThrow();
});

test.each([
  ['refuses', 'echo locked >&2; exit 1'],
  ['keeps nothing', 'exit 1'],
  [
    'stays locked over a key',
    `case $1 in search) echo '[/1]';; store) cat > '${folder}/new';; lookup) cat '${folder}/new' 2>/dev/null;; esac`,
  ],
  [
    'crashes over a key',
    `case $1 in search) kill -SEGV $$;; store) cat > '${folder}/new2';; lookup) cat '${folder}/new2' 2>/dev/null;; esac`,
  ],
])('nothing is sealed where the keyring %s', async (_, script) => {
  keyring(script);
  const storage = await started();
  expect(await storage.isAsyncEncryptionAvailable()).toBe(false);
  await expect(storage.encryptStringAsync('x')).rejects.toThrow();
});
