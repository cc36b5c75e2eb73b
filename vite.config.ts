import { fileURLToPath } from 'node:url';
import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';
import { answerShapes } from './scripts/answer-shapes.mjs';

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url));

/** A till on a busy machine may take its time: a test fails by what it sees, not by the clock. */
const patience = { testTimeout: 90_000, hookTimeout: 120_000, expect: { poll: { timeout: 20_000 } } };

const wholeTill = ['test/{*,faults/*}.test.ts'];

/** Newer releases of Node have a storage of their own, which would stand in the way of the tested page's. */
const webstorage = '--experimental-webstorage';
const execArgv = process.allowedNodeEnvironmentFlags.has(webstorage) ? ['--no-experimental-webstorage'] : [];

/**
 * Style sheets give their sizes in pixels, as they are in the smallest window (1366 by 768). The build turns them
 * into `rem`, which theme.css lets grow with the window.
 */
const growingSizes = {
  postcssPlugin: 'growing-sizes',
  Declaration(declaration: { value: string }) {
    declaration.value = declaration.value.replace(/([\d.]+)px\b/g, (_, size) => `${Number(size) / 16}rem`);
  },
};

// The page: the till's own window and the two customer displays.
export default defineConfig({
  root: folder('./src'),
  plugins: [vue(), answerShapes()],
  resolve: { alias: { '@': folder('./src') } },
  css: { postcss: { plugins: [growingSizes] } },
  build: {
    outDir: folder('./resources/till/page'),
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
    reporters: [folder('./scripts/test-reporter.mjs')],
    silent: 'passed-only',
    execArgv,
    projects: [
      { extends: true, test: { name: 'units', include: ['src/**/*.test.ts'], testTimeout: 30_000 } },
      { extends: true, test: { name: 'till', include: wholeTill, ...patience } },
      {
        extends: true,
        test: { name: 'till-terse', include: wholeTill, env: { TILL_TERSE_SHOP: 'true' }, ...patience },
      },
      { extends: true, test: { name: 'on-windows', include: ['test/on-windows/*.test.ts'], ...patience } },
    ],
  },
});
