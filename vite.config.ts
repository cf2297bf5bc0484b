/** The pages: one entry for each window, served while they are edited and built to run as files. */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import { defineConfig } from 'vite';
import { openSourceNotices } from './scripts/openSourceNotices.mjs';
import { pageHead } from './scripts/pageHead.mjs';

const root = join(import.meta.dirname, 'src', 'renderer');

const pages = readdirSync(root, { recursive: true, encoding: 'utf8' }).filter((file) =>
  file.endsWith('index.html'),
);

export default defineConfig({
  root,
  // Relative, since the pages are opened as files.
  base: './',
  plugins: [pageHead(), react(), openSourceNotices(import.meta.dirname)],
  build: {
    outDir: join(import.meta.dirname, 'dist', 'pages'),
    emptyOutDir: true,
    target: 'chrome140',
    // The parts of a page lie beside it: loading them ahead costs nothing, asking for their sizes does.
    reportCompressedSize: false,
    modulePreload: { polyfill: false },
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      input: pages.map((file) => join(root, file)),
      // One letter from elsewhere, and the browser keeps the whole file in twice the memory.
      output: { charset: 'ascii' },
    },
  },
});
