import { resolve } from 'node:path';
import { build, type Plugin, type Rolldown } from 'vite';
import { tooNewIn } from './tooNew';

interface SiteOptions {
  out: string;
  /** Time zone of the game servers, for times that players see before the login. */
  zone?: number;
  /** Additional scripts by page. Through them tests reach the game's own objects. */
  scripts?: Record<string, string>;
}

/** The code in an output file with names for error messages: the source files of a script, or the page itself. */
function namedSources(file: Rolldown.OutputChunk | Rolldown.OutputAsset): [name: string, code: string][] {
  if (file.type === 'chunk') return Object.entries(file.modules).map(([name, { code }]) => [name, code ?? '']);
  return /\.(html|css)$/.test(file.fileName) ? [[file.fileName, String(file.source)]] : [];
}

/**
 * Writes non-ASCII characters as \u…. A single non-ASCII character would make the browser store the whole script with
 * two bytes per character, which costs each page of the browser tests 0.1 s.
 */
const toAscii = (code: string): string =>
  code.replace(/[^\0-\x7f]/g, (letter) => `\\u${letter.charCodeAt(0).toString(16).padStart(4, '0')}`);

/** Makes the build fail if the page or its scripts use something that older phones do not support. */
const needCodeForOlderPhones = (): Plugin => ({
  name: 'readable-by-older-phones',
  enforce: 'post',
  generateBundle(_options, files) {
    for (const [name, code] of Object.values(files).flatMap(namedSources)) {
      const found = tooNewIn(code);
      if (found)
        this.error(
          `${name} uses "${found}", which older phones do not support. Use something else; tools/tooNew.ts lists what is too new.`,
        );
    }
  },
});

const asciiScripts = (): Plugin => ({
  name: 'ascii',
  enforce: 'post',
  generateBundle(_options, files) {
    for (const file of Object.values(files)) if (file.type === 'chunk') file.code = toAscii(file.code);
  },
});

/** Writes the time zone of the game servers into the page. */
const timeZone = (zone: number): Plugin => ({
  name: 'time-zone',
  transformIndexHtml: () =>
    zone ? [{ tag: 'script', children: `window.serverZone = ${zone};`, injectTo: 'head-prepend' }] : [],
});

const moreScripts = (scripts: Record<string, string>): Plugin => ({
  name: 'more-scripts',
  transformIndexHtml: {
    order: 'pre',
    handler: (_html, { path }) =>
      scripts[path]
        ? [{ tag: 'script', attrs: { type: 'module', src: scripts[path] }, injectTo: 'body-prepend' }]
        : undefined,
  },
});

/** Bundles the game's page into a folder. With `scripts`, which only tests use, the gallery is built too. */
export async function buildSite({ out, zone = 0, scripts }: SiteOptions): Promise<void> {
  // In builds for tests, code cannot change the tables, and the commands for developers work.
  const mode = scripts ? 'development' : 'production';
  const previousMode = process.env.NODE_ENV;
  // A NODE_ENV that the machine has set would otherwise count instead of `mode`.
  process.env.NODE_ENV = mode;
  await build({
    mode,
    // Relative addresses let the page work in any folder of its host.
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
      needCodeForOlderPhones(),
      ...(scripts ? [asciiScripts()] : []),
      timeZone(zone),
      ...(scripts ? [moreScripts(scripts)] : []),
    ],
  });
  process.env.NODE_ENV = previousMode;
}
