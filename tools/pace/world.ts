import type { GameServer } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { DAY, HOUR } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { CAREFUL, LAZY, Lord, USUAL } from './Lord';

const FIRST_UID = 1001;

export interface World {
  server: GameServer;
  /** A careful, a usual and a lazy one. */
  lords: Lord[];
  /** Both count from 0. */
  goTo(day: number, hour: number): void;
}

/** Chance and clock are its own: the same luck always brings the same, so that only what was changed makes a difference. */
export async function openWorld(luck: number): Promise<World> {
  Math.random = seeded(luck);
  let moment = 0;
  // Nothing happens twice at one moment: that would be the same battle again.
  Date.now = () => ++moment;
  const server = await startServer({ tutorial: true });
  const goTo = (day: number, hour: number) =>
    void (server.clockOffset = server.openedAt + day * DAY + hour * HOUR - Date.now() / 1000);
  goTo(0, 0);
  const lords = [CAREFUL, USUAL, LAZY].map(
    (habits, i) => new Lord(server, server.addComputerPlayer(FIRST_UID + i), habits),
  );
  return { server, lords, goTo };
}
