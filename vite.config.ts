import react from '@vitejs/plugin-react';
import type { Plugin } from 'vite';
import { defineConfig } from 'vitest/config';
import { iconShapes } from './scripts/iconShapes.mjs';
import { TEST_LIMIT, WAIT_LIMIT } from './tests/limits.ts';

const escaped = (letter: string) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`;

/**
 * The browser keeps a script's compiled code, but only of the functions that ran while it was read: here it is of all.
 * And it reads a script of plain ASCII much faster.
 */
const quickStart: Plugin = {
  name: 'quick-start',
  generateBundle: {
    order: 'post',
    handler(_, bundle) {
      for (const chunk of Object.values(bundle))
        if (chunk.type === 'chunk' && chunk.isEntry)
          chunk.code = `//# allFunctionsCalledOnLoad\n${chunk.code.replace(/[\u0080-\uffff]/g, escaped)}`;
    },
  },
};

/** The editor window's page; `scripts/build.mjs` builds the host from the same sources. */
export default defineConfig({
  root: 'src/renderer',
  base: './',
  plugins: [react(), iconShapes(), quickStart],
  build: {
    outDir: '../../dist/window',
    emptyOutDir: true,
    target: 'chrome130',
    chunkSizeWarningLimit: 4000,
    rolldownOptions: {
      // Loading a module starts nothing: the window starts with those alone whose exports it uses at first.
      treeshake: { moduleSideEffects: [{ test: /\/src\/.*\.tsx?$/, sideEffects: false }] },
      output: {
        // Everything that the window starts with is one script: it comes faster than many.
        codeSplitting: { groups: [{ name: 'start', tags: ['$initial'] }] },
      },
    },
  },
  server: { host: '127.0.0.1' },
  test: {
    root: '.',
    testTimeout: TEST_LIMIT,
    hookTimeout: TEST_LIMIT,
    expect: { poll: { timeout: WAIT_LIMIT } },
    projects: [
      { extends: true, test: { name: 'units', include: ['src/**/*.test.ts'] } },
      {
        extends: true,
        test: {
          name: 'program',
          include: ['tests/**/*.test.ts'],
          // Each draws in a browser without a GPU, on several cores.
          maxWorkers: 3,
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});
