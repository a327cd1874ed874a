import { type Dirent, type FSWatcher, readdirSync, statSync, watch } from 'node:fs';
import { join } from 'node:path';
import { isBeside } from './content/files';

/** There a watch on all that lies below a folder goes deaf to what git replaces; elsewhere the system itself sees to it. */
const SINGLY = process.platform === 'linux';

const pathOf = (entry: Dirent): string => join(entry.parentPath, entry.name).replaceAll('\\', '/');

/** Files that change, come or go below some folders. */
export class Changes {
  private readonly watchers: FSWatcher[] = [];
  private known = new Map<string, string>();

  /** `heard` is called for each sign of a change, and at times for none. */
  constructor(
    private readonly folders: string[],
    private readonly heard: () => void,
  ) {
    this.look();
  }

  /** What has changed since the last look. Windows also tells of files that were only read: they are not among it. */
  look(): string[] {
    const before = this.known;
    try {
      this.watch();
      this.known = this.stamps();
    } catch {
      // A folder went just now.
      this.heard();
    }
    const files = new Set([...before.keys(), ...this.known.keys()]);
    return [...files].filter((file) => before.get(file) !== this.known.get(file));
  }

  private watch(): void {
    for (const watcher of this.watchers.splice(0)) watcher.close();
    const below = SINGLY ? this.entries().filter((entry) => entry.isDirectory()) : [];
    for (const folder of [...this.folders, ...below.map(pathOf)])
      this.watchers.push(watch(folder, { recursive: !SINGLY }, this.heard).on('error', this.heard));
  }

  private stamps(): Map<string, string> {
    const files = this.entries().filter((entry) => entry.isFile());
    return new Map(
      files.map(pathOf).map((file) => {
        const { mtimeMs, size } = statSync(file);
        return [file, `${mtimeMs} ${size}`];
      }),
    );
  }

  private entries(): Dirent[] {
    return this.folders
      .flatMap((folder) => readdirSync(folder, { recursive: true, withFileTypes: true }))
      .filter(({ name }) => !isBeside(name));
  }
}
