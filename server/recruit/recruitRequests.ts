import { ActivityDefineType } from '../../src/core/ActivityDefineType';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { LIMITED_HERO_IN_SENIOR } from '../../src/core/PlatformType';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import {
  BONUS_PER_TOKEN,
  BOX_OF_SLOT,
  FIRST_PRICE,
  FREE_COMMON,
  ITEM_PRICES,
  missingPrice,
  poolOfKind,
  POOL_KINDS,
  readWishes,
  TROOP_GIFTS,
  wishBoxes,
  wishText,
} from '../../src/recruit/poolRules';
import { PubTab } from '../../src/recruit/PubTab';
import { isRunning, type Run, runningActivities } from '../activities/schedule';
import { type Deeds, deedsOf, onActivity, sendActivityChanges } from '../activities/state';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { heroById, troopsOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { choicesLeft, drawCost, drawOne, poolPlayer, poolTables, recruitLevel, recruitsOf, slotsOf } from './recruits';
import { profileOf } from '../player/profile';
import { give, HERO, ITEM, pay, parseRewards, TROOP } from '../player/rewards';
import { numberSetting, row, setting, table } from '../core/tables';
import { drawFromCall } from './activityRecruits';
import { countClearedCities } from '../campaign/campaign';

const COMMON_WAIT = 701011;
const DRAWS_OF_TEN = 10;
const SEASON_CARDS = 2;
/** Additional reward for every hundredth time that a player recruits. */
const EXTRA_EVERY = 100;
const EXTRA_REWARD = `${ITEM}:20079:1`;
const FUNCTIONS: Partial<Record<PubTab, FunctionManageIdx>> = {
  [PubTab.Senior]: FunctionManageIdx.HOME_PUB,
  [PubTab.Normal]: FunctionManageIdx.HOME_PUB,
  [PubTab.God]: FunctionManageIdx.HOME_PUB_GOD,
  [PubTab.Army_Normal]: FunctionManageIdx.PUB_ARMY_NORMAL,
  [PubTab.Army_Senior]: FunctionManageIdx.PUB_ARMY_SENIOR,
};
const EVENTS: Partial<Record<PubTab, ActivityDefineType>> = {
  [PubTab.God]: ActivityDefineType.PUB_GOD,
  [PubTab.HERORECUIT]: ActivityDefineType.HERORECUIT,
};
const poolOfCall = (player: Player): PubTab =>
  LIMITED_HERO_IN_SENIOR.includes(String(profileOf(player).edition)) ? PubTab.Senior : PubTab.HERORECUIT;
const WITH_WISHES = Object.keys(BOX_OF_SLOT).map(Number) as PubTab[];

const poolPlayerOf = (player: Player) => poolPlayer(player, countClearedCities(player));

function needPool(context: Context, type: number): PubTab {
  const { player } = context;
  const tab = poolOfKind(type);
  need(tab !== undefined && tab !== PubTab.Normal && tab !== PubTab.CROSS_SERVER);
  const opener = FUNCTIONS[tab];
  need(opener === undefined || isOpen(player, opener), Text.NOT_OPEN);
  const event = EVENTS[tab];
  need(event === undefined || eventOfPool(context, event), Text.IS_OVER);
  return tab;
}

/**
 * Chooses random entries of a pool (a list of heroes, troop types and items), gives them and returns them for the
 * reply. A hero or troop type that the player already has is converted into souls.
 */
function drawAndGive(context: Context, tab: PubTab, count: number, season?: number) {
  const { player } = context;
  const featured = tab === poolOfCall(player) ? drawFromCall(context, count) : 0;
  return Array.from({ length: count }, () => {
    const item = drawOne(player, tab, poolPlayerOf(player), { featured, alone: count === 1, season });
    const [{ type, id, count: itemNum }] = parseRewards(item);
    const owned = Number((type === HERO && !!heroById(player, id)) || (type === TROOP && !!troopsOf(player)[id]));
    give(context, item);
    return { itemType: type, itemId: id, itemNum, owned };
  });
}

function levelRecord(player: Player) {
  const { freeLevel, paidLevel, count } = recruitsOf(player);
  return { level: recruitLevel(player), freeLevel, paidLevel, recruitCount: BigInt(count) };
}

const wishesOf = (player: Player, tab: PubTab) => ({
  type: POOL_KINDS[tab],
  wishHeroStr: wishText(recruitsOf(player).wishes[tab] ?? []),
});

/** State of the pools that cost tokens or gold. */
function goldDraws({ player, now }: Context) {
  const { totals, freeAt } = recruitsOf(player);
  const total = (tab: PubTab) => totals[tab] ?? 0;
  return {
    goldRecruitTotalTimes: total(PubTab.Senior),
    oneGoldRecoverTimestamp: BigInt(freeAt[PubTab.Senior] ?? 0),
    dayOneGoldRecruitTimes: dailyCountsOf(player, now).firstToken ?? 0,
    sjRecruitTimes: total(PubTab.God),
    sjRecruitTotalTimes: total(PubTab.God),
    limitHeroRecruitTotalTimes: total(PubTab.HERORECUIT),
    goldArmyRecruitTotalTimes: total(PubTab.Army_Senior),
    goldCommArmyRecruitTotalTimes: total(PubTab.Army_Normal),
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

on('ProtoHero_HeroGetGenRecruitReq', ({ recruitNum }, context) => {
  const { player, now } = context;
  need(isOpen(player, FunctionManageIdx.HOME_PUB), Text.NOT_OPEN);
  const ten = recruitNum === parseRewards(drawCost(PubTab.Normal, true))[0].count;
  need(ten || recruitNum === parseRewards(drawCost(PubTab.Normal, false))[0].count);
  const today = dailyCountsOf(player, now);
  const { freeAt } = recruitsOf(player);
  if (!ten && (today.freeRecruits ?? 0) < numberSetting(FREE_COMMON) && now >= (freeAt[PubTab.Normal] ?? 0)) {
    today.freeRecruits = (today.freeRecruits ?? 0) + 1;
    freeAt[PubTab.Normal] = Math.ceil(now) + numberSetting(COMMON_WAIT);
  } else pay(context, drawCost(PubTab.Normal, ten));
  const rewardInfo = drawAndGive(context, PubTab.Normal, ten ? DRAWS_OF_TEN : 1);
  return { rewardInfo, ...commonDraws(context) };
});

function goldDraw(context: Context, type: number, ten: boolean) {
  const { player, now } = context;
  const tab = needPool(context, type);
  const recruits = recruitsOf(player);
  const level = recruitLevel(player);
  if (!ten && tab === PubTab.Senior && now >= (recruits.freeAt[tab] ?? 0)) recruits.freeAt[tab] = Math.ceil(now) + DAY;
  else pay(context, drawCost(tab, ten));
  const count = ten ? DRAWS_OF_TEN : 1;
  const rewardInfo = drawAndGive(context, tab, count);
  recruits.count += count;
  const extraRewardStr = recruits.count % EXTRA_EVERY < count ? EXTRA_REWARD : '';
  if (extraRewardStr) give(context, extraRewardStr);
  const gift = tab === PubTab.Senior ? BONUS_PER_TOKEN : TROOP_GIFTS[tab];
  for (let i = 0; gift && i < count; i++) give(context, setting(gift));
  context.pushAfter('ProtoPlayer_PlayerRecruitLevelInfoReq', levelRecord(player));
  if (WITH_WISHES.includes(tab) || recruitLevel(player) > level)
    context.pushAfter('ProtoHero_HeroSetWishReq', wishesOf(player, tab));
  return { type, rewardInfo, extraRewardStr, recruitCount: BigInt(recruits.count), ...goldDraws(context) };
}

on('ProtoHero_HeroGoldOneRecruitReq', ({ type }, context) => goldDraw(context, type, false));
on('ProtoHero_HeroGoldTenRecruitReq', ({ type }, context) => {
  const { oneGoldRecoverTimestamp: _free, dayOneGoldRecruitTimes: _day, ...reply } = goldDraw(context, type, true);
  return reply;
});

// Cross-server recruiting: an event with heroes of the season

const eventOfPool = (context: Context, type: ActivityDefineType) =>
  runningActivities(context, (define) => define.type === type).find((run) => isRunning(run, context.now));

/**
 * The season and the number of its hero list (`card`) from which the event recruits. The number changes each time the
 * event returns.
 */
function cardOf({ server }: Context, { plan, start }: Run): { season: number; card: number } {
  const lastSeason = Math.max(...[...table('SCOPE').values()].map(({ id }) => id));
  const daysBetween = Number(splitList(plan.param)[1]) || 1;
  return {
    season: Math.min(server.season?.issue ?? 1, lastSeason),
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

on('ProtoHero_HeroWgbyRecruitReq', ({ num: count }, context) => {
  const { player, now } = context;
  need(count === 1 || count === DRAWS_OF_TEN);
  const run = eventOfPool(context, ActivityDefineType.PUB_CROSS_SERVER);
  need(run, Text.IS_OVER);
  const deeds = deedsOf(player, run);
  const { counters } = deeds;
  const { value, free } = drawsOf(run, deeds);
  const most = Number(run.define.param);
  need(most < 0 || value + count <= most, Text.NONE_LEFT_FOR_YOU);
  if (count === 1 && now >= free) counters.free = Math.ceil(now) + DAY;
  else pay(context, drawCost(PubTab.CROSS_SERVER, count === DRAWS_OF_TEN));
  const recruits = recruitsOf(player);
  // Each event counts its own draws, which determine when the next good hero is guaranteed.
  recruits.totals[PubTab.CROSS_SERVER] = value;
  const { season, card } = cardOf(context, run);
  const rewardInfo = drawAndGive(context, PubTab.CROSS_SERVER, count, 100 * season + card);
  counters.value = value + count;
  recruits.count += count;
  context.pushAfter('ProtoPlayer_PlayerRecruitLevelInfoReq', levelRecord(player));
  sendActivityChanges(context, run);
  return { rewardInfo, time: drawsOf(run, deeds).free, recruitCount: BigInt(recruits.count) };
});

/**
 * Saves the heroes that the player wishes to recruit. Each wish needs a free slot, and the slot's list of heroes
 * (`boxes`) must contain it. A fulfilled wish cannot be replaced.
 */
on('ProtoHero_HeroSetWishReq', ({ type, wishHeroStr }, context) => {
  const { player } = context;
  const tab = needPool(context, type);
  const boxes = wishBoxes(poolTables(), poolPlayerOf(player), tab);
  const previousWishes = recruitsOf(player).wishes[tab] ?? [];
  const wishes = readWishes(wishHeroStr).map(({ id }, slot) => ({
    id,
    state: previousWishes[slot]?.id === id ? previousWishes[slot].state : 0,
  }));
  need(boxes && wishes.length <= slotsOf(player, tab));
  for (const [slot, { id }] of wishes.entries()) {
    const kept = previousWishes[slot]?.state ? previousWishes[slot].id === id : true;
    need(kept && (!id || BOX_OF_SLOT[tab]![slot].some((box) => boxes.get(box)?.includes(id))));
  }
  need(previousWishes.every(({ state }, slot) => !state || wishes[slot]));
  const made = wishes.map(({ id }) => id).filter(Boolean);
  need(new Set(made).size === made.length);
  recruitsOf(player).wishes[tab] = wishes;
  return wishesOf(player, tab);
});

on('ProtoHero_HeroOptionalHeroReq', ({ heroDefId }, { player }) => {
  const { optional } = recruitsOf(player);
  need(
    poolTables().candidates.includes(heroDefId) &&
      !optional.includes(heroDefId) &&
      choicesLeft(player, poolPlayerOf(player)) > 0,
  );
  optional.push(heroDefId);
  return { heroDefId };
});

/** Buys recruiting tokens for gold. The first one of a day is cheaper, and ten at once have a discount by VIP level. */
on('ProtoHero_HeroBuyRecruitItemReq', ({ type, num: count }, context) => {
  const { player, now } = context;
  const tab = needPool(context, type);
  const price = ITEM_PRICES[tab];
  need(price && (count === 1 || count === DRAWS_OF_TEN));
  const [{ count: gold }] = parseRewards(setting(price));
  const today = dailyCountsOf(player, now);
  const isSenior = tab === PubTab.Senior;
  const cost = missingPrice({
    need: count,
    held: 0,
    price: gold,
    firstPrice: parseRewards(setting(FIRST_PRICE))[0].count,
    firsts: isSenior ? 1 - (today.firstToken ?? 0) : 0,
    rate:
      isSenior && count === DRAWS_OF_TEN ? (row('VIP', attributesOf(player)[VIP_LEVEL])?.tenRecruitRate ?? 100) : 100,
  });
  pay(context, `${ITEM}:${GOLD}:${cost}`);
  if (isSenior) today.firstToken = 1;
  give(context, `${ITEM}:${parseRewards(drawCost(tab, false))[0].id}:${count}`);
  context.pushAfter('ProtoHero_HeroGetRecruitInfoReq', recruitInfo(context));
  return { type, num: count };
});

on('ProtoPlayer_PlayerRecruitLevelInfoReq', (_request, { player }) => levelRecord(player));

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
  context.pushAfter('ProtoPlayer_PlayerRecruitLevelInfoReq', levelRecord(player));
  return { type, rewards };
});
