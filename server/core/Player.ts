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

/** Returns a player who must exist, such as a member of a legion. */
export function existingPlayer(server: { playerByUid(uid: number): Player | null }, uid: number): Player {
  const player = server.playerByUid(uid);
  if (!player) throw new Error(`there is no player ${uid}`);
  return player;
}
