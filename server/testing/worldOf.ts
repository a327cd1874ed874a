import Database from 'libsql';
import type { Player } from '../core/Player';
import { WorldSlices } from '../core/WorldSlices';
import { Standings } from '../core/Standings';

/** The part of a server that request handlers use, for players who are in no database. */
export function worldOf(players: () => Player[], now: () => number = () => 0) {
  const standings = new Standings(new Database(':memory:'), () => {
    for (const player of players()) standings.updatePlayer(player);
  });
  standings.now = now;
  return {
    openedAt: 0,
    lords: 0,
    editions: [] as number[],
    standings,
    world: new WorldSlices(),
    pushTo: () => {},
    pushToAll: () => {},
    report(error: unknown): void {
      throw error;
    },
    playerByUid: (uid: number) => players().find((player) => player.uid === uid) ?? null,
  };
}
