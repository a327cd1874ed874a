/** State in pieces that features make when they first ask for them, change in place, and need not save. */
export class Slices {
  /** Asked for since the last save. */
  readonly touched = new Set<string>();

  constructor(
    readonly slices: Record<string, unknown> = {},
    private readonly changed: () => void = () => {},
    private readonly load: (name: string) => unknown = () => undefined,
  ) {}

  slice<T extends object>(name: string, make: () => T): T {
    this.touched.add(name);
    this.changed();
    return this.look(name, make) as T;
  }

  /** For those who only look at it: it is not saved for that. */
  look<T extends object>(name: string, make: () => T): Readonly<T> {
    if (!Object.hasOwn(this.slices, name)) this.slices[name] = this.load(name) ?? make();
    return this.slices[name] as T;
  }
}
