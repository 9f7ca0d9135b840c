// Builds the program into dist/: the window's page, and the host once for each of the two shells it runs on.
import { copyFile, mkdir } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { build } from 'vite';

const root = fileURLToPath(new URL('..', import.meta.url));

/** @param {string} path */
const at = (path) => `${root}${path}`;

/**
 * @param {{ entry: string, outDir: string, file: string, format: 'es' | 'cjs' | 'iife', electron?: string, node: boolean }} part
 */
function script({ entry, outDir, file, format, electron, node }) {
  // The host loads most of its code while its window is opening.
  const codeSplitting = entry === 'src/main/index.ts';
  return build({
    root,
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    // The preload script reads its settings when it runs, in the page too.
    define: { 'process.env': 'process.env' },
    resolve: { alias: electron ? { electron: at(electron) } : {} },
    // Claude's package is large, and only loaded when it is used.
    ssr: { noExternal: true, external: ['@anthropic-ai/sdk', ...(electron ? [] : ['electron'])] },
    build: {
      ssr: node ? at(entry) : false,
      target: node ? 'node20' : 'chrome130',
      outDir: at(outDir),
      emptyOutDir: false,
      minify: false,
      sourcemap: true,
      rollupOptions: {
        input: at(entry),
        output: { entryFileNames: file, chunkFileNames: '[name].js', format, codeSplitting },
      },
    },
  });
}

/** Copies the WebAssembly file that the runtime of the vision models loads by itself. */
async function copyRuntime() {
  const name = 'tfjs-backend-wasm-simd.wasm';
  await mkdir(at('dist/vision'), { recursive: true });
  await copyFile(at(`node_modules/@tensorflow/tfjs-backend-wasm/dist/${name}`), at(`dist/vision/${name}`));
}

export async function buildAll() {
  await Promise.all([
    build({ configFile: at('vite.config.ts'), root: at('src/renderer'), logLevel: 'warn' }),
    script({ entry: 'src/main/index.ts', outDir: 'dist/electron', file: 'main.js', format: 'es', node: true }),
    script({ entry: 'src/preload/index.ts', outDir: 'dist/electron', file: 'preload.cjs', format: 'cjs', node: true }),
    script({
      entry: 'src/main/index.ts',
      outDir: 'dist/chromium',
      file: 'main.js',
      format: 'es',
      electron: 'src/chromium/electron.ts',
      node: true,
    }),
    script({
      entry: 'src/preload/index.ts',
      outDir: 'dist/chromium',
      file: 'page.js',
      format: 'iife',
      electron: 'src/chromium/page.ts',
      node: false,
    }),
    script({ entry: 'src/vision/main.ts', outDir: 'dist/vision', file: 'main.js', format: 'es', node: true }),
    script({ entry: 'src/vision/thread.ts', outDir: 'dist/vision', file: 'thread.js', format: 'es', node: true }),
    script({ entry: 'src/main/media/denoiser.ts', outDir: 'dist/denoise', file: 'main.js', format: 'es', node: true }),
    copyRuntime(),
  ]);
}

if (process.argv[1] === fileURLToPath(import.meta.url)) await buildAll();
