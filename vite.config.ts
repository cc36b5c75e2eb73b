import { fileURLToPath } from 'node:url';
import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** A till on a busy machine may take its time: a test fails by what it sees, not by the clock. */
const patience = { testTimeout: 90_000, hookTimeout: 120_000, expect: { poll: { timeout: 20_000 } } };

// The page: the till's own window and the two customer displays.
export default defineConfig({
  root: folder('./src'),
  plugins: [vue()],
  resolve: { alias: { '@': folder('./src') } },
  build: {
    outDir: folder('./dist/page'),
    emptyOutDir: true,
    chunkSizeWarningLimit: 3000,
    rollupOptions: {
      input: {
        index: folder('./src/index.html'),
        copyIndex: folder('./src/copyIndex.html'),
        newCopyIndex: folder('./src/newCopyIndex.html'),
      },
    },
  },
  test: {
    root: folder('./'),
    environment: 'node',
    projects: [
      { extends: true, test: { name: 'units', include: ['src/**/*.test.ts'] } },
      { extends: true, test: { name: 'till', include: ['test/**/*.test.ts'], ...patience } },
    ],
  },
});
