import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { LIMITED_HERO_IN_SENIOR } from '../../src/core/PlatformType';
import { Text } from '../../src/core/texts';
import { poolOfKind, POOL_KINDS } from '../../src/recruit/poolRules';
import { wishText } from '../../src/recruit/savedWishes';
import { BOX_OF_SLOT } from '../../src/recruit/wishBoxes';
import { PubTab } from '../../src/recruit/PubTab';
import { isRunning, runningActivities } from '../activities/schedule';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import { heroById } from '../heroes/heroes';
import { troopsOf } from '../troops/troops';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { poolPlayer, recruitLevel, recruitsOf } from './recruits';
import { drawOne } from './draws';
import { profileOf } from '../player/profile';
import { give, HERO, parseRewards, TROOP } from '../player/rewards';
import { drawFromCall } from './heroCall';
import { countClearedCities } from '../campaign/campaign';

// The pools (lists of heroes, troop types and items) from which players recruit: when they are open, draws from them,
// and what clients show of them.

export const DRAWS_OF_TEN = 10;

/** The pool to which the hero call adds the featured hero. */
const poolOfCall = (player: Player): PubTab =>
  LIMITED_HERO_IN_SENIOR.includes(String(profileOf(player).edition)) ? PubTab.Senior : PubTab.HERORECUIT;
export const WITH_WISHES = Object.keys(BOX_OF_SLOT).map(Number) as PubTab[];

export const poolPlayerOf = (player: Player) => poolPlayer(player, countClearedCities(player));

export const eventOfPool = (context: Context, type: ActivityDefineType) =>
  runningActivities(context, (define) => define.type === type).find((run) => isRunning(run, context.now));

/** Functions that open a pool when the player reaches their level. */
const FUNCTIONS: Partial<Record<PubTab, FunctionManageIdx>> = {
  [PubTab.Senior]: FunctionManageIdx.HOME_PUB,
  [PubTab.Normal]: FunctionManageIdx.HOME_PUB,
  [PubTab.God]: FunctionManageIdx.HOME_PUB_GOD,
  [PubTab.Army_Normal]: FunctionManageIdx.PUB_ARMY_NORMAL,
  [PubTab.Army_Senior]: FunctionManageIdx.PUB_ARMY_SENIOR,
};
/** Events during which a pool is open. All other pools are always open. */
const EVENTS: Partial<Record<PubTab, ActivityDefineType>> = {
  [PubTab.God]: ActivityDefineType.PUB_GOD,
  [PubTab.HERORECUIT]: ActivityDefineType.HERORECUIT,
};

/**
 * Returns the pool (list of heroes, troop types and items) with the number `type` from a request. Refuses if the pool
 * is not open for the player. The common and the cross-server pool have requests of their own.
 */
export function needPool(context: Context, type: number): PubTab {
  const tab = poolOfKind(type);
  need(tab !== undefined && tab !== PubTab.Normal && tab !== PubTab.CROSS_SERVER);
  const functionId = FUNCTIONS[tab];
  need(functionId === undefined || isOpen(context.player, functionId), Text.NOT_OPEN);
  const event = EVENTS[tab];
  need(event === undefined || eventOfPool(context, event), Text.IS_OVER);
  return tab;
}

/**
 * Recruits `count` times from a pool (list of heroes, troop types and items), gives the results and returns them for
 * the reply. A hero or troop type that the player already has is converted into souls. `heroSet` chooses the heroes of
 * a pool that changes with the season.
 */
export function drawAndGive(context: Context, tab: PubTab, count: number, heroSet?: number) {
  const { player } = context;
  // During a hero call (an event), one of the pools also contains the featured hero, whom each draw can bring.
  const featuredHero = tab === poolOfCall(player) ? drawFromCall(context, count) : 0;
  const options = { featured: featuredHero, isSingleDraw: count === 1, heroSet };
  return Array.from({ length: count }, () => {
    const reward = drawOne(player, tab, poolPlayerOf(player), options);
    const [{ type, id, count: itemNum }] = parseRewards(reward);
    const ownsHero = type === HERO && !!heroById(player, id);
    const ownsTroop = type === TROOP && !!troopsOf(player)[id];
    give(context, reward);
    return { itemType: type, itemId: id, itemNum, owned: Number(ownsHero || ownsTroop) };
  });
}

/** The player's recruit level, and up to which level he has claimed its rewards. */
export function levelInfo(player: Player) {
  const { freeLevel, paidLevel, count } = recruitsOf(player);
  return { level: recruitLevel(player), freeLevel, paidLevel, recruitCount: BigInt(count) };
}

export const wishesOf = (player: Player, tab: PubTab) => ({
  type: POOL_KINDS[tab],
  wishHeroStr: wishText(recruitsOf(player).wishes[tab] ?? []),
});

/**
 * How often the player has recruited from each pool that costs tokens or gold, and when the senior pool is free again
 * (`oneGoldRecoverTimestamp`).
 */
export function goldDraws({ player, now }: Context) {
  const { totals, freeAt } = recruitsOf(player);
  const drawsFrom = (tab: PubTab) => totals[tab] ?? 0;
  return {
    goldRecruitTotalTimes: drawsFrom(PubTab.Senior),
    oneGoldRecoverTimestamp: BigInt(freeAt[PubTab.Senior] ?? 0),
    // 1 if the player has bought a token today: only the first one is cheaper.
    dayOneGoldRecruitTimes: dailyCountsOf(player, now).firstToken ?? 0,
    // The client reads both fields for the pool of the gods.
    sjRecruitTimes: drawsFrom(PubTab.God),
    sjRecruitTotalTimes: drawsFrom(PubTab.God),
    limitHeroRecruitTotalTimes: drawsFrom(PubTab.HERORECUIT),
    goldArmyRecruitTotalTimes: drawsFrom(PubTab.Army_Senior),
    goldCommArmyRecruitTotalTimes: drawsFrom(PubTab.Army_Normal),
  };
}

/** State of the common pool. */
export function commonDraws({ player, now }: Context) {
  const { totals, freeAt } = recruitsOf(player);
  return {
    recruitRecoverTimestamp: BigInt(freeAt[PubTab.Normal] ?? 0),
    recruitFreeTimes: dailyCountsOf(player, now).freeRecruits ?? 0,
    recruitTotalTimes: totals[PubTab.Normal] ?? 0,
  };
}

export const recruitInfo = (context: Context) => ({
  ...goldDraws(context),
  ...commonDraws(context),
  sjInfo: recruitsOf(context.player).optional,
});
