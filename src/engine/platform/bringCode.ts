import { download } from './download';

/**
 * Script and style files that are loaded or loading, by URL. The files that the page itself includes are added at the
 * start.
 */
const files = new Map<string, Promise<unknown>>();
for (const { src, href } of document.querySelectorAll<HTMLScriptElement & HTMLLinkElement>('script, link'))
  files.set(src || href, Promise.resolve());

function loadFile(file: string): Promise<unknown> {
  const coming = files.get(file) ?? download(file);
  files.set(file, coming);
  coming.catch(() => files.delete(file));
  return coming;
}

/**
 * Wraps each `import()` of the published game. Browsers wait forever for a script that stalls, and some never retry one
 * that has failed. So the files are downloaded first, and `import()` finds them in the browser's cache.
 */
export async function bringCode<T>(load: () => Promise<T>, needed: string[] = [], importer = ''): Promise<T> {
  await Promise.all(needed.map((file) => loadFile(new URL(file, importer).href)));
  return load();
}
