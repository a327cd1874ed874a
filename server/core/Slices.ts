import { snapshotAll } from './atOnce';

// The saved state of a player or of the world consists of named parts, the slices. Code requests a slice each time that
// it needs it, in one of three ways:
// - `slice` returns it to be changed. The next save compares it with the database and writes what has changed.
// - `look` returns it for reading only. Changes would not be saved.
// - `read` runs code that only reads, whatever it calls, and notes which slices this code has requested.

/** Receives the names of read slices that no caller wants to know. */
const UNNAMED = new Set<string>();

/** A slice and all objects in it as read-only, because changes to them would not be saved. */
export type DeepReadonly<T> = T extends object ? { readonly [K in keyof T]: DeepReadonly<T[K]> } : T;

/** The slices of a player. `WorldSlices` has those of the world. */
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
   * Returns a slice (a named part of the saved state) that the caller may change. `make` creates it at the first
   * request.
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
