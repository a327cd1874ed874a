import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { POWER_RANKING } from '../core/Standings';
import { findComputerPlayer } from '../lords/computerPlayers';
import { attributesOf, POWER } from '../player/attributes';

const COMPUTER_PLAYERS = 12;
const STRONGEST_PLAYERS = 100;

/**
 * How much the player's power differs from `strength`: 0 if both are equal. Twice the strength and half the strength
 * give the same value.
 */
export const powerGap = (player: Player, strength: number): number =>
  Math.abs(Math.log(attributesOf(player)[POWER] / strength));

/**
 * Finds opponents for a contest that has too few, as in small worlds and on the first morning. They are computer
 * players and the strongest players, sorted by how close their power is to `strength`.
 */
export function otherOpponents(
  { server, player }: Context,
  strength: number,
  isAllowed: (computerPlayer: Player) => boolean,
): Player[] {
  const computerPlayers = Array.from({ length: COMPUTER_PLAYERS }, () =>
    findComputerPlayer(server, Math.random, isAllowed),
  );
  const strongest = server.standings.top(POWER_RANKING, STRONGEST_PLAYERS).map(({ uid }) => server.playerByUid(uid));
  return [...new Set([...computerPlayers, ...strongest])]
    .filter((candidate): candidate is Player => !!candidate && candidate.uid !== player.uid && isAllowed(candidate))
    .sort((a, b) => powerGap(a, strength) - powerGap(b, strength));
}
