import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { BattleType } from '../../src/core/BattleType';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { choiceText, claimPack, type Pack, packState, sellPack } from '../activities/packs';
import { rowsOf, needRunning, type Run, runIn, runningOf, runOf, stillRunning } from '../activities/schedule';
import {
  type Deeds,
  deedsOf,
  fillText,
  type Granted,
  onActivity,
  OPEN,
  ownRows,
  TAKEN,
  sendActivityChanges,
  addMessage,
  rewardStatus,
} from '../activities/state';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { onBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import type { Purchase } from '../shop/payments';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, countInBag, pay, parseRewards, multiplyRewards } from '../player/rewards';
import { numberSetting, type Row, row, setting, table } from '../core/tables';
import { PER_OFFER } from '../../src/activity/rowRules';
import { teamPower } from '../heroes/heroAttributes';

const { ACTIVITY_RECRUIT: WHEEL, ACTIVITY_HERO_RECRUIT: CALL } = PanelManageIdx;

/** State of a reward for reaching a goal, such as a number of turns of the wheel. */
const goalState = (count: number, goal: number, isTaken: boolean) => ({
  proc: String(count),
  totalproc: String(goal),
  status: rewardStatus(isTaken, count >= goal),
});

// The wheel: sixteen prizes, one of them featured, and rewards for turning it a certain number of times

const TOKEN_ITEM = 20158;
const GOLD_FOR_MISSING_TOKEN = 50;
const FEATURED = 1;
/**
 * `type` of the rows with rewards for turning the wheel a certain number of times. All other rows are prizes on the
 * wheel.
 */
const DRAW_REWARD = 2;
/** Prizes that are added to the record that all players see. */
const RECORDED_PRIZES = [FEATURED, 9, 16];
const FEATURED_CHANCE = 0.01;

/** How often the player can still turn the wheel for free today: once or not at all. */
const freeDraws = (now: number, { counters }: Deeds) => Number(!(counters.freeDay >= gameDay(now)));
const prizeText = (run: Run, id: number) => fillText(rowsOf(run, 'Recruit').get(String(id))!.rewards, run.define.param);

// Star cards: packs that open when the player's featured hero has a number of stars. For each star there is a free pack
// and one that is sold for money

/** The featured hero of the wheel: `param` is the item with his souls. */
const heroOfWheel = (run: Run) => Number(row('ITEM', run.define.param)?.data);

/** Stars of the player's hero, -1 if he does not have him. */
const starOf = (player: Player, hero: number): number =>
  Object.values(heroesOf(player)).find(({ id }) => id === hero)?.star ?? -1;

/** All star cards (packs for a number of stars of the featured hero), and whether the player can claim or buy them. */
function starCards(player: Player, hero: number, deeds: Deeds) {
  const stars = starOf(player, hero);
  const statusOf = (card: Row<'StarCard'>) => {
    const isFree = !card.rechargeid;
    return isFree ? rewardStatus(!!deeds.taken[card.id], stars >= card.star) : packState(deeds, card).status;
  };
  return [...table('StarCard').values()].map((card) => [card.id, { status: statusOf(card) }] as const);
}

/** The contents of a star card for the featured hero: his souls, talent stones and troops. */
function packOf({ id, rechargeid, hero: text }: Row<'StarCard'>, hero: number): Pack {
  const { needSoul: heroSoul, army2: troop } = row('HERO', hero)!;
  const talentStone = `14${hero}`;
  const troopSoul = row('ARMY', troop)?.needSoul;
  const rewards = fillText(text, String(heroSoul), talentStone, String(troop), String(troopSoul));
  return { id, rechargeid, rewards, varies: true };
}

/** Gives a star card (pack for a number of stars): one that the player has bought, or a free one. */
function claimStarCard(player: Player, featuredHero: number, deeds: Deeds, card: Row<'StarCard'>): Granted {
  const isSoldForMoney = !!card.rechargeid;
  return isSoldForMoney ? claimBoughtCard(featuredHero, deeds, card) : claimFreeCard(player, featuredHero, deeds, card);
}

function claimBoughtCard(featuredHero: number, deeds: Deeds, card: Row<'StarCard'>): Granted {
  // In worlds of older versions, a counter holds the hero for whom the card was bought.
  const hero = deeds.counters[`heroOf_${card.id}`] ?? featuredHero;
  return claimPack(deeds, packOf(card, hero));
}

