import react from '@vitejs/plugin-react';
import { defineConfig } from 'vitest/config';

/** The editor window's page; `scripts/build.mjs` builds the host from the same sources. */
export default defineConfig({
  root: 'src/renderer',
  base: './',
  plugins: [react()],
  build: { outDir: '../../dist/window', emptyOutDir: true, target: 'chrome130', chunkSizeWarningLimit: 4000 },
  server: { host: '127.0.0.1' },
  test: { root: '.', include: ['src/**/*.test.ts', 'tests/**/*.test.ts'], environment: 'node' },
});
