import type { Callback } from './Callback';
import { platform } from './Platform';

/**
 * Key in a manifest that lists all files of the game. Only with this key does a missing path mean that there is no such
 * file.
 */
export const LISTS_ALL_FILES = '*';

/**
 * The web addresses of the game's files. A published file has another name, which changes with its contents, so that
 * browsers load it again. The manifest lists these names by the original paths.
 */
export class PublishedFiles {
  /** Prefix of every relative path. */
  basePath = '';
  /** The published names by path. Null without a manifest: files are then loaded by their original names. */
  private versions: Record<string, string> | null = null;
  private manifest = '';
  /** Resolves when `enableVersions` has loaded the manifest, or could not load it. */
  versionsKnown: Promise<unknown> = Promise.resolve();

  /** Loads the manifest. `complete` runs even if there is none. */
  enableVersions(manifestUrl: string, complete: Callback): void {
    this.manifest = manifestUrl;
    this.versionsKnown = platform.fetchJson(this.resolve(manifestUrl)).then(
      (manifest) => {
        this.versions = manifest as Record<string, string>;
        complete.run();
      },
      () => complete.run(),
    );
  }

  /** Loads the manifest again and bypasses caches: after an update, files may have other names. */
  renewVersions(complete: Callback): void {
    if (this.manifest) this.enableVersions(`${this.manifest.split('?')[0]}?v=${Math.random()}`, complete);
    else complete.run();
  }

  /** False if the manifest lists all files of the game but not this file. */
  knows(url: string): boolean {
    return !this.versions || url in this.versions || !(LISTS_ALL_FILES in this.versions);
  }

  /** Returns the web address of a file. */
  resolve(url: string): string {
    if (/^(https?:|data:|blob:|\/)/.test(url)) return url;
    const [path, query] = url.split('?');
    const publishedName = this.versions?.[path];
    if (!publishedName || !query) return this.basePath + (publishedName ?? url);
    return `${this.basePath}${publishedName}${publishedName.includes('?') ? '&' : '?'}${query}`;
  }
}
