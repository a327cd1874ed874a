import { ifUndone, keepAsItIs } from './atOnce';

const UNNAMED = new Set<string>();

/** To look at, down to the last list: what is written into it would never be saved. */
export type Seen<T> = T extends object ? { readonly [K in keyof T]: Seen<T[K]> } : T;

/** State in pieces that features make when they first ask for them, change in place, and need not save. */
export class Slices {
  /** Changed since the last save, or asked for where nobody watches over changes. */
  readonly touched = new Set<string>();
  /** Never saved yet. */
  private readonly made = new Set<string>();
  private asked: Set<string> | null = null;

  constructor(
    readonly slices: Record<string, unknown> = {},
    private readonly changed: (owner: never) => void = () => {},
    private readonly load: (name: string) => unknown = () => undefined,
  ) {}

  slice<T extends object>(name: string, make: (owner: this) => T): T {
    const own = this.look(name, make) as T;
    if (this.asked) return own;
    const isWatched = keepAsItIs(own, () => this.touch(name));
    if (this.made.delete(name) || !isWatched) this.touch(name);
    return own;
  }

  /** For a large one of which a single entry changes: only that one is kept, and put back when the change fails. */
  entries<T extends object, E extends object>(
    name: string,
    make: (owner: this) => T,
    within: (whole: T) => Record<string, E>,
    key: string | number,
  ): Record<string, E> {
    const touch = () => this.touch(name);
    const all = within(this.look(name, make) as T);
    const before = all[key];
    touch();
    if (before) keepAsItIs(before, touch);
    ifUndone(() => {
      if (before) all[key] = before;
      else delete all[key];
      touch();
    });
    return all;
  }

  private touch(name: string): void {
    if (this.touched.has(name)) return;
    this.touched.add(name);
    this.changed(this as never);
  }

  /** For those who only look at it: it is not saved for that. */
  look<T extends object>(name: string, make: (owner: this) => T): Seen<T> {
    this.asked?.add(name);
    return (this.slices[name] ??= this.load(name) ?? this.make(name, make)) as Seen<T>;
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
