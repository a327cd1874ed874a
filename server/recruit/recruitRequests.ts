import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { LIMITED_HERO_IN_SENIOR } from '../../src/core/PlatformType';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import {
  BONUS_PER_TOKEN,
  FIRST_PRICE,
  FREE_COMMON,
  ITEM_PRICES,
  missingPrice,
  poolOfKind,
  POOL_KINDS,
  TROOP_GIFTS,
} from '../../src/recruit/poolRules';
import { readWishes, wishText } from '../../src/recruit/savedWishes';
import { BOX_OF_SLOT, wishBoxes } from '../../src/recruit/wishBoxes';
import { heroSetKey } from '../../src/recruit/poolEntries';
import { PubTab } from '../../src/recruit/PubTab';
import { isRunning, type Run, runningActivities } from '../activities/schedule';
import { type Deeds, deedsOf, onActivity } from '../activities/state';
import { sendActivityChanges } from '../activities/activityChanges';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroById } from '../heroes/heroes';
import { troopsOf } from '../troops/troops';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { choicesLeft, drawCost, poolPlayer, poolTables, recruitLevel, recruitsOf, slotsOf } from './recruits';
import { drawOne } from './draws';
import { profileOf } from '../player/profile';
import { give, HERO, ITEM, pay, parseRewards, TROOP } from '../player/rewards';
import { seasonRow } from '../core/season';
import { numberSetting, row, setting } from '../core/tables';
import { drawFromCall } from './heroCall';
import { countClearedCities } from '../campaign/campaign';

// Requests for recruiting from the pools (lists of heroes, troop types and items): draws and what they cost, wishes for
// certain heroes, and rewards for the recruit level, which rises with the draws

/** Setting with the seconds between two free draws from the common pool. */
const COMMON_WAIT = 701011;
const DRAWS_OF_TEN = 10;
const SEASON_CARDS = 2;
/** Additional reward for every hundredth time that a player recruits. */
const EXTRA_EVERY = 100;
const EXTRA_REWARD = `${ITEM}:20079:1`;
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
/** The pool to which the hero call adds the featured hero. */
const poolOfCall = (player: Player): PubTab =>
  LIMITED_HERO_IN_SENIOR.includes(String(profileOf(player).edition)) ? PubTab.Senior : PubTab.HERORECUIT;
const WITH_WISHES = Object.keys(BOX_OF_SLOT).map(Number) as PubTab[];

const poolPlayerOf = (player: Player) => poolPlayer(player, countClearedCities(player));

const eventOfPool = (context: Context, type: ActivityDefineType) =>
  runningActivities(context, (define) => define.type === type).find((run) => isRunning(run, context.now));

/**
 * Returns the pool (list of heroes, troop types and items) with the number `type` from a request. Refuses if the pool
 * is not open for the player. The common and the cross-server pool have requests of their own.
 */
