import { onRollback, keepAsItIs } from './atOnce';
import { entriesOf, rowOf } from './entryRows';
import { closed, type HandOut, watched } from './watched';

const UNNAMED = new Set<string>();

/** To look at, down to the last list: what is written into it would never be saved. */
export type Seen<T> = T extends object ? { readonly [K in keyof T]: Seen<T[K]> } : T;

/** State in pieces that features make when they first ask for them, change in place, and need not save. */
export class Slices {
  /** Changed since the last save, or asked for where nobody watches over changes. */
  readonly touched = new Set<string>();
  /** Never saved yet. */
  protected readonly made = new Set<string>();
  private asked: Set<string> | null = null;

  constructor(
    readonly slices: Record<string, unknown> = {},
    private readonly changed: (owner: never) => void = () => {},
    private readonly load: (name: string) => unknown = () => undefined,
  ) {}

  slice<T extends object>(name: string, make: (owner: this) => T): T {
    if (this.asked) return this.look(name, make) as T;
    const own = this.own(name, make);
    const isWatched = keepAsItIs(own, () => this.touch(name));
    if (this.made.delete(name) || !isWatched) this.touch(name);
    return own;
  }

  protected touch(name: string): void {
    if (this.touched.has(name)) return;
    this.touched.add(name);
    this.changed(this as never);
  }

  /** For those who only look at it: it is not saved for that. */
  look<T extends object>(name: string, make: (owner: this) => T): Seen<T> {
    return this.own(name, make) as Seen<T>;
  }

  protected own<T extends object>(name: string, make: (owner: this) => T): T {
    this.asked?.add(name);
    return (this.slices[name] ??= this.load(name) ?? this.make(name, make)) as T;
  }

  private make(name: string, make: (owner: this) => object): object {
    this.made.add(name);
    return make(this);
  }

  has(name: string): boolean {
    const known = this.slices[name] ?? this.load(name);
    if (known !== undefined) this.slices[name] = known;
    return known !== undefined;
  }

  /** For whoever changes nothing of what he asks for, so that none of it need be saved; notes the names. */
  read<T>(reader: () => T, names = this.asked ?? UNNAMED): T {
    const before = this.asked;
    this.asked = names;
    try {
      return reader();
    } finally {
      this.asked = before;
    }
  }

  /** Only for changes that come later than the call that asked for the slice. */
  save(): void {
    for (const name of Object.keys(this.slices)) this.touched.add(name);
    this.changed(this as never);
  }
}

/** Those of the world grow with all who have ever played: of each slice only what changes is kept, however much of it is read. */
export class WorldSlices extends Slices {
  /** Whoever changes what he has only looked at fails: for tests and developers. */
  isGuarded = !!process.env.VITEST;
  /** While it is guarded, since the last save: nothing else can have changed unseen. */
  readonly handedOut = new Set<string>();
  private readonly watches = new Map<string, HandOut>();
  private readonly guards = new Map<string, HandOut>();

  override slice<T extends object>(name: string, make: (owner: this) => T): T {
    const own = this.own(name, make);
    if (this.made.delete(name)) this.touch(name);
    let watch = this.watches.get(name);
    if (!watch) this.watches.set(name, (watch = watched(() => this.touch(name))));
    return watch(own);
  }

  protected override own<T extends object>(name: string, make: (owner: this) => T): T {
    if (this.isGuarded) this.handedOut.add(name);
    return super.own(name, make);
  }

  override look<T extends object>(name: string, make: (owner: this) => T): Seen<T> {
    const own = this.own(name, make);
    if (!this.isGuarded) return own as Seen<T>;
    let guard = this.guards.get(name);
    if (!guard) this.guards.set(name, (guard = closed(name)));
    return guard(own) as Seen<T>;
  }

  /**
   * For what is read so often that nobody watches over it, and saved entry by entry: whoever changes one asks for it with `entries`, or
   * keeps it with `keepAsItIs` until he does.
   */
  bare<T extends object>(name: string, make: (owner: this) => T): T {
    return this.own(name, make);
  }

  /** To change a single entry of such a one: it is put back when the change fails. */
  entries<E extends object>(name: string, make: (owner: this) => object, key: string | number): Record<string, E> {
    const touch = () => this.touch(rowOf(name, key));
    const all = entriesOf(name, this.own(name, make)) as Record<string, E>;
    const before = all[key];
    if (this.made.delete(name)) this.touch(name);
    touch();
    if (before) keepAsItIs(before, touch);
    onRollback(() => {
      if (before) all[key] = before;
      else delete all[key];
      touch();
    });
    return all;
  }
}
