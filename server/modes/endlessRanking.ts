import { DAY } from '../../src/core/day';
import { nameRow } from '../battle/contestants';
import { rankBy } from '../core/Standings';
import { on } from '../core/handlers';
import { memoize, table } from '../core/tables';
import { translate } from '../core/translation';
import { addHabit } from '../lords/lords';
import { LEVEL, attributesOf } from '../player/attributes';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { endlessTrialOf } from './endlessClimb';

// The ranking of the endless trial, by the highest stage that players have ever passed. Computer players are ranked too.

export const ENDLESS_RANKING = 501;

/** What the ranking stores of a player for `trialInfo`. */
export interface Shown {
  name: string;
  icon: number;
}

rankBy(ENDLESS_RANKING, (player) => {
  const { high } = endlessTrialOf(player);
  const { name, icon } = profileOf(player);
  return high ? { score: [high], shown: { name, icon } satisfies Shown, name } : null;
});

const PRIZES = 19;

prizeFor({ ranking: ENDLESS_RANKING, awards: PRIZES, name: translate('Endless Trial'), days: 1 });

on('ProtoCampaign_CampaignEndlessRankReq', ({ count }, { server, player }) => ({
  ownRank: server.standings.of(ENDLESS_RANKING, player.uid)?.rank ?? 0,
  allRank: server.standings
    .top(ENDLESS_RANKING, Math.min(count, 100))
    .map(({ uid, score: [record] }, ranking) => ({ ranking, highPass: record, ...nameRow(server, uid) })),
}));

/** Number of stages that a player level allows. */
const stagesAt = memoize(
  (level: number) => [...table('FB_SHILIAN').values()].filter(({ fblv }) => fblv <= level).length,
);

/** Computer players reach 60 to 100 % of the stages that their level allows. */
addHabit(DAY, (lord, { random }) => {
  const climb = endlessTrialOf(lord);
  climb.high = Math.max(climb.high, Math.floor(stagesAt(attributesOf(lord)[LEVEL]) * (0.6 + 0.4 * random())));
  climb.now = climb.high + 1;
});
