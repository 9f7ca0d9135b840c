/** The host's exports for benchmarks, without the program around them. */

import { fileURLToPath } from 'node:url';
import { createServer } from 'vite';
import { folder } from './program.mjs';

/** Returns the functions of `main/media/export.ts`. End the process when you are done. */
export async function loadExports() {
  const server = await createServer({ logLevel: 'error', server: { middlewareMode: true }, appType: 'custom' });
  const load = (/** @type {string} */ name) =>
    server.ssrLoadModule(fileURLToPath(new URL(`../src/main/${name}.ts`, import.meta.url)));
  const { setFolders } = await load('folders');
  setFolders({ data: folder, resources: folder });
  return load('media/export');
}
