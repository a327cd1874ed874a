import { resolve } from 'node:path';
import { build } from 'vite';

interface SiteOptions {
  out: string;
  /** More scripts for a page: tests reach the game's own objects through them. */
  scripts?: Record<string, string>;
}

/** What the build cannot rewrite for the phones that vite.config.ts names: in the game and in its packages. */
const TOO_NEW =
  /\(\?<[=!]|\.(toSorted|toReversed|toSpliced|groupBy|withResolvers|fromAsync|isWellFormed|randomUUID)\(|AbortSignal\.(any|timeout)|Promise\.try/;

/** Bundles the game's page, with scripts for tests also the gallery, into a folder. */
export async function buildSite({ out, scripts }: SiteOptions): Promise<void> {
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
        generateBundle(_options, files) {
          for (const file of Object.values(files)) {
            const [found] = (file.type === 'chunk' && TOO_NEW.exec(file.code)) || [];
            if (found) this.error(`${file.fileName} contains "${found}", which older phones cannot read.`);
          }
        },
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
