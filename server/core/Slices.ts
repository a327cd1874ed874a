import { onRollback, snapshotAll } from './atOnce';
import { entriesOf, rowOf } from './entryRows';
import { readOnly, type Wrap, tracked } from './watched';

const UNNAMED = new Set<string>();

/** A slice and all objects in it as read-only, because changes to them would not be saved. */
export type DeepReadonly<T> = T extends object ? { readonly [K in keyof T]: DeepReadonly<T[K]> } : T;

/**
 * Saved state in named parts, called slices. A feature creates its slice at the first request and changes it in place.
 * Saving is automatic.
 */
export class Slices {
  /** Names of slices that may have changed. The next save compares them with the database. */
  readonly possibleChanges = new Set<string>();
  /**
   * Names of new slices that were so far requested only for reading. They are not saved until code requests them with
   * `slice` to change them.
   */
  protected readonly newSlices = new Set<string>();
  /** While `read` runs: receives the names of the slices that are requested. */
  private namesRead: Set<string> | null = null;

  constructor(
    readonly slices: Record<string, unknown> = {},
    private readonly changed: (owner: never) => void = () => {},
    private readonly load: (name: string) => unknown = () => undefined,
  ) {}

  /**
   * Returns a slice (a named part of the saved state) that the caller may change. `make` creates it at the first request.
   */
  slice<T extends object>(name: string, make: (owner: this) => T): T {
    const isOnlyReading = !!this.namesRead;
    if (isOnlyReading) return this.look(name, make) as T;
    const slice = this.findOrMake(name, make);
    // Within `allOrNothing`, changes are tracked: the slice is marked only when the caller has changed it.
    const isTracked = snapshotAll(slice, () => this.markForSaving(name));
    if (!isTracked) this.markForSaving(name);
    this.saveIfNew(name);
    return slice;
  }

  /** A new slice is saved as a whole, even if the caller does not change it: the database has nothing of it yet. */
  protected saveIfNew(name: string): void {
    const wasNew = this.newSlices.delete(name);
    if (wasNew) this.markForSaving(name);
  }

  /** Lets the next save compare a slice with the database. */
  protected markForSaving(name: string): void {
    if (this.possibleChanges.has(name)) return;
    this.possibleChanges.add(name);
    this.changed(this as never);
  }

  /** Returns a slice for reading only: the next save ignores changes to it. */
  look<T extends object>(name: string, make: (owner: this) => T): DeepReadonly<T> {
    return this.findOrMake(name, make) as DeepReadonly<T>;
  }

  /** Returns the slice itself. At the first request it is loaded, or created if it does not exist. */
  protected findOrMake<T extends object>(name: string, make: (owner: this) => T): T {
    this.namesRead?.add(name);
    return (this.slices[name] ??= this.load(name) ?? this.make(name, make)) as T;
  }

  private make(name: string, make: (owner: this) => object): object {
    this.newSlices.add(name);
    return make(this);
  }

  has(name: string): boolean {
    const slice = this.slices[name] ?? this.load(name);
    if (slice !== undefined) this.slices[name] = slice;
    return slice !== undefined;
  }

  /**
   * Runs code that only reads slices, and adds their names to `names`. These slices are not saved, even if the code
   * requests them with `slice`.
   */
  read<T>(reader: () => T, names = this.namesRead ?? UNNAMED): T {
    const outerNames = this.namesRead;
    this.namesRead = names;
    try {
      return reader();
    } finally {
      this.namesRead = outerNames;
    }
  }

  /**
   * Lets the next save compare all loaded slices. Needed if code keeps a slice and changes it later, since otherwise
   * only recently requested slices are compared.
   */
  save(): void {
    for (const name of Object.keys(this.slices)) this.possibleChanges.add(name);
    this.changed(this as never);
  }
}

/**
 * Saved state of the whole world, which grows with the number of players. To roll back a change, only the changed parts
 * of a slice are copied, not all of it.
 */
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
