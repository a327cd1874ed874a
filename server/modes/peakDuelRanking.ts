import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { DAY } from '../../src/core/day';
import { Period, periodAt } from '../../src/pve/challengeTasks/challengeRules';
import type { Context } from '../core/Context';
import { rankBy } from '../core/Standings';
import { on } from '../core/handlers';
import { translate } from '../core/translation';
import { existingPlayer } from '../core/Player';
import { legionOf } from '../legion/legions';
import { addHabit } from '../lords/lords';
import { isOpen } from '../player/functions';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { weekStars } from './peakDuelCards';

// The ranking of the peak duels, by the stars that players have won in this week. Computer players are ranked too.

const DUEL_RANKING = 505;

/** Players with stars from this week rank above those with older stars. */
rankBy(DUEL_RANKING, (player, now) => {
  const { week, stars } = weekStars(player, now);
  const { name, icon } = profileOf(player);
  return stars ? { score: [week, stars], shown: { name, icon }, name } : null;
});

const PRIZES = 41;

prizeFor({
  ranking: DUEL_RANKING,
  awards: PRIZES,
  name: translate('Peak Duel'),
  days: 7,
  counts: ([week], now) => week === periodAt(Period.WEEK, now),
});

const MOST_RANKED = 100;

on('ProtoDianFeng_DianFengRankInfoReq', (_request, context) => {
  const { standings } = context.server;
  const thisWeek = periodAt(Period.WEEK, context.now);
  const ownPlace = standings.of(DUEL_RANKING, context.player.uid);
  const [ownWeek, ownStars] = ownPlace?.score ?? [];
  return {
    infos: standings
      .top(DUEL_RANKING, MOST_RANKED)
      .filter(({ score: [week] }) => week === thisWeek)
      .map(({ uid, score: [, stars] }, i) => rankingRecord(context, uid, i + 1, stars)),
    selfInfo:
      ownPlace && ownWeek === thisWeek ? rankingRecord(context, ownPlace.uid, ownPlace.rank, ownStars) : undefined,
  };
});

/** A player in the ranking of the week, for the client. */
function rankingRecord({ server }: Context, uid: number, rank: number, stars: number) {
  const player = existingPlayer(server, uid);
  const { name, icon } = profileOf(player);
  return {
    playerUid: uid,
    playerName: name,
    starNum: stars,
    rank,
    photo: String(icon),
    factionUid: legionOf({ server, player })?.uid ?? 0,
  };
}

/** Computer players win up to 12 stars a day. */
addHabit(DAY, (computerPlayer, { now, random }) => {
  if (isOpen(computerPlayer, FunctionManageIdx.INSTANCE_DFDJ))
    weekStars(computerPlayer, now).stars += Math.floor(13 * random());
});
