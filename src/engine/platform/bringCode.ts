import { download } from './download';

/** Files of code that are here or on their way, first those that the page itself names. */
const files = new Map<string, Promise<unknown>>();
for (const { src, href } of document.querySelectorAll<HTMLScriptElement & HTMLLinkElement>('script, link'))
  files.set(src || href, Promise.resolve());

function bring(file: string): Promise<unknown> {
  const coming = files.get(file) ?? download(file);
  files.set(file, coming);
  coming.catch(() => files.delete(file));
  return coming;
}

/**
 * Stands around each `import()` of the published game. Browsers wait for ever for a script that stalls, and some remember one
 * that has failed. So its files come first, as all others do, and the browser finds them in its store.
 */
export async function bringCode<T>(load: () => Promise<T>, needed: string[] = [], importer = ''): Promise<T> {
  await Promise.all(needed.map((file) => bring(new URL(file, importer).href)));
  return load();
}
