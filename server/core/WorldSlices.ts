import { onRollback, snapshotAll } from './atOnce';
import { entriesOf, rowOf } from './entryRows';
import { readOnly, type Wrap, tracked } from './watched';
import { type DeepReadonly, Slices } from './Slices';

// The slices of the world can be very large, since they grow with the number of players. So `slice` does not copy a
// slice before it may change, as `Slices` does, but returns it in a wrapper that copies only what is changed. Slices
// with thousands of entries are saved entry by entry: `bare` reads them, and `entries` changes one entry.

/** The saved state of the whole world. */
export class WorldSlices extends Slices {
  /** For tests and development: a change to a slice that was requested with `look` throws an error. */
  isGuarded = !!process.env.VITEST;
  /**
   * Names of all slices requested since the last save. The next save checks that none of them was changed unnoticed.
   * Used only while `isGuarded` is set.
   */
  readonly requestedSlices = new Set<string>();
  /** By slice: the function that wraps it so that its changes are tracked. */
  private readonly trackers = new Map<string, Wrap>();
  /** The function that makes each slice read-only, by slice. */
  private readonly guards = new Map<string, Wrap>();

  override slice<T extends object>(name: string, make: (owner: this) => T): T {
    const slice = this.findOrMake(name, make);
    this.saveIfNew(name);
    let track = this.trackers.get(name);
    if (!track) this.trackers.set(name, (track = tracked(() => this.markForSaving(name))));
    return track(slice);
  }

  protected override findOrMake<T extends object>(name: string, make: (owner: this) => T): T {
    if (this.isGuarded) this.requestedSlices.add(name);
    return super.findOrMake(name, make);
  }

  override look<T extends object>(name: string, make: (owner: this) => T): DeepReadonly<T> {
    const slice = this.findOrMake(name, make);
    if (!this.isGuarded) return slice as DeepReadonly<T>;
    let guard = this.guards.get(name);
    if (!guard) this.guards.set(name, (guard = readOnly(name)));
    return guard(slice) as DeepReadonly<T>;
  }

  /**
   * Returns a slice without tracking its changes, for data that is read very often and saved entry by entry. Before
   * changing an entry, request it with `entries` or pass it to `snapshotAll`.
   */
  bare<T extends object>(name: string, make: (owner: this) => T): T {
    return this.findOrMake(name, make);
  }

  /**
   * Returns all entries of a slice that is saved entry by entry. The caller may change only the entry with this key; if
   * the change fails, that entry is restored.
   */
  entries<E extends object>(name: string, make: (owner: this) => object, key: string | number): Record<string, E> {
    const entries = entriesOf(name, this.findOrMake(name, make)) as Record<string, E>;
    this.saveIfNew(name);
    const markEntry = () => this.markForSaving(rowOf(name, key));
    markEntry();
    restoreOnFailure(entries, key, markEntry);
    return entries;
  }
}

/**
 * Called before an entry is changed, replaced, deleted or added. If that fails, the entry becomes again what it is now,
 * and `markEntry` lets the next save compare it with the database.
 */
function restoreOnFailure(entries: Record<string, object>, key: string | number, markEntry: () => void): void {
  const entryBefore = entries[key];
  // Restores the content of the entry.
  if (entryBefore) snapshotAll(entryBefore, markEntry);
  onRollback(() => {
    if (entryBefore) entries[key] = entryBefore;
    else delete entries[key];
    markEntry();
  });
}
