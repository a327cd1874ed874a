import { Slices } from './Slices';

export interface PlayerRecord {
  uid: number;
  account: string;
  created: number;
  slices: Record<string, unknown>;
}

/** One account's state. Each feature keeps its own slice, made when it is first asked for, and changes it in place. */
export class Player {
  private readonly state: Slices;

  constructor(
    readonly record: PlayerRecord,
    private readonly changed: (player: Player) => void = () => {},
    load?: (name: string) => unknown,
  ) {
    this.state = new Slices(record.slices, () => changed(this), load);
  }

  get uid(): number {
    return this.record.uid;
  }

  get touched(): Set<string> {
    return this.state.touched;
  }

  slice<T extends object>(name: string, make: (player: Player) => T): T {
    return this.state.slice(name, () => make(this));
  }

  /** For those who only look at it: it is not saved for that. */
  look<T extends object>(name: string, make: (player: Player) => T): Readonly<T> {
    return this.state.look(name, () => make(this));
  }

  /** Only for changes that come later than the call that asked for the slice. */
  save(): void {
    for (const name of Object.keys(this.record.slices)) this.touched.add(name);
    this.changed(this);
  }
}
