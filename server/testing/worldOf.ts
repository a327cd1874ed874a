import Database from 'libsql';
import type { RequestName } from '../../src/proto/Proto';
import type { GameServer } from '../core/GameServer';
import { lastMomentBefore } from '../core/periodEnds';
import type { Player } from '../core/Player';
import { Standings } from '../core/Standings';
import { WorldSlices } from '../core/WorldSlices';

/** A server whose fields a test may set. A real server computes many of them, such as its clock `now`. */
export type TestServer = GameServer & { -readonly [Field in keyof GameServer]: GameServer[Field] };

interface Listener {
  player: Player;
  push: (name: RequestName, body: any) => void;
}

/** Parts of a server. Pushes have a body of type `any`, since each of them has its own type. */
export interface ServerParts extends Partial<Omit<GameServer, 'everyone' | 'pushTo' | 'pushToAll'>> {
  everyone?: Iterable<Listener>;
  pushTo?: (listeners: Listener[], name: RequestName, body: any) => void;
  pushToAll?: (name: RequestName, body: any) => void;
}

/**
 * Creates the part of a server that request handlers use, for players who are in no database. `parts` replaces the
 * defaults. Its getters stay getters.
 */
export function worldOf(players: () => Player[], parts: ServerParts = {}): TestServer {
  const standings = new Standings(new Database(':memory:'), () => {
    for (const player of players()) standings.updatePlayer(player);
  });
  const defaults = {
    now: 0,
    openedAt: 0,
    nextPeriodEnd: Infinity,
    computerPlayers: 0,
    editions: [],
    standings,
    world: new WorldSlices(),
    everyone: [],
    pushTo: () => {},
    pushToAll: () => {},
    report(error: unknown): void {
      throw error;
    },
    playerByUid: (uid: number) => players().find((player) => player.uid === uid) ?? null,
  } satisfies ServerParts;
  const server = Object.defineProperties(defaults, Object.getOwnPropertyDescriptors(parts)) as unknown as TestServer;
  standings.now = () => Math.min(server.now, lastMomentBefore(server.nextPeriodEnd));
  return server;
}