/** Gives a free star card, once and only if the featured hero has enough stars. */
function claimFreeCard(player: Player, featuredHero: number, deeds: Deeds, card: Row<'StarCard'>): Granted {
  const { id, rewards } = packOf(card, featuredHero);
  need(!deeds.taken[id] && starOf(player, featuredHero) >= card.star, Text.NOT_REACHED);
  deeds.taken[id] = 1;
  // When another hero is featured, the client still shows what the player has received.
  (deeds.chosen ??= {})[id] = rewards;
  return { row: id, reward: rewards };
}

/**
 * Sells a star card (pack for a number of stars) if the player's featured hero has these stars. A player who has
 * claimed the free card for these stars can buy the other one even after another hero has been featured.
 */
function sellStarCard(
  player: Player,
  hero: number,
  deeds: Deeds,
  card: Row<'StarCard'>,
  product: Row<'RECHARGE'>,
): Purchase {
  const hasStars = starOf(player, hero) >= card.star;
  // The table has two rows for each number of stars: the free card, then the card that is sold.
  const freeCard = card.id - 1;
  const hasClaimedFreeCard = !!deeds.taken[freeCard];
  const mayBuy = hasStars || hasClaimedFreeCard;
  return { ...sellPack(deeds, packOf(card, hero), product), closed: mayBuy ? undefined : Text.NOT_REACHED };
}

onActivity(WHEEL, {
  /** Rewards for turning the wheel a number of times, star cards, and the player's luck and free turns. */
  show({ now, player }, run, deeds) {
    const { lucky = 0, recruitTime: turns = 0 } = deeds.counters;
    const turnRewards = [...rowsOf(run, 'Recruit').values()]
      .filter(({ type }) => type === DRAW_REWARD)
      .map(({ id, target }) => [id, goalState(turns, target, !!deeds.taken[id])]);
    return {
      rows: Object.fromEntries([...turnRewards, ...starCards(player, heroOfWheel(run), deeds)]),
      counters: { lucky, recruitTime: turns, freeTime: freeDraws(now, deeds) },
      // The item with the souls of the featured hero.
      fillings: [run.define.param],
    };
  },
  /** Claims a star card, or the reward for turning the wheel a number of times. */
  claim({ player }, run, deeds, id) {
    const card = row('StarCard', id);
    if (card) return claimStarCard(player, heroOfWheel(run), deeds, card);
    const { counters, taken } = deeds;
    const turnReward = rowsOf(run, 'Recruit').get(String(id));
    need(turnReward?.type === DRAW_REWARD && !taken[id], Text.NOT_REACHED);
    need((counters.recruitTime ?? 0) >= turnReward.target, Text.NOT_REACHED);
    taken[id] = 1;
    return { row: id, reward: prizeText(run, id) };
  },
  sell({ player }, run, deeds, product, [id]) {
    const card = row('StarCard', id);
    need(card, Text.NOT_REACHED);
    return sellStarCard(player, heroOfWheel(run), deeds, card, product);
  },
});

/**
 * Pays for one or ten turns of the wheel. Uses tokens first and gold for missing ones. Without any token, the gold has
 * a fixed price.
 */
function payDraws(context: Context, count: number): void {
  const tokens = Math.min(countInBag(context.player, TOKEN_ITEM), count);
  const goldForMissingTokens = GOLD_FOR_MISSING_TOKEN * (count - tokens);
  const priceWithoutTokens = Number(setting(count === 1 ? Setting.WHEEL_PRICE : Setting.WHEEL_PRICE_OF_TEN));
  const gold = tokens ? goldForMissingTokens : priceWithoutTokens;
  pay(context, `3:${TOKEN_ITEM}:${tokens},3:${GOLD}:${gold}`);
}

