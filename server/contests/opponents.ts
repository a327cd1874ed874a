import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { POWER_RANKING } from '../core/Standings';
import { findComputerPlayer } from '../lords/lords';
import { attributesOf, POWER } from '../player/attributes';

const LORDS = 12;
const STRONGEST = 100;

/** How far apart two are, whoever of them is the stronger one. */
export const powerGap = (lord: Player, strength: number): number =>
  Math.abs(Math.log(attributesOf(lord)[POWER] / strength));

/**
 * Opponents for whom a contest has found none, as in small worlds and on the first morning: some of the world's lords and the
 * strongest players, those first who are about as strong.
 */
export function otherOpponents(
  { server, player }: Context,
  strength: number,
  fits: (lord: Player) => boolean,
): Player[] {
  const lords = Array.from({ length: LORDS }, () => findComputerPlayer(server, Math.random, fits));
  const strongest = server.standings.top(POWER_RANKING, STRONGEST).map(({ uid }) => server.playerByUid(uid));
  return [...new Set([...lords, ...strongest])]
    .filter((one): one is Player => !!one && one.uid !== player.uid && fits(one))
    .sort((a, b) => powerGap(a, strength) - powerGap(b, strength));
}
