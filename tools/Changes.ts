import { type Dirent, type FSWatcher, readdirSync, statSync, watch } from 'node:fs';
import { join } from 'node:path';
import { isHiddenOrBackup } from './content/files';

/** On Linux a recursive watch misses changes in folders that git replaces, so each folder is watched by itself. */
const WATCHES_EACH_FOLDER = process.platform === 'linux';

const pathOf = (entry: Dirent): string => join(entry.parentPath, entry.name).replaceAll('\\', '/');

/** Watches folders for files that change, appear or disappear. */
export class Changes {
  private readonly watchers: FSWatcher[] = [];
  private fileStamps = new Map<string, string>();

  /** `onChange` is called when something may have changed, sometimes without a real change. */
  constructor(
    private readonly folders: string[],
    private readonly onChange: () => void,
  ) {
    this.takeChanges();
  }

  /**
   * Returns the files that have changed since the last call. Files that were only read are left out, although Windows
   * reports them too.
   */
  takeChanges(): string[] {
    const before = this.fileStamps;
    try {
      this.watchAllFolders();
      this.fileStamps = this.readStamps();
    } catch {
      // A folder was deleted while it was read: `onChange` must start another check, which finds the changes.
      this.onChange();
      return [];
    }
    const files = new Set([...before.keys(), ...this.fileStamps.keys()]);
    return [...files].filter((file) => before.get(file) !== this.fileStamps.get(file));
  }

  /** Starts all watchers again, so that subfolders are watched that are new since the last call. */
  private watchAllFolders(): void {
    for (const watcher of this.watchers.splice(0)) watcher.close();
    const subfolders = WATCHES_EACH_FOLDER ? this.entries().filter((entry) => entry.isDirectory()) : [];
    for (const folder of [...this.folders, ...subfolders.map(pathOf)])
      this.watchers.push(watch(folder, { recursive: !WATCHES_EACH_FOLDER }, this.onChange).on('error', this.onChange));
  }

  /** The time of the last change and the size of each file. */
  private readStamps(): Map<string, string> {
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
      .filter(({ name }) => !isHiddenOrBackup(name));
  }
}