/** Turns the wheel once and returns the prize. Each turn adds luck, and full luck guarantees the featured prize. */
function drawPrize(run: Run, { counters }: Deeds): { id: number; sort: number } {
  counters.lucky = (counters.lucky ?? 0) + numberSetting(Setting.WHEEL_LUCK);
  counters.recruitTime = (counters.recruitTime ?? 0) + 1;
  const hasFullLuck = counters.lucky >= numberSetting(Setting.WHEEL_FULL_LUCK);
  const winsFeaturedPrize = hasFullLuck || Math.random() < FEATURED_CHANCE;
  if (winsFeaturedPrize) counters.lucky = 0;
  const prizes = [...rowsOf(run, 'Recruit').values()].filter(({ type }) => type !== DRAW_REWARD);
  const possiblePrizes = prizes.filter(({ sort }) => (winsFeaturedPrize ? sort === FEATURED : sort !== FEATURED));
  const { id, sort } = possiblePrizes[Math.floor(Math.random() * possiblePrizes.length)];
  return { id, sort };
}

/** Turns the wheel once or ten times. Once a day, a single turn is free. */
on('ProtoActivity_ActivityRecruitReq', ({ activityId, num }, context) => {
  const run = needRunning(context, activityId, WHEEL);
  const deeds = deedsOf(context.player, run);
  need(num === 1 || num === 10);
  if (num === 1 && freeDraws(context.now, deeds)) deeds.counters.freeDay = gameDay(context.now);
  else payDraws(context, num);
  const drawn = Array.from({ length: num }, () => drawPrize(run, deeds));
  for (const { id, sort } of drawn) {
    const reward = prizeText(run, id);
    give(context, reward);
    const [prize] = parseRewards(reward);
    if (RECORDED_PRIZES.includes(sort))
      addMessage(context, run, 'record', `${profileOf(context.player).name},${prize.id},${prize.count}`);
  }
  const recruitIds = drawn.map(({ id }) => id);
  deeds.records.push(...recruitIds);
  sendActivityChanges(context, run, { recordsInReply: true });
  return { activityId, recruitIds };
});

// The hero call: the player chooses which hero it features, and a shop sells items for this hero

/** Heroes that the player can feature, the featured one first. */
function candidatesOf(run: Run, { counters }: Deeds): string[] {
  const heroes = run.define.param.split(':');
  const first = (counters.featured ?? 0) % heroes.length;
  return [...heroes.slice(first), ...heroes.slice(0, first)];
}

/**
 * Called when the player recruits from the pool to which the hero call (an event) adds the featured hero. Returns this
 * hero, or 0 if no call is running. Also counts for the rewards of the call how often the player recruits.
 */
export function drawFromCall(context: Context, count: number): number {
  const run = runIn(context, CALL);
  if (!run) return 0;
  const deeds = deedsOf(context.player, run);
  deeds.counters.draws = (deeds.counters.draws ?? 0) + count;
  return heroOfCall(run, deeds);
}

/** Replaces the placeholders in a reward by the souls and the talent stones of the featured hero. */
function callText(run: Run, deeds: Deeds, text: string): string {
  const [hero] = candidatesOf(run, deeds);
  const talentStone = `14${hero}`;
  return fillText(text, String(row('HERO', hero)?.needSoul), talentStone);
}

const giftOfCall = (run: Run, deeds: Deeds, offer: Row<'HeroRecruitShop'>): Pack => ({
  id: offer.id,
  rechargeid: offer.rechargeid,
  rewards: callText(run, deeds, offer.rewards),
  limit: offer.time,
  varies: true,
});

/** Key that counts the purchases of a row. It contains the day if the limit is per day. */
const purchaseKey = (id: number | string, perDay: unknown, now: number) =>
  Number(perDay) === 1 ? `${id}_${gameDay(now)}` : String(id);

/**
 * Whether the wheel runs at the same time. The hero call then hides its star cards, because players see only those of
 * the wheel.
 */
const hasWheel = (context: Context) =>
  [...table('ACTIVITY_PLAN').values()].some(
    (plan) => row('ACTIVITY_DEFINE', plan.define)?.panelid === WHEEL && runOf(context, plan),
  );

const heroOfCall = (run: Run, deeds: Deeds) => Number(candidatesOf(run, deeds)[0]);

/** The offers in the shop of the hero call. */
const offersOf = (run: Run) => rowsOf(run, 'HeroRecruitShop', 1);

