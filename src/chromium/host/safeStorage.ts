/**
 * Electron's `safeStorage`: encrypts texts with a key that the desktop's keyring keeps. "secret-tool" reads it from
 * there. If one of the two is missing or refuses, nothing can be encrypted until the program is started again.
 */

import { spawn } from 'node:child_process';
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';
import { app } from './app.ts';

const CIPHER = 'aes-256-gcm';
const KEY_BYTES = 32;
const IV_BYTES = 12;
const TAG_BYTES = 16;

/** Read only once, since the keyring may ask the user for a password each time. */
let key: Promise<Buffer> | null = null;

function sealingKey(): Promise<Buffer> {
  key ??= findKey();
  return key;
}

async function findKey(): Promise<Buffer> {
  const attributes = ['application', app.name.toLowerCase()];
  const lookUp = () => secretTool(['lookup', ...attributes]);
  let found = await lookUp();
  if (!found) {
    // A locked keyring returns no key either, and a new key would replace the one in it.
    if (await secretTool(['search', ...attributes])) throw new Error('The keyring is locked');
    await secretTool(['store', `--label=${app.name}`, ...attributes], randomBytes(KEY_BYTES).toString('base64'));
    found = await lookUp();
  }
  const kept = Buffer.from(found, 'base64');
  if (kept.length !== KEY_BYTES) throw new Error('The keyring keeps no key');
  return kept;
}

/**
 * Returns what secret-tool prints. It also fails when the keyring has no such key, but then without an error message.
 */
async function secretTool(args: string[], input = ''): Promise<string> {
  const child = spawn('secret-tool', args);
  child.stdin.on('error', () => {});
  child.stdin.end(input);
  const [[code], printed, problem] = await Promise.all([once(child, 'close'), text(child.stdout), text(child.stderr)]);
  if (code === null || (code !== 0 && problem)) throw new Error(problem || 'secret-tool has crashed');
  return printed;
}

export const safeStorage = {
  getSelectedStorageBackend: () => 'gnome_libsecret',

  async isAsyncEncryptionAvailable(): Promise<boolean> {
    return sealingKey().then(
      () => true,
      () => false,
    );
  },

  async encryptStringAsync(plain: string): Promise<Buffer> {
    const iv = randomBytes(IV_BYTES);
    const cipher = createCipheriv(CIPHER, await sealingKey(), iv);
    const sealed = [cipher.update(plain, 'utf8'), cipher.final()];
    return Buffer.concat([iv, cipher.getAuthTag(), ...sealed]);
  },

  async decryptStringAsync(sealed: Buffer): Promise<{ result: string; shouldReEncrypt: boolean }> {
    const start = IV_BYTES + TAG_BYTES;
    const decipher = createDecipheriv(CIPHER, await sealingKey(), sealed.subarray(0, IV_BYTES));
    decipher.setAuthTag(sealed.subarray(IV_BYTES, start));
    const result = Buffer.concat([decipher.update(sealed.subarray(start)), decipher.final()]).toString();
    return { result, shouldReEncrypt: false };
  },
};
