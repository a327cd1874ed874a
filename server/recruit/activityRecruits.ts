import { PanelManageIdx } from '../../src/core/PanelManageIdx';
import { BattleType } from '../../src/core/BattleType';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { choiceText, claimPack, type Pack, packState, sellPack } from '../activities/packs';
import { rowsOf, needRunning, type Run, runIn, runningOf, runOf, stillRunning } from '../activities/schedule';
import {
  CLAIMABLE,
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
} from '../activities/state';
import { attributesOf, GOLD, LEVEL } from '../player/attributes';
import { onBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { gameDay } from '../core/daily';
import { on } from '../core/handlers';
import { heroesOf, teamPower } from '../heroes/heroes';
import type { Player } from '../core/Player';
import type { Purchase } from '../shop/payments';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, countInBag, pay, parseRewards, multiplyRewards } from '../player/rewards';
import { numberSetting, type Row, row, setting, table } from '../core/tables';

const { ACTIVITY_RECRUIT: WHEEL, ACTIVITY_HERO_RECRUIT: CALL } = PanelManageIdx;

const stateOf = (taken: boolean, count: number, target: number) => (taken ? TAKEN : count >= target ? CLAIMABLE : OPEN);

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

const freeDraws = (now: number, { counters }: Deeds) => Number(!(counters.freeDay >= gameDay(now)));
const prizeText = (run: Run, id: number) => fillText(rowsOf(run, 'Recruit').get(String(id))!.rewards, run.define.param);

// Star cards: packs for each star of the featured hero. One pack is free, and another one is sold

const heroOfWheel = (run: Run) => Number(row('ITEM', run.define.param)?.data);

/** Stars of the player's hero, -1 if he does not have him. */
const starOf = (player: Player, hero: number): number =>
  Object.values(heroesOf(player)).find(({ id }) => id === hero)?.star ?? -1;

function starCards(player: Player, hero: number, deeds: Deeds) {
  const star = starOf(player, hero);
  return [...table('StarCard').values()].map((card) => {
    const isFree = !card.rechargeid;
    const status = isFree
      ? stateOf(!!deeds.taken[card.id], star, card.star)
      : packState(deeds, { ...card, rewards: '' }).status;
    return [card.id, { status }] as const;
  });
}

function packOf({ id, rechargeid, hero: text }: Row<'StarCard'>, hero: number): Pack {
  const { needSoul, army2 } = row('HERO', hero)!;
  const rewards = fillText(text, String(needSoul), `14${hero}`, String(army2), String(row('ARMY', army2)?.needSoul));
  return { id, rechargeid, rewards, varies: true };
}

function claimStarCard(player: Player, hero: number, deeds: Deeds, card: Row<'StarCard'>): Granted {
  // In worlds of older versions, a counter holds the hero for whom the card was bought.
  if (card.rechargeid) return claimPack(deeds, packOf(card, deeds.counters[`heroOf_${card.id}`] ?? hero));
  const { id, rewards } = packOf(card, hero);
  need(!deeds.taken[id] && starOf(player, hero) >= card.star, Text.NOT_REACHED);
  deeds.taken[id] = 1;
  (deeds.chosen ??= {})[id] = rewards;
  return { row: id, reward: rewards };
}

function sellStarCard(
  player: Player,
  hero: number,
  deeds: Deeds,
  card: Row<'StarCard'>,
  product: Row<'RECHARGE'>,
): Purchase {
  // The sale opens with the free card of the same star (id - 1), even if the player has claimed that card for another
  // hero.
  const isOpen = deeds.taken[card.id - 1] || starOf(player, hero) >= card.star;
  return { ...sellPack(deeds, packOf(card, hero), product), closed: isOpen ? undefined : Text.NOT_REACHED };
}

