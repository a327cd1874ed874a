export interface PlayerRecord {
  uid: number;
  account: string;
  created: number;
  slices: Record<string, unknown>;
}

/** One account's state. Each feature keeps its own slice, made when it is first asked for. */
export class Player {
  constructor(
    readonly record: PlayerRecord,
    private readonly changed: () => void,
  ) {}

  get uid(): number {
    return this.record.uid;
  }

  /** The feature changes the slice in place; it is saved after the request. */
  slice<T extends object>(name: string, make: (player: Player) => T): T {
    const { slices } = this.record;
    if (!Object.hasOwn(slices, name)) slices[name] = make(this);
    return slices[name] as T;
  }

  save(): void {
    this.changed();
  }
}
