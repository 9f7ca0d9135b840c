import react from '@vitejs/plugin-react';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { iconShapes } from './scripts/iconShapes.mjs';

/** The browser keeps a script's compiled code, but only of the functions that ran while it was read. Here it is of all. */
const compileWhole: Plugin = {
  name: 'compile-whole',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      for (const chunk of Object.values(bundle))
        if (chunk.type === 'chunk' && chunk.isEntry) chunk.code = `//# allFunctionsCalledOnLoad\n${chunk.code}`;
    },
  },
};

/** The editor window's page; `scripts/build.mjs` builds the host from the same sources. */
export default defineConfig({
  root: 'src/renderer',
  base: './',
  plugins: [react(), iconShapes(), compileWhole],
  build: {
    outDir: '../../dist/window',
    emptyOutDir: true,
    target: 'chrome130',
    chunkSizeWarningLimit: 4000,
    rolldownOptions: {
      output: {
        // Everything that the window starts with is one script: it comes faster than many.
        codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] },
      },
    },
  },
  server: { host: '127.0.0.1' },
  test: {
    root: '.',
    projects: [
      { extends: true, test: { name: 'units', include: ['src/**/*.test.ts'], testTimeout: 30_000 } },
      {
        extends: true,
        test: {
          name: 'program',
          include: ['tests/**/*.test.ts'],
          // Each draws in a browser without a GPU, on several cores.
          maxWorkers: 3,
          sequence: { groupOrder: 1 },
          // A busy machine takes its time.
          expect: { poll: { timeout: 20_000 } },
          testTimeout: 90_000,
          hookTimeout: 90_000,
        },
      },
    ],
  },
});
