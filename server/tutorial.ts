import type { GameServer } from './GameServer';
import type { Player } from './Player';

const BEGINNING = 0;
/** No step: there is nothing to go on with. */
const OVER = -1;

/** How far the tutorial has led a player. */
export function tutorial(player: Player, server: Pick<GameServer, 'tutorial'>) {
  return player.slice('tutorial', () => ({
    /** The last save point. */
    step: server.tutorial ? BEGINNING : OVER,
    done: [] as number[],
    /** The first name costs nothing. */
    named: !server.tutorial,
  }));
}
