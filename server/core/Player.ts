import { Slices } from './Slices';

export interface PlayerRecord {
  uid: number;
  account: string;
  created: number;
  slices: Record<string, unknown>;
}

/** One account's state. Each feature keeps its own slice, made when it is first asked for, and changes it in place. */
export class Player extends Slices {
  constructor(
    readonly record: PlayerRecord,
    changed?: (player: Player) => void,
    load?: (name: string) => unknown,
  ) {
    super(record.slices, changed, load);
  }

  get uid(): number {
    return this.record.uid;
  }
}
