import { resolve } from 'node:path';
import { defineConfig, normalizePath, type Plugin } from 'vite';
import { startChunks } from './tools/chunks';
import { pageIcon } from './tools/pageIcon';
import { translatedPage } from './tools/translatedPage';

const CODE = normalizePath(resolve('src/engine/platform/bringCode.ts'));

/** Replaces the helper that the bundler puts around each `import()` by the game's own. */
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
  // A missing file is an error. By default the server would answer with the start page.
  appType: 'mpa',
  publicDir: '../build',
  // No other environment variables may get into the page.
  envPrefix: 'GAME_LANGUAGE',
  // An empty setting, so that Vite does not use a PostCSS configuration of a parent folder.
  css: { postcss: {} },
  plugins: [translatedPage(), pageIcon(), codeAsFiles],
  cacheDir: '../.cache/vite',
  server: { host: '127.0.0.1', fs: { allow: ['..'] } },
  build: {
    outDir: '../dist',
    emptyOutDir: true,
    // The oldest phones that the game supports.
    target: ['es2022', 'safari15'],
    chunkSizeWarningLimit: 4000,
    license: { fileName: 'licenses.md' },
    rolldownOptions: {
      output: {
        // Class names must survive the build: panels, pools and analytics use them as keys.
        keepNames: true,
        codeSplitting: { groups: startChunks() },
        // Ad blockers stop addresses with words such as "track", "banner" or "pop-up", so the other files get no names.
        chunkFileNames: ({ name }) => `assets/${name === 'login' || name === 'game' ? `${name}-` : ''}[hash].js`,
      },
    },
  },
  // A fixed list. Finding the packages while the page loads does not work when several servers share the cache.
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
