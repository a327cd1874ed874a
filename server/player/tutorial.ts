import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { table } from '../core/tables';

const BEGINNING = 0;
/** No step: there is nothing to go on with. */
const OVER = -1;

const lastSteps = () => [...table('GUIDE').values()].filter(({ next }) => next === -1).map(({ step }) => step);

/** How far the tutorial has led a player. */
export function tutorialOf(player: Player, server: Pick<GameServer, 'tutorial'>) {
  return player.slice('tutorial', () => ({
    /** The last save point. */
    step: server.tutorial ? BEGINNING : OVER,
    /** Without a tutorial no lesson comes either. */
    done: server.tutorial ? [] : lastSteps(),
    /** The first name costs nothing. */
    named: !server.tutorial,
  }));
}
