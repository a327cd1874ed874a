import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import {
  BONUS_PER_TOKEN,
  FIRST_PRICE,
  FREE_COMMON,
  ITEM_PRICES,
  missingPrice,
  TROOP_GIFTS,
} from '../../src/recruit/poolRules';
import { readWishes } from '../../src/recruit/savedWishes';
import { BOX_OF_SLOT, wishBoxes } from '../../src/recruit/wishBoxes';
import { PubTab } from '../../src/recruit/PubTab';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { choicesLeft, drawCost, poolTables, recruitLevel, recruitsOf, slotsOf } from './recruits';
import { give, ITEM, pay, parseRewards } from '../player/rewards';
import { numberSetting, row, setting } from '../core/tables';
import {
  DRAWS_OF_TEN,
  WITH_WISHES,
  poolPlayerOf,
  needPool,
  drawAndGive,
  levelInfo,
  wishesOf,
  goldDraws,
  commonDraws,
  recruitInfo,
} from './recruitPools';
import './seasonRecruits';

// Requests for recruiting: draws from the pools and what they cost, wishes for certain heroes, and rewards for the
// recruit level, which rises with the draws

on('ProtoHero_HeroGetRecruitInfoReq', (_request, context) => {
  for (const tab of WITH_WISHES) context.pushAfter('ProtoHero_HeroSetWishReq', wishesOf(context.player, tab));
  return recruitInfo(context);
});

/** Setting with the seconds between two free draws from the common pool. */
const COMMON_WAIT = 701011;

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

/** Additional reward for every hundredth time that a player recruits. */
const EXTRA_EVERY = 100;
const EXTRA_REWARD = `${ITEM}:20079:1`;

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

// Wishes, and other requests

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
