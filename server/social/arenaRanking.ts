import { UNRANKED } from '../../src/pvp/arena/arenaRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { climberOf } from '../contests/climber';
import { laddersOf } from '../contests/ladder';
import type { Context } from '../core/Context';
import { POWER_RANKING } from '../core/Standings';
import type { Place } from './rankingRules';

export const ARENA = 701;

/**
 * The ranking of the arena. The arena has several stages, each with its own ladder of players: the ranking shows the
 * ladder on which the player is. If he has no place on it yet, he is shown after its end.
 */
export function arenaRanking(
  { server, player }: Context,
  maxCount: number,
): Init<Messages['ProtoActivity.TemplateRanks']> {
  const { stage } = climberOf(player);
  const { places: ladder } = laddersOf(server)[stage - 1];
  const firstUids = ladder.slice(0, maxCount);
  // The power ranking contains the names, pictures and levels of all players.
  const powerEntries = server.standings.among(POWER_RANKING, [...firstUids, player.uid]);
  const placeOf = (uid: number, rank: number): Place => ({
    ...(powerEntries.get(uid)?.shown as Place),
    rank,
    // The client reads the stage after the comma.
    addData: `0,${stage}`,
  });
  const ownRank = ladder.indexOf(player.uid) + 1;
  return {
    type: ARENA,
    templateRank: firstUids.map((uid, i) => placeOf(uid, i + 1)),
    own: placeOf(player.uid, ownRank || UNRANKED),
  };
}