onActivity(WHEEL, {
  show({ now, player }, run, deeds) {
    const { lucky = 0, recruitTime = 0 } = deeds.counters;
    const steps = [...rowsOf(run, 'Recruit').values()].filter(({ type }) => type === DRAW_REWARD);
    return {
      rows: Object.fromEntries([
        ...steps.map(({ id, target }) => [
          id,
          {
            proc: String(recruitTime),
            totalproc: String(target),
            status: stateOf(!!deeds.taken[id], recruitTime, target),
          },
        ]),
        ...starCards(player, heroOfWheel(run), deeds),
      ]),
      counters: { lucky, recruitTime, freeTime: freeDraws(now, deeds) },
      fillings: [run.define.param],
    };
  },
  claim({ player }, run, deeds, id) {
    const card = row('StarCard', id);
    if (card) return claimStarCard(player, heroOfWheel(run), deeds, card);
    const { counters, taken } = deeds;
    const step = rowsOf(run, 'Recruit').get(String(id));
    need(
      step && step.type === DRAW_REWARD && !taken[id] && (counters.recruitTime ?? 0) >= step.target,
      Text.NOT_REACHED,
    );
    taken[id] = 1;
    return { row: id, reward: prizeText(run, id) };
  },
  sell({ player }, run, deeds, product, [id]) {
    const card = row('StarCard', id);
    need(card, Text.NOT_REACHED);
    return sellStarCard(player, heroOfWheel(run), deeds, card, product);
  },
});

/** Uses tokens first and gold for missing ones. Ten turns of the wheel without any token have a price of their own. */
function payDraws(context: Context, count: number): void {
  const tokens = Math.min(countInBag(context.player, TOKEN_ITEM), count);
  const gold = tokens
    ? GOLD_FOR_MISSING_TOKEN * (count - tokens)
    : Number(setting(count === 1 ? Setting.WHEEL_PRICE : Setting.WHEEL_PRICE_OF_TEN));
  pay(context, `3:${TOKEN_ITEM}:${tokens},3:${GOLD}:${gold}`);
}

/** Each turn of the wheel adds luck. Full luck guarantees the featured prize. */
function drawPrize(run: Run, { counters }: Deeds): { id: number; sort: number } {
  const prizes = [...rowsOf(run, 'Recruit').values()]
    .filter(({ type }) => type !== DRAW_REWARD)
    .map(({ id, sort }) => ({ id, sort }));
  counters.lucky = (counters.lucky ?? 0) + numberSetting(Setting.WHEEL_LUCK);
  counters.recruitTime = (counters.recruitTime ?? 0) + 1;
  const isFeatured = counters.lucky >= numberSetting(Setting.WHEEL_FULL_LUCK) || Math.random() < FEATURED_CHANCE;
  if (isFeatured) counters.lucky = 0;
  const possible = prizes.filter(({ sort }) => (sort === FEATURED) === isFeatured);
  return possible[Math.floor(Math.random() * possible.length)];
}

