import type { RequestName } from '../../src/proto/Proto';
import type { GameServer } from '../core/GameServer';
import { membershipOf } from '../legion/legions';
import { profileOf } from '../player/profile';
import { type Contestant, ranking, type Round } from './quizRound';

// What the contestants of a quiz receive: each other's positions, and the ranking.

const LEADERS_SHOWN = 3;
/** Kinds of rankings that are sent to clients. */
const WHOLE_RANKING = 0;
const SHORT_RANKING = 1;

/** The ranking, or only its leaders, with the place and points of the player who receives it. */
export function rankingFor(round: Round, uid: number, { onlyLeaders = false } = {}) {
  const ranks = ranking(round);
  const ownIndex = ranks.findIndex(({ player }) => player.uid === uid);
  return {
    ranks: ranks.slice(0, onlyLeaders ? LEADERS_SHOWN : undefined).map(({ player, points }) => ({
      playerUid: player.uid,
      name: profileOf(player).name,
      defId: profileOf(player).icon,
      point: points,
      factionId: membershipOf(player).legion,
    })),
    rank: ownIndex + 1,
    point: ranks[ownIndex]?.points ?? 0,
    type: onlyLeaders ? SHORT_RANKING : WHOLE_RANKING,
  };
}

/** Connections of all players who are in the quiz now. */
export const connectionsIn = (server: GameServer, { contestants }: Round) =>
  [...server.everyone].filter(({ player }) => player && contestants.get(player.uid)?.isHere);

export function pushToContestants<N extends RequestName>(
  server: GameServer,
  round: Round,
  name: N,
  body: object,
): void {
  for (const connection of connectionsIn(server, round)) connection.push(name, body);
}

export const playerRecord = ({ player, pos }: Contestant) => ({
  playerUid: player.uid,
  name: profileOf(player).name,
  defId: profileOf(player).icon,
  pos,
});
