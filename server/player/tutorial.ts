import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { table } from '../core/tables';

const FIRST_STEP = 0;
/** The value of `step` for players without a tutorial. */
const NO_STEP = -1;

const lastSteps = () => [...table('GUIDE').values()].filter(({ next }) => next === -1).map(({ step }) => step);

/** The player's progress in the tutorial. */
export function tutorialOf(player: Player, server: Pick<GameServer, 'tutorial'>) {
  return player.slice('tutorial', () => ({
    /** The last saved step. */
    step: server.tutorial ? FIRST_STEP : NO_STEP,
    /** Without the tutorial, all lessons count as done, so none appears later. */
    done: server.tutorial ? [] : lastSteps(),
    /** Whether the player has chosen a name. The first choice is free. */
    named: !server.tutorial,
  }));
}