on('ProtoActivity_ActivityRecruitReq', ({ activityId, num }, context) => {
  const run = needRunning(context, activityId, WHEEL);
  const deeds = deedsOf(context.player, run);
  need(num === 1 || num === 10);
  if (num === 1 && freeDraws(context.now, deeds)) deeds.counters.freeDay = gameDay(context.now);
  else payDraws(context, num);
  const drawn = Array.from({ length: num }, () => drawPrize(run, deeds));
  for (const { id, sort } of drawn) {
    give(context, prizeText(run, id));
    const [prize] = parseRewards(prizeText(run, id));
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
 * Counts how often the player recruits from the pool of the featured hero. Returns this hero, or 0 if no call is
 * running.
 */
export function drawFromCall(context: Context, count: number): number {
  const run = runIn(context, CALL);
  if (!run) return 0;
  const deeds = deedsOf(context.player, run);
  deeds.counters.draws = (deeds.counters.draws ?? 0) + count;
  return heroOfCall(run, deeds);
}

function callText(run: Run, deeds: Deeds, text: string): string {
  const [hero] = candidatesOf(run, deeds);
  return fillText(text, String(row('HERO', hero)?.needSoul), `14${hero}`);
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

onActivity(CALL, {
  show(context, run, deeds) {
    const { now, player } = context;
    const draws = deeds.counters.draws ?? 0;
    const steps = [...rowsOf(run, 'HeroRecruit').values()].map(({ id, num }) => [
      id,
      { proc: String(draws), totalproc: String(num), status: stateOf(!!deeds.taken[id], draws, num) },
    ]);
    const offers = [...rowsOf(run, 'HeroRecruitShop', 1).values()].map((offer) => {
      const { id, time, times: perDay } = offer;
      if (offer.rechargeid) return [id, packState(deeds, giftOfCall(run, deeds, offer))];
      const leftnum = time - (deeds.taken[purchaseKey(id, perDay, now)] ?? 0);
      return [id, { leftnum, status: leftnum > 0 ? OPEN : TAKEN }];
    });
    return {
      rows: Object.fromEntries([
        ...steps,
        ...offers,
        ...(hasWheel(context) && now < run.end ? [] : starCards(player, heroOfCall(run, deeds), deeds)),
      ]),
      counters: { buyTime: deeds.counters.buyTime ?? 0, atkTime: deeds.counters.atkTime ?? 0 },
      fillings: [candidatesOf(run, deeds).join(':')],
      texts: choiceText(deeds),
    };
  },
  /**
   * `awardId` is the id of a star card, of a reward for frequent recruiting, or of a gift. For an exchange it is 1000
   * times the id plus the number of exchanges.
   */
  claim(context, run, deeds, awardId) {
    const { taken, counters } = deeds;
    const card = row('StarCard', awardId);
    if (card) return claimStarCard(context.player, heroOfCall(run, deeds), deeds, card);
    const step = rowsOf(run, 'HeroRecruit').get(String(awardId));
    if (step) {
      need(!taken[awardId] && (counters.draws ?? 0) >= step.num, Text.NOT_REACHED);
      taken[awardId] = 1;
      const reward = callText(run, deeds, step.rewards);
      const [{ id, count }] = parseRewards(reward);
      addMessage(context, run, 'record', `${profileOf(context.player).name},${id},${count}`);
      return { row: awardId, reward };
    }
    const [id, count] = awardId < 1000 ? [awardId, 1] : [Math.floor(awardId / 1000), awardId % 1000];
    const offer = rowsOf(run, 'HeroRecruitShop', 1).get(String(id));
    need(offer && count > 0);
    if (offer.rechargeid) return claimPack(deeds, giftOfCall(run, deeds, offer));
    const key = purchaseKey(id, offer.times, context.now);
    need((taken[key] ?? 0) + count <= offer.time, Text.NONE_LEFT_FOR_YOU);
    pay(context, multiplyRewards(offer.cost, count));
    taken[key] = (taken[key] ?? 0) + count;
    return { row: id, reward: multiplyRewards(callText(run, deeds, offer.rewards), count) };
  },
  sell({ player }, run, deeds, product, [id]) {
    const card = row('StarCard', id);
    if (card) return sellStarCard(player, heroOfCall(run, deeds), deeds, card, product);
    const offer = rowsOf(run, 'HeroRecruitShop', 1).get(id);
    return sellPack(deeds, offer && giftOfCall(run, deeds, offer), product);
  },
  /** Returns the gold for battles that the player has bought and not fought. */
  owed({ player }, run) {
    const { counters, battlesLeft } = challengesOf(player, run);
    const unused = Math.min(counters.buyTime ?? 0, battlesLeft);
    counters.atkTime = (counters.atkTime ?? 0) + Math.max(0, unused);
    return unused > 0 ? [`3:${GOLD}:${unused * numberSetting(Setting.CALL_CHALLENGE_PRICE)}`] : [];
  },
});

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
  open(context, instId) {
    const run = runningOf(context, CALL);
    const { player } = context;
    need(challengesOf(context.player, run).battlesLeft > 0, Text.NONE_LEFT_FOR_YOU);
    const chief = Number(candidatesOf(run, deedsOf(player, run))[0]);
    return openStage(player, BattleType.COMBAT_TYPE_HERO_RECRUIT, instId, {
      stage: `${run.activityId}-${chief}`,
      level: attributesOf(player)[LEVEL],
      power: ENEMY_POWER_SHARE * teamPower(player),
      chief,
    });
  },
  stake(context) {
    const run = runningOf(context, CALL);
    return { activityId: run.activityId, dropStr: [...rowsOf(run, 'FBHeroRecruit', 2).values()].at(-1)!.rewards };
  },
  end(context, { stars, stake: { activityId, dropStr } }) {
    const run = stillRunning(context, activityId);
    if (run) {
      const { counters } = challengesOf(context.player, run);
      counters.atkTime = (counters.atkTime ?? 0) + 1;
      sendActivityChanges(context, run);
    }
    if (!stars) return;
    give(context, dropStr);
    return { dropStr };
  },
});
