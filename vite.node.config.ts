import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';
import { answerShapes } from './scripts/answer-shapes.mjs';

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url));

// The two Node processes: what owns the windows, and what serves the page.
export default defineConfig({
  root: folder('./'),
  publicDir: false,
  plugins: [answerShapes()],
  // Packages of many small files load faster when the build has put them together.
  ssr: { noExternal: ['puppeteer-core', 'sirv', 'yaml'] },
  resolve: { alias: { '@': folder('./src') } },
  build: {
    ssr: true,
    target: 'node20',
    outDir: folder('./resources/till/node'),
    emptyOutDir: true,
    rollupOptions: {
      input: { main: folder('./src/main/main.ts'), host: folder('./src/host/host.ts') },
      output: { entryFileNames: '[name].js' },
    },
  },
});
