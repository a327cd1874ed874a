import { Slices } from './Slices';

export interface PlayerRecord {
  uid: number;
  account: string;
  created: number;
  slices: Record<string, unknown>;
}

/**
 * The state of one account. Each feature has its own part of it, a slice, which is created when the feature first
 * requests it.
 */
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
