import { resolve } from 'node:path';
import { defineConfig, normalizePath, type Plugin } from 'vite';
import { startChunks } from './tools/chunks';
import { pageIcon } from './tools/pageIcon';
import { translatedPage } from './tools/translatedPage';

const CODE = normalizePath(resolve('src/engine/platform/bringCode.ts'));

/** In the place of what the bundler puts around each `import()`. */
const codeAsFiles: Plugin = {
  name: 'code-as-files',
  enforce: 'pre',
  load: {
    filter: { id: /vite\/preload-helper/ },
    handler: () => `export { bringCode as __vitePreload } from ${JSON.stringify(CODE)}`,
  },
};

export default defineConfig({
  root: 'host',
  // A missing file is missing, and not the start page.
  appType: 'mpa',
  publicDir: '../build',
  // The rest of the environment is none of the page's business.
  envPrefix: 'GAME_LANGUAGE',
  // Else settings of folders above would hold.
  css: { postcss: {} },
  plugins: [translatedPage(), pageIcon(), codeAsFiles],
  cacheDir: '../.cache/vite',
  server: { host: '127.0.0.1', fs: { allow: ['..'] } },
  // Class names are data: panels, pools and analytics are found by them.
  build: {
    outDir: '../dist',
    emptyOutDir: true,
    // The oldest phones that the game looks after.
    target: ['es2022', 'safari15'],
    minify: 'esbuild',
    chunkSizeWarningLimit: 4000,
    license: { fileName: 'licenses.md' },
    rolldownOptions: {
      output: {
        codeSplitting: { groups: startChunks() },
        // Some blockers stop addresses that speak of tracks, banners or pop-ups: the others have no names.
        chunkFileNames: ({ name }) => `assets/${name === 'login' || name === 'game' ? `${name}-` : ''}[hash].js`,
      },
    },
  },
  esbuild: { keepNames: true },
  // Named here and not found out by the way: several servers may share the cache.
  optimizeDeps: {
    noDiscovery: true,
    include: [
      'pixi.js',
      'pixi.js/filters',
      'pixi.js/graphics',
      'pixi.js/mesh',
      'pixi.js/sprite-nine-slice',
      'pixi.js/sprite-tiling',
      'pixi.js/text',
      'fflate',
    ],
  },
});
