import type { Context } from '../core/Context';
import type { Player } from '../core/Player';
import { dailyCountsOf } from '../core/daily';
import { PAGE } from '../../src/pve/endlessTrial/endlessRules';
import { on } from '../core/handlers';
import { DAY } from '../../src/core/day';
import { nameRow } from '../battle/contestants';
import { rankBy } from '../core/Standings';
import { memoize, table } from '../core/tables';
import { translate } from '../core/translation';
import { addHabit } from '../lords/lords';
import { LEVEL, attributesOf } from '../player/attributes';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';

// A player's climb in the endless trial, and the ranking of all players.

/** A player's climb through the stages, which begins again after a reset. */
export interface Climb {
  /** Highest stage ever passed. */
  high: number;
  /** Next stage of the present climb. */
  now: number;
  /** Ids of the treasuries that the player has opened. */
  boxes: number[];
  /** The player's power when he last passed a battle stage for the first time. */
  power: number;
  /** The elite stages that the player has won, in their order. `taken`: whether he has claimed the first reward. */
  elites: { stars: number; taken: boolean }[];
}

export const endlessTrialOf = (player: Player): Climb =>
  player.slice('endlessTrial', () => ({ high: 0, now: 1, boxes: [], power: 0, elites: [] }));

/** Name of the daily counter of resets. */
export const RESETS_COUNTER = 'endlessResets';

/** How often the player has begun again today. */
export const resetsUsed = ({ player, now }: Context) => dailyCountsOf(player, now)[RESETS_COUNTER] ?? 0;

// The climb for clients

on('ProtoCampaign_CampaignEndlessInfoReq', (_request, context) => trialInfo(context));

export const sendInfo = (context: Context) => context.push('ProtoCampaign_CampaignEndlessInfoReq', trialInfo(context));

/** The client receives at most this many other players, whose records are at most this many stages ahead. */
const MOST_PLAYERS_AHEAD = 2 * PAGE;
const STAGES_SHOWN_AHEAD = 2 * PAGE;

/** The player's climb for the client, with players a little ahead of him, whom it shows beside their stages. */
export function trialInfo(context: Context) {
  const { player, server } = context;
  const { high: record, now: nextStage, boxes: openedTreasuries, power: powerAtRecord } = endlessTrialOf(player);
  const playersAhead = server.standings
    .within(ENDLESS_RANKING, record, record + STAGES_SHOWN_AHEAD, MOST_PLAYERS_AHEAD)
    .filter(({ uid }) => uid !== player.uid);
  return {
    highPass: record,
    nowPass: nextStage,
    rewards: openedTreasuries.join(','),
    resetTimes: resetsUsed(context),
    endlessPassInfo: playersAhead.map(({ uid, score: [recordOfOther], shown: nameAndIcon }) => ({
      playerUid: uid,
      nowPass: recordOfOther + 1,
      ...(nameAndIcon as Shown),
    })),
    lastPassPower: powerAtRecord,
  };
}

// The ranking, by the highest stage that players have ever passed

const ENDLESS_RANKING = 501;

/** What the ranking stores of a player for `trialInfo`. */
interface Shown {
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
addHabit(DAY, (computerPlayer, { random }) => {
  const climb = endlessTrialOf(computerPlayer);
  climb.high = Math.max(climb.high, Math.floor(stagesAt(attributesOf(computerPlayer)[LEVEL]) * (0.6 + 0.4 * random())));
  climb.now = climb.high + 1;
});
