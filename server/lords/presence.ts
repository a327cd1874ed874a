import { DAY, HOUR, MINUTE } from '../../src/core/day';
import type { GameServer } from '../core/GameServer';

const SIMULATION = 'lords';
/** A new world begins with one simulated day, so that its rankings are not empty for the first player. */
const newSimulation = ({ now }: GameServer) => ({ count: 0, minute: Math.floor((now - DAY) / MINUTE) });

/** The number of computer players created so far, and the last minute that was simulated. */
export const simulationOf = (server: GameServer) => server.world.slice(SIMULATION, () => newSimulation(server));

/**
 * Whether all computer players exist and have been simulated up to now. Values that are computed from them only once,
 * such as the health of a boss, must wait for this: a new world begins without computer players, and after a stop of
 * the server they first have their old state.
 */
export function computerPlayersReady(server: GameServer): boolean {
  const { count, minute } = server.world.look(SIMULATION, () => newSimulation(server));
  return !server.computerPlayers || (count >= server.computerPlayers && minute * MINUTE > server.now - HOUR);
}

/**
 * The health of a shared opponent, such as a boss, until the computer players are ready and it can be computed. Players
 * cannot do so much damage before that.
 */
export const UNMEASURED_HEALTH = 1e12;
