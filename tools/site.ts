import { resolve } from 'node:path';
import { build, type Rolldown } from 'vite';
import { tooNewIn } from './tooNew';

interface SiteOptions {
  out: string;
  /** That of the game servers, for times that players read before one has told it. */
  zone?: number;
  /** More scripts for a page: tests reach the game's own objects through them. */
  scripts?: Record<string, string>;
}

/** Scripts by the files that they were made of, and pages. */
function sourcesOf(file: Rolldown.OutputChunk | Rolldown.OutputAsset): [name: string, code: string][] {
  if (file.type === 'chunk') return Object.entries(file.modules).map(([name, { code }]) => [name, code ?? '']);
  return /\.(html|css)$/.test(file.fileName) ? [[file.fileName, String(file.source)]] : [];
}

/**
 * Writes all but ASCII as \u…: one other character makes a browser keep the whole script in two bytes a letter. A page of
 * the browser tests then spends 0.1 s more on reading its scripts.
 */
const toAscii = (code: string): string =>
  code.replace(/[^\0-\x7f]/g, (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`);

/** Bundles the game's page, with scripts for tests also the gallery, into a folder. */
export async function buildSite({ out, zone = 0, scripts }: SiteOptions): Promise<void> {
  // Tables are frozen and commands of developers work in builds for tests.
  const mode = scripts ? 'development' : 'production';
  const before = process.env.NODE_ENV;
  process.env.NODE_ENV = mode;
  await build({
    mode,
    // Whoever serves it chooses the folder.
    base: './',
    logLevel: 'error',
    publicDir: false,
    build: {
      outDir: resolve(out),
      minify: scripts ? false : undefined,
      reportCompressedSize: false,
      rolldownOptions: { input: ['host/index.html', ...(scripts ? ['host/gallery.html'] : [])] },
    },
    plugins: [
      {
        name: 'readable-by-older-phones',
        enforce: 'post',
        generateBundle(_options, files) {
          for (const [name, code] of Object.values(files).flatMap(sourcesOf)) {
            const found = tooNewIn(code);
            if (found) this.error(`${name} uses "${found}", which older phones lack: see tools/tooNew.ts.`);
          }
        },
      },
      {
        name: 'ascii',
        enforce: 'post',
        generateBundle(_options, files) {
          if (scripts)
            for (const file of Object.values(files)) if (file.type === 'chunk') file.code = toAscii(file.code);
        },
      },
      {
        name: 'time-zone',
        transformIndexHtml: () =>
          zone ? [{ tag: 'script', children: `window.serverZone = ${zone};`, injectTo: 'head-prepend' }] : [],
      },
      {
        name: 'more-scripts',
        transformIndexHtml: {
          order: 'pre',
          handler: (_html, { path }) =>
            scripts?.[path]
              ? [{ tag: 'script', attrs: { type: 'module', src: scripts[path] }, injectTo: 'body-prepend' }]
              : undefined,
        },
      },
    ],
  });
  process.env.NODE_ENV = before;
}
