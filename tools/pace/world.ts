import type { GameServer } from '../../server/core/GameServer';
import { startServer } from '../../server/main';
import { DAY, HOUR } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { CAREFUL, LAZY, Bot, USUAL } from './Bot';

const FIRST_UID = 1001;

export interface World {
  server: GameServer;
  /** A careful, a usual and a lazy player. */
  bots: Bot[];
  /** Sets the clock of the server. Days and hours count from 0. */
  goTo(day: number, hour: number): void;
}

/**
 * Starts a world with its own random numbers and clock. The same seed always gives the same course, so that differences
 * show the effect of a change in the game.
 */
export async function openWorld(seed: number): Promise<World> {
  Math.random = seeded(seed);
  let moment = 0;
  // Every call returns a new time. Two battles at the same time would be identical.
  Date.now = () => ++moment;
  const server = await startServer({ tutorial: true });
  // The server adds `clockOffset` to the time of `Date.now`.
  const goTo = (day: number, hour: number) =>
    void (server.clockOffset = server.openedAt + day * DAY + hour * HOUR - Date.now() / 1000);
  goTo(0, 0);
  const bots = [CAREFUL, USUAL, LAZY].map(
    (habits, i) => new Bot(server, server.addComputerPlayer(FIRST_UID + i), habits),
  );
  return { server, bots, goTo };
}