function needPool(context: Context, type: number): PubTab {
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
function drawAndGive(context: Context, tab: PubTab, count: number, heroSet?: number) {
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
function levelInfo(player: Player) {
  const { freeLevel, paidLevel, count } = recruitsOf(player);
  return { level: recruitLevel(player), freeLevel, paidLevel, recruitCount: BigInt(count) };
}

const wishesOf = (player: Player, tab: PubTab) => ({
  type: POOL_KINDS[tab],
  wishHeroStr: wishText(recruitsOf(player).wishes[tab] ?? []),
});

/**
 * How often the player has recruited from each pool that costs tokens or gold, and when the senior pool is free again
 * (`oneGoldRecoverTimestamp`).
 */
function goldDraws({ player, now }: Context) {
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
function commonDraws({ player, now }: Context) {
  const { totals, freeAt } = recruitsOf(player);
  return {
    recruitRecoverTimestamp: BigInt(freeAt[PubTab.Normal] ?? 0),
    recruitFreeTimes: dailyCountsOf(player, now).freeRecruits ?? 0,
    recruitTotalTimes: totals[PubTab.Normal] ?? 0,
  };
}

const recruitInfo = (context: Context) => ({
  ...goldDraws(context),
  ...commonDraws(context),
  sjInfo: recruitsOf(context.player).optional,
});

on('ProtoHero_HeroGetRecruitInfoReq', (_request, context) => {
  for (const tab of WITH_WISHES) context.pushAfter('ProtoHero_HeroSetWishReq', wishesOf(context.player, tab));
  return recruitInfo(context);
});

/**
 * Recruits from the common pool. `recruitNum` is the number of items that the player pays, which depends on the draws.
 */
on('ProtoHero_HeroGetGenRecruitReq', ({ recruitNum }, context) => {
  const { player, now } = context;
  need(isOpen(player, FunctionManageIdx.HOME_PUB), Text.NOT_OPEN);
  const count = [DRAWS_OF_TEN, 1].find((draws) => recruitNum === parseRewards(drawCost(PubTab.Normal, draws))[0].count);
  need(count);
  const today = dailyCountsOf(player, now);
  const { freeAt } = recruitsOf(player);
  const isFree = (today.freeRecruits ?? 0) < numberSetting(FREE_COMMON) && now >= (freeAt[PubTab.Normal] ?? 0);
  if (count === 1 && isFree) {
    today.freeRecruits = (today.freeRecruits ?? 0) + 1;
    freeAt[PubTab.Normal] = Math.ceil(now) + numberSetting(COMMON_WAIT);
  } else pay(context, drawCost(PubTab.Normal, count));
  const rewardInfo = drawAndGive(context, PubTab.Normal, count);
  return { rewardInfo, ...commonDraws(context) };
});

/** Recruits once or ten times from a pool that costs tokens or gold. This raises the recruit level. */
function goldDraw(context: Context, type: number, count: 1 | typeof DRAWS_OF_TEN) {
  const { player, now } = context;
  const tab = needPool(context, type);
  const recruits = recruitsOf(player);
  const levelBefore = recruitLevel(player);

  const isFree = count === 1 && tab === PubTab.Senior && now >= (recruits.freeAt[tab] ?? 0);
  if (isFree) recruits.freeAt[tab] = Math.ceil(now) + DAY;
  else pay(context, drawCost(tab, count));

  const rewardInfo = drawAndGive(context, tab, count);
  recruits.count += count;
  const hasReachedHundred = recruits.count % EXTRA_EVERY < count;
  if (hasReachedHundred) give(context, EXTRA_REWARD);
  // Some pools also give a gift for each draw.
  const gift = tab === PubTab.Senior ? BONUS_PER_TOKEN : TROOP_GIFTS[tab];
  for (let i = 0; gift && i < count; i++) give(context, setting(gift));

  context.pushAfter('ProtoPlayer_PlayerRecruitLevelInfoReq', levelInfo(player));
  const mayHaveFulfilledWish = WITH_WISHES.includes(tab);
  // A higher recruit level changes what the pools contain. The message makes clients show them again.
  const hasNewLevel = recruitLevel(player) > levelBefore;
  if (mayHaveFulfilledWish || hasNewLevel) context.pushAfter('ProtoHero_HeroSetWishReq', wishesOf(player, tab));

  return {
    type,
    rewardInfo,
    extraRewardStr: hasReachedHundred ? EXTRA_REWARD : '',
    recruitCount: BigInt(recruits.count),
    ...goldDraws(context),
  };
}

on('ProtoHero_HeroGoldOneRecruitReq', ({ type }, context) => goldDraw(context, type, 1));
on('ProtoHero_HeroGoldTenRecruitReq', ({ type }, context) => {
  // The reply to ten draws does not have these two fields.
  const {
    oneGoldRecoverTimestamp: _free,
    dayOneGoldRecruitTimes: _day,
    ...reply
  } = goldDraw(context, type, DRAWS_OF_TEN);
  return reply;
});

// Cross-server recruiting: an event with heroes of the season

/**
 * The season and the number of its hero list (`card`) from which the event recruits. The number changes each time the
 * event returns.
 */
function cardOf({ server }: Context, { plan, start }: Run): { season: number; card: number } {
  const daysBetween = Number(splitList(plan.param)[1]) || 1;
  return {
    season: seasonRow(server).id,
    card: 1 + (Math.floor(start / (daysBetween * DAY)) % SEASON_CARDS),
  };
}

/**
 * How often the player has recruited in this event, and the time at which he can do so for free again. The first time
 * is free from the start.
 */
const drawsOf = ({ start }: Run, { counters }: Deeds) => ({ value: 0, free: Math.floor(start), ...counters });

onActivity(PanelManageIdx.PUB_DLG, {
  show(context, run, deeds) {
    if (run.define.type !== ActivityDefineType.PUB_CROSS_SERVER) return {};
    const { value, free } = drawsOf(run, deeds);
    return { counters: { ...cardOf(context, run), value, free } };
  },
});

/** Recruits once or ten times in the cross-server event. */
on('ProtoHero_HeroWgbyRecruitReq', ({ num: count }, context) => {
  const { player, now } = context;
  need(count === 1 || count === DRAWS_OF_TEN);
  const run = eventOfPool(context, ActivityDefineType.PUB_CROSS_SERVER);
  need(run, Text.IS_OVER);
  const deeds = deedsOf(player, run);
  const { counters } = deeds;
  const { value, free } = drawsOf(run, deeds);
  const mostDraws = Number(run.define.param);
  const isUnlimited = mostDraws < 0;
  need(isUnlimited || value + count <= mostDraws, Text.NONE_LEFT_FOR_YOU);

  const isFree = count === 1 && now >= free;
  if (isFree) counters.free = Math.ceil(now) + DAY;
  else pay(context, drawCost(PubTab.CROSS_SERVER, count));

  const recruits = recruitsOf(player);
  // Each event counts its own draws, which determine when the next good hero is guaranteed.
  recruits.totals[PubTab.CROSS_SERVER] = value;
  const { season, card } = cardOf(context, run);
  const rewardInfo = drawAndGive(context, PubTab.CROSS_SERVER, count, heroSetKey(season, card));

  counters.value = value + count;
  recruits.count += count;
  context.pushAfter('ProtoPlayer_PlayerRecruitLevelInfoReq', levelInfo(player));
  sendActivityChanges(context, run);
  return { rewardInfo, time: drawsOf(run, deeds).free, recruitCount: BigInt(recruits.count) };
});

/**
 * Saves the heroes or troop types that the player wishes to recruit from a pool, one in each slot. The id 0 leaves a
 * slot empty.
 */
on('ProtoHero_HeroSetWishReq', ({ type, wishHeroStr }, context) => {
  const { player } = context;
  const tab = needPool(context, type);
  const { wishes: wishesByPool } = recruitsOf(player);
  const previousWishes = wishesByPool[tab] ?? [];
  const wishes = readWishes(wishHeroStr).map(({ id }, slot) => {
    const isSameWish = previousWishes[slot]?.id === id;
    return { id, state: isSameWish ? previousWishes[slot].state : 0 };
  });

  const boxes = wishBoxes(poolTables(), poolPlayerOf(player), tab);
  need(boxes && wishes.length <= slotsOf(player, tab));
  const isInListOfSlot = (id: number, slot: number) =>
    BOX_OF_SLOT[tab]![slot].some((box) => boxes.get(box)?.includes(id));
  need(wishes.every(({ id }, slot) => !id || isInListOfSlot(id, slot)));

  const wishedIds = wishes.map(({ id }) => id).filter(Boolean);
  const isEachWishedOnce = new Set(wishedIds).size === wishedIds.length;
  const isFulfilledWishKept = previousWishes.every(
    ({ id, state: isFulfilled }, slot) => !isFulfilled || wishes[slot]?.id === id,
  );
  need(isEachWishedOnce && isFulfilledWishKept);

  wishesByPool[tab] = wishes;
  return wishesOf(player, tab);
});

/** Adds a hero permanently to the player's senior pool. Some recruit levels allow such a choice. */
on('ProtoHero_HeroOptionalHeroReq', ({ heroDefId }, { player }) => {
  const { optional } = recruitsOf(player);
  const isCandidate = poolTables().candidates.includes(heroDefId) && !optional.includes(heroDefId);
  need(isCandidate && choicesLeft(player, poolPlayerOf(player)) > 0);
  optional.push(heroDefId);
  return { heroDefId };
});

/** Buys recruiting tokens for gold. The first one of a day is cheaper, and ten at once have a discount by VIP level. */
on('ProtoHero_HeroBuyRecruitItemReq', ({ type, num: count }, context) => {
  const { player, now } = context;
  const tab = needPool(context, type);
  const price = ITEM_PRICES[tab];
  need(price && (count === 1 || count === DRAWS_OF_TEN));
  const [{ count: priceOfOne }] = parseRewards(setting(price));

  const today = dailyCountsOf(player, now);
  const isSenior = tab === PubTab.Senior;
  const hasDiscount = isSenior && count === DRAWS_OF_TEN;
  const cost = missingPrice({
    need: count,
    held: 0,
    price: priceOfOne,
    firstPrice: parseRewards(setting(FIRST_PRICE))[0].count,
    firsts: isSenior ? 1 - (today.firstToken ?? 0) : 0,
    rate: hasDiscount ? (row('VIP', attributesOf(player)[VIP_LEVEL])?.tenRecruitRate ?? 100) : 100,
  });

  pay(context, `${ITEM}:${GOLD}:${cost}`);
  if (isSenior) today.firstToken = 1;
  const [{ id: token }] = parseRewards(drawCost(tab, 1));
  give(context, `${ITEM}:${token}:${count}`);
  context.pushAfter('ProtoHero_HeroGetRecruitInfoReq', recruitInfo(context));
  return { type, num: count };
});

on('ProtoPlayer_PlayerRecruitLevelInfoReq', (_request, { player }) => levelInfo(player));

const FREE_REWARD = 1;
const PAID_REWARD = 2;

/** Gives the next free or paid reward for the recruit level. */
on('ProtoPlayer_PlayerRecruitLevelRewardReq', ({ type }, context) => {
  const { player } = context;
  const recruits = recruitsOf(player);
  const kind = type === FREE_REWARD ? 'freeLevel' : 'paidLevel';
  const next = row('PUBFEEDBACK', recruits[kind] + 1);
  need(next && (type === FREE_REWARD || type === PAID_REWARD), Text.HIGHEST_LEVEL);
  need(next.id <= recruitLevel(player));
  if (type === PAID_REWARD) pay(context, next.cost);
  const rewards = type === FREE_REWARD ? next.reward : next.reward2;
  recruits[kind]++;
  give(context, rewards);
  context.pushAfter('ProtoPlayer_PlayerRecruitLevelInfoReq', levelInfo(player));
  return { type, rewards };
});
