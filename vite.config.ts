import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';
import { iconShapes } from './scripts/iconShapes.mjs';

/** The editor window's page; `scripts/build.mjs` builds the host from the same sources. */
export default defineConfig({
  root: 'src/renderer',
  base: './',
  plugins: [react(), iconShapes()],
  build: { outDir: '../../dist/window', emptyOutDir: true, target: 'chrome130', chunkSizeWarningLimit: 4000 },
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