/** Whether an offer of the hero call can be bought or claimed, and how often. */
function offerState(run: Run, deeds: Deeds, offer: Row<'HeroRecruitShop'>, now: number) {
  const { id, time: limit, times: perDay, rechargeid: product } = offer;
  if (product) return packState(deeds, giftOfCall(run, deeds, offer));
  const leftnum = limit - (deeds.taken[purchaseKey(id, perDay, now)] ?? 0);
  return { leftnum, status: leftnum > 0 ? OPEN : TAKEN };
}

/**
 * The star cards of the hero call. While the wheel is running too, players see only its star cards. After the end of
 * the call they are always listed, because then the list decides which unclaimed rewards are mailed.
 */
function cardsOfCall(context: Context, run: Run, deeds: Deeds): ReturnType<typeof starCards> {
  const hasEnded = context.now >= run.end;
  return hasEnded || !hasWheel(context) ? starCards(context.player, heroOfCall(run, deeds), deeds) : [];
}

onActivity(CALL, {
  /**
   * Shows the rewards for frequent recruiting, the offers of the shop and the star cards, and how many battles of the
   * event the player has bought and fought.
   */
  show(context, run, deeds) {
    const { draws = 0, buyTime: battlesBought = 0, atkTime: battlesFought = 0 } = deeds.counters;
    const drawRewards = [...rowsOf(run, 'HeroRecruit').values()].map(({ id, num: neededDraws }) => [
      id,
      goalState(draws, neededDraws, !!deeds.taken[id]),
    ]);
    const offers = [...offersOf(run).values()].map((offer) => [offer.id, offerState(run, deeds, offer, context.now)]);
    return {
      rows: Object.fromEntries([...drawRewards, ...offers, ...cardsOfCall(context, run, deeds)]),
      counters: { buyTime: battlesBought, atkTime: battlesFought },
      // The client shows the featured hero and the others that the player can feature in his place.
      fillings: [candidatesOf(run, deeds).join(':')],
      texts: choiceText(deeds),
    };
  },
  /** `awardId` is the id of a star card, of a reward for frequent recruiting, or of an offer (see `readPurchase`). */
  claim(context, run, deeds, awardId) {
    const card = row('StarCard', awardId);
    if (card) return claimStarCard(context.player, heroOfCall(run, deeds), deeds, card);
    const drawReward = rowsOf(run, 'HeroRecruit').get(String(awardId));
    if (drawReward) return claimDrawReward(context, run, deeds, drawReward);
    return buyOffer(context, run, deeds, awardId);
  },
  sell({ player }, run, deeds, product, [id]) {
    const card = row('StarCard', id);
    if (card) return sellStarCard(player, heroOfCall(run, deeds), deeds, card, product);
    const offer = offersOf(run).get(id);
    return sellPack(deeds, offer && giftOfCall(run, deeds, offer), product);
  },
  /** Returns the gold for battles that the player has bought and not fought. */
  owed({ player }, run) {
    const { counters, battlesLeft } = challengesOf(player, run);
    const unusedBattles = Math.min(counters.buyTime ?? 0, battlesLeft);
    // Counted as fought, so that they are repaid only once.
    counters.atkTime = (counters.atkTime ?? 0) + Math.max(0, unusedBattles);
    return unusedBattles > 0 ? [`3:${GOLD}:${unusedBattles * numberSetting(Setting.CALL_CHALLENGE_PRICE)}`] : [];
  },
});

/** Gives the reward for recruiting a number of times during the call. All players see a message about it. */
function claimDrawReward(context: Context, run: Run, deeds: Deeds, { id, num, rewards }: Row<'HeroRecruit'>): Granted {
  const { taken, counters } = deeds;
  need(!taken[id] && (counters.draws ?? 0) >= num, Text.NOT_REACHED);
  taken[id] = 1;
  const reward = callText(run, deeds, rewards);
  const [{ id: item, count }] = parseRewards(reward);
  addMessage(context, run, 'record', `${profileOf(context.player).name},${item},${count}`);
  return { row: id, reward };
}

/** Reads which offer the player buys and how often: 12 is offer 12 once, and 12003 is offer 12 three times. */
function readPurchase(awardId: number): { id: number; count: number } {
  if (awardId < PER_OFFER) return { id: awardId, count: 1 };
  return { id: Math.floor(awardId / PER_OFFER), count: awardId % PER_OFFER };
}

