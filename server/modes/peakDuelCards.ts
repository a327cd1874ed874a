import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { Period, periodAt } from '../../src/pve/challengeTasks/challengeRules';
import { CARDS, isDuelOpen, ratedReward, rateCost, refreshCost } from '../../src/pve/peakDuel/duelRules';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { isOpen } from '../player/functions';
import { heroById, heroRows } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { fairPower } from '../player/powers';
import { ofPeriod } from '../core/records';
import { need } from '../core/Refusal';
import { existingRow, type Row, table } from '../core/tables';
import { translate } from '../core/translation';

// What a player has done in the peak duels (`Duels`), today's heroes, and their opponents.
//
// Each day the player gets a few cards. Each card lets one hero fight today. A hero has a ladder, a row of
// `FB_DIANFENG` that lists his duels from the easiest to the hardest.

/** What a player has done in the peak duels, in which one hero fights another. */
interface Duels {
  day: number;
  /** The heroes who can fight today. `done`: the hero has won his duel. */
  cards: Card[];
  /** Number of levels ever won, by hero id. */
  won: Record<string, number>;
  refreshes: number;
  /** Stars won today. They decide the reward of the day. */
  stars: number;
  /** Factor on the reward of the day. */
  rate: number;
  /** How often the player has raised the rate today. */
  rates: number;
  /** Whether the player has claimed the reward of the day. */
  taken: boolean;
}

export interface Card {
  heroId: number;
  done: boolean;
}

/** The player's duels. On a new day he gets new cards, and unclaimed rewards of the last day by mail. */
export const duelsOf = ofPeriod<Duels>({
  name: 'peakDuel',
  periodField: 'day',
  currentPeriod: ({ now }) => gameDay(now),
  resetFields: ({ player }, { won = {} }) => ({
    won,
    cards: drawCards(player),
    refreshes: 0,
    stars: 0,
    rate: 1,
    rates: 0,
    taken: false,
  }),
  unclaimedRewards: (_place, last) => ({
    [translate('Peak Duel')]: last.stars && !last.taken ? [rewardOfDay(last)] : [],
  }),
});

export const rewardOfDay = ({ stars, rate }: Duels): string => {
  const rewardsByStars = [...table('FB_DIANFENG_REWARDS').values()];
  return ratedReward(rewardsByStars[Math.min(stars, rewardsByStars.length - 1)].InstStr, rate);
};

/** Stars that a player has won this week, for the ranking. */
export function weekStars(player: Player, now: number): { week: number; stars: number } {
  const weekly = player.slice('duelStars', () => ({ week: 0, stars: 0 }));
  const week = periodAt(Period.WEEK, now);
  // `now` can also lie in an earlier week: after a stop of the server, computer players act for the past time as well.
  // Their stars then count for the present week.
  const isNewWeek = week > weekly.week;
  if (isNewWeek) Object.assign(weekly, { week, stars: 0 });
  return weekly;
}

// Today's heroes

/** Chooses the heroes who can fight today, one for each card. Heroes that the player owns are more likely. */
export function drawCards(player: Player): Card[] {
  return [...table('FB_DIANFENG').values()]
    .map(({ id }) => ({ heroId: id, order: Math.random() + (heroById(player, id) ? 0 : 0.7) }))
    .sort((a, b) => a.order - b.order)
    .slice(0, CARDS)
    .map(({ heroId }) => ({ heroId, done: false }));
}

/**
 * Returns the hero for this duel, with his card and his ladder. Refuses if the player does not have him, if he cannot
 * fight today or has already won, and if duels are closed.
 */
export function needCard(context: Context, duelId: number) {
  const { player, now } = context;
  need(isOpen(player, FunctionManageIdx.INSTANCE_DFDJ) && isDuelOpen(now), Text.NOT_OPEN);
  const card = duelsOf(context).cards.find(
    ({ heroId, done }) => !done && hasDuel(existingRow('FB_DIANFENG', heroId), duelId),
  );
  const hero = card && heroById(player, card.heroId);
  need(hero);
  return { card, hero, ladder: existingRow('FB_DIANFENG', card.heroId) };
}

// Ladders and opponents

/** The duels of a hero, from the easiest to the hardest. */
export type Ladder = Row<'FB_DIANFENG'>;

const duelIdsOf = ({ InstStr }: Ladder): string[] => splitList(InstStr);

/** Index of a duel in its ladder. */
export const placeOf = (ladder: Ladder, duelId: number): number => duelIdsOf(ladder).indexOf(String(duelId));

const hasDuel = (ladder: Ladder, duelId: number): boolean => placeOf(ladder, duelId) >= 0;

export const ladderWith = (duelId: number): Ladder =>
  [...table('FB_DIANFENG').values()].find((ladder) => hasDuel(ladder, duelId))!;

/** Power of an opponent as a share of `fairPower`, which is that of a team of five heroes. */
const SINGLE_HERO_SHARE = 0.17;

/** The opponent in a duel, the same for all players. */
export function opponentOf(ladder: Ladder, duelId: number): { heroId: number; power: number; level: number } {
  const otherHeroes = heroRows().filter(({ id }) => id !== ladder.id);
  // The column has the player level for each duel.
  const level = Number(splitList(ladder.fblv)[placeOf(ladder, duelId)]);
  return {
    heroId: otherHeroes[(duelId * 7) % otherHeroes.length].id,
    power: Math.round(fairPower(level) * SINGLE_HERO_SHARE),
    level,
  };
}

// The duels for clients

/** Today's heroes with their opponents, for the client. */
export function duelInfo(context: Context) {
  const duels = duelsOf(context);
  return {
    infos: duels.cards.map(({ heroId, done }) => ({
      heroDefId: heroId,
      state: Number(done),
      checkPoint: duels.won[heroId] ?? 0,
      data: opponentTexts(existingRow('FB_DIANFENG', heroId)),
    })),
    refreshCost: refreshCost(duels.refreshes),
    giftState: Number(duels.taken),
    victoryTimes: duels.cards.filter(({ done }) => done).length,
    refreshTimes: duels.refreshes,
  };
}

/** The opponent of each duel as "hero_power", by the id of the duel. */
const opponentTexts = (ladder: Ladder): Record<string, string> =>
  Object.fromEntries(
    duelIdsOf(ladder).map((duelId) => {
      const { heroId, power } = opponentOf(ladder, Number(duelId));
      return [duelId, `${heroId}_${power}`];
    }),
  );

export const sendInfo = (context: Context) => context.push('ProtoDianFeng_DianFengGetInfoReq', duelInfo(context));

/** The player's stars of today, the factor on the reward of the day, and the price for raising it. */
export const awardInfo = (context: Context) => {
  const { stars, rate, rates } = duelsOf(context);
  return { starTotalNum: stars, rate, refreshCost: rateCost(rates) };
};
