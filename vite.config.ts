import { fileURLToPath } from 'node:url';
import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url));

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
    include: ['src/**/*.test.ts', 'test/**/*.test.ts'],
    environment: 'node',
  },
});