/** Gives an offer of the hero call: a pack that was already paid for with money, or goods for gold or items. */
function buyOffer(context: Context, run: Run, deeds: Deeds, awardId: number): Granted {
  const { id, count } = readPurchase(awardId);
  const offer = offersOf(run).get(String(id));
  need(offer && count > 0);
  const isPaidPack = !!offer.rechargeid;
  return isPaidPack ? claimPack(deeds, giftOfCall(run, deeds, offer)) : sellGoods(context, run, deeds, offer, count);
}

/** Sells an offer of the hero call for gold or items, `count` times at once. */
function sellGoods(
  context: Context,
  run: Run,
  deeds: Deeds,
  { id, time: limit, times: isLimitPerDay, cost, rewards }: Row<'HeroRecruitShop'>,
  count: number,
): Granted {
  const { taken } = deeds;
  const key = purchaseKey(id, isLimitPerDay, context.now);
  const countAfterPurchase = (taken[key] ?? 0) + count;
  need(countAfterPurchase <= limit, Text.NONE_LEFT_FOR_YOU);
  pay(context, multiplyRewards(cost, count));
  taken[key] = countAfterPurchase;
  return { row: id, reward: multiplyRewards(callText(run, deeds, rewards), count) };
}

/** Features the next of the heroes among which the player can choose. */
on('ProtoActivity_ActivityChangeHeroReq', (_request, context) => {
  const run = runningOf(context, CALL);
  const { counters } = deedsOf(context.player, run);
  counters.featured = (counters.featured ?? 0) + 1;
  context.push('ProtoActivity_ActivityGetActivityInfoReq', ownRows(context, run));
  return { activityId: run.activityId };
});

// Battles of the call: some are free, more are sold for gold

/** Power of the enemies as a share of the power of the player's strongest team. */
const ENEMY_POWER_SHARE = 0.8;

/** How many battles of the hero call the player can still fight, and how many more he can buy. */
function challengesOf(player: Player, run: Run) {
  const { counters } = deedsOf(player, run);
  const [free, forSale] = splitList(setting(Setting.CALL_CHALLENGES)).map(Number);
  const { buyTime = 0, atkTime = 0 } = counters;
  return { counters, battlesLeft: free + buyTime - atkTime, forSale: forSale - buyTime };
}

on('ProtoActivity_ActivityHeroRecruitBuyReq', ({ activityId }, context) => {
  const run = needRunning(context, activityId, CALL);
  const { counters, forSale } = challengesOf(context.player, run);
  need(forSale > 0, Text.NONE_LEFT_FOR_YOU);
  pay(context, `3:${GOLD}:${setting(Setting.CALL_CHALLENGE_PRICE)}`);
  counters.buyTime = (counters.buyTime ?? 0) + 1;
  sendActivityChanges(context, run);
});

onBattle(BattleType.COMBAT_TYPE_HERO_RECRUIT, {
  isBinding: true,
  /** Sets up a battle against a team that is led by the featured hero and a little weaker than the player's. */
  open(context, instId) {
    const run = runningOf(context, CALL);
    const { player } = context;
    need(challengesOf(player, run).battlesLeft > 0, Text.NONE_LEFT_FOR_YOU);
    const featuredHero = heroOfCall(run, deedsOf(player, run));
    return openStage(player, BattleType.COMBAT_TYPE_HERO_RECRUIT, instId, {
      stage: `${run.activityId}-${featuredHero}`,
      level: attributesOf(player)[LEVEL],
      power: ENEMY_POWER_SHARE * teamPower(player),
      chief: featuredHero,
    });
  },
  stake(context) {
    const run = runningOf(context, CALL);
    return { activityId: run.activityId, dropStr: [...rowsOf(run, 'FBHeroRecruit', 2).values()].at(-1)!.rewards };
  },
  /** Gives the reward of a victory. The battle counts, even a lost one, unless the hero call (the event) is over. */
  end(context, { stars, stake: { activityId, dropStr } }) {
    const run = stillRunning(context, activityId);
    if (run) {
      const { counters } = challengesOf(context.player, run);
      counters.atkTime = (counters.atkTime ?? 0) + 1;
      sendActivityChanges(context, run);
    }
    const isVictory = stars > 0;
    if (!isVictory) return;
    give(context, dropStr);
    return { dropStr };
  },
});
