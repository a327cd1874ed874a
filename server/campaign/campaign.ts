import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { compareStages, type ItemStage } from '../../src/hero/heroes/rules';
import { cityOfStage, heroFightId, placeOfStage, rowsFrom, stageId } from '../../src/worldmap/rules';
import { attributesOf, FOOD, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, countInBag, pay, parseRewards, multiplyRewards, mergeRewards } from '../player/rewards';
import { onSign } from '../player/signs';
import { memoize, numberSetting, row, table } from '../core/tables';

// The cities of the campaign: what the player has won there, the rewards for it, and what he can do in cities whose
// stages he has won, such as sweep these stages or visit the hero who lives there

const MOST_SWEEPS = 1000;

export interface City {
  stars: number[];
  heroStars: number[];
  passedAt: number;
  taken: string[];
  step: boolean;
  /** Whether the city's ruler has spoken to the player before the last battle. */
  greeted?: boolean;
  /** Server time of the player's first defeat in this city. */
  besieged?: number;
}

export const stageCount = memoize((city: number) => rowsFrom(stageId(city, 1), (id) => row('FBCITY', id)).length);
const heroFightCount = (city: number) => rowsFrom(heroFightId(city, 1), (id) => row('FBCITYHERO', id)).length;

export function citiesOf(player: Player): Record<string, City> {
  return player.slice('campaign', () => ({}));
}

export function cityRecord(player: Player, id: number): City {
  return (citiesOf(player)[id] ??= {
    stars: [],
    heroStars: [],
    passedAt: 0,
    taken: [],
    step: false,
  });
}

export const isCleared = (player: Player, id: number) =>
  id < 1 || (citiesOf(player)[id]?.stars.length ?? 0) >= stageCount(id);

/**
 * Hero stages (additional battles of a campaign city) that drop an item. If players buy the item for gold, the first of
 * these stages determines its price.
 */
export function stagesWith(player: Player, itemId: number): ItemStage[] {
  return [...table('FBCITYHERO').values()]
    .flatMap(({ id, rewards_show1: drops, battleFood }) => {
      const drop = parseRewards(drops).find((reward) => reward.id === itemId);
      if (!drop) return [];
      const cityID = cityOfStage(id);
      const place = placeOfStage(id);
      return {
        id,
        cityID,
        instanceID: place + 1,
        food: Math.max(1, battleFood),
        drops: drop.count,
        isLocked: !isCleared(player, cityID),
        stars: citiesOf(player)[cityID]?.heroStars[place] ?? 0,
      };
    })
    .sort(compareStages);
}

/**
 * Number of campaign cities in which the player has won all stages except the hero stages, counted from the first city
 * up to the first unfinished one.
 */
export function countClearedCities(player: Player): number {
  let count = 0;
  while (stageCount(count + 1) && isCleared(player, count + 1)) count++;
  return count;
}

const starRewardsOf = (id: number) => splitList(row('CITY', id)?.starRewards, ';').map((tier) => tier.split('|'));
const totalStars = (city: City) => city.stars.reduce((sum, stars) => sum + stars, 0);

/**
 * How often the player has visited the hero of a city today, free of charge and for a price. `add` counts further
 * visits.
 */
function visitsOf({ player, now }: Context, city: number | string) {
  const counts = dailyCountsOf(player, now);
  const freeKey = `freeVisits${city}`;
  const paidKey = `visits${city}`;
  return {
    free: counts[freeKey] ?? 0,
    paid: counts[paidKey] ?? 0,
    add(newFree: number, newPaid: number): void {
      this.free += newFree;
      this.paid += newPaid;
      counts[freeKey] = this.free;
      counts[paidKey] = this.paid;
    },
  };
}

/** How often the player has lost in the campaign. After the first defeat, the client shows how to become stronger. */
export const campaignDefeats = (player: Player) => player.slice('campaignLost', () => ({ count: 0 }));

on('ProtoInstance_InstanceGetInstInfoReq', (_request, context) => ({
  instInfoMap: Object.fromEntries(
    Object.entries(citiesOf(context.player)).map(([id, city]) => [
      id,
      {
        cityId: Number(id),
        commStar: city.stars,
        ordinaryStar: city.heroStars,
        passValid: isCleared(context.player, Number(id)),
        passHeroValid: city.heroStars.length > 0 && city.heroStars.length >= heroFightCount(Number(id)),
        baifangTimes: visitsOf(context, id).paid,
        freeTimes: visitsOf(context, id).free,
        passtime: city.passedAt,
        stepReward: city.step,
        starRewards: starRewardsOf(Number(id))
          .map((_, i) => city.taken[i] ?? '0')
          .join(','),
      },
    ]),
  ),
  instlose: campaignDefeats(context.player).count,
}));

on('ProtoInstance_InstanceGetStarRewardReq', ({ cityId, pos }, context) => {
  const city = citiesOf(context.player)[cityId];
  const open = starRewardsOf(cityId).flatMap(([stars, reward], i) =>
    city && city.taken[i] !== '1' && totalStars(city) >= Number(stars) && (pos === -1 || pos === i)
      ? [{ i, reward }]
      : [],
  );
  need(city && open.length);
  for (const { i } of open) city.taken[i] = '1';
  const reward = mergeRewards(open.map((tier) => tier.reward));
  give(context, reward);
  return { cityId, pos, reward };
});

on('ProtoInstance_InstanceGetStepRewardReq', ({ cityId }, context) => {
  const reward = row('CITY', cityId)?.Mutirewards ?? '';
  need(reward && isCleared(context.player, cityId) && !citiesOf(context.player)[cityId]?.step);
  cityRecord(context.player, cityId).step = true;
  give(context, reward);
  return { cityId, reward };
});

on('ProtoInstance_InstanceVisitReq', ({ cityId, visitnum }, context) => {
  const { player } = context;
  const template = row('CITY', cityId);
  const hero = row('HERO', template?.heroId ?? 0);
  const city = citiesOf(player)[cityId];
  need(hero && city && city.heroStars.length >= heroFightCount(cityId), Text.STAGES_BEFORE_FIRST);
  const visits = visitsOf(context, cityId);
  const free = Math.min(visitnum, (template?.freetime ?? 0) - visits.free);
  const allowance = (row('VIP', attributesOf(player)[VIP_LEVEL])?.visitTimes ?? 0) - visits.paid;
  const paid = Math.min(visitnum - free, allowance);
  need(free + paid > 0, Text.STAGES_BEFORE_FIRST);
  const [type, item, count] = hero.visitNum.split(':').map(Number);
  if (paid) pay(context, `${type}:${item}:${count * paid}`);
  visits.add(free, paid);
  give(context, `3:${hero.needSoul}:${free + paid}`);
  return { visitnum: visits.paid, freenum: visits.free };
});

/**
 * Sweeps a hero stage (wins it again without a battle) as often as the player's food allows. If the request names an
 * item, sweeping ends when enough of it has dropped.
 */
on('ProtoInstance_InstanceMopupInstReq', ({ instId, num, itemInfo }, context) => {
  const { player } = context;
  const stage = row('FBCITYHERO', instId);
  need(
    stage && num > 0 && citiesOf(player)[cityOfStage(instId)]?.heroStars[placeOfStage(instId)],
    Text.STAGES_BEFORE_FIRST,
  );

  const drop = parseRewards(stage.rewards_show1);
  const [item, missing] = itemInfo.split(':').map(Number);
  const each = drop.find((piece) => piece.id === item)?.count ?? 0;
  const food = stage.battleFood;
  const count = Math.min(
    num,
    Math.floor(countInBag(player, FOOD) / food),
    each ? Math.ceil(missing / each) : MOST_SWEEPS,
    MOST_SWEEPS,
  );

  need(count > 0, Text.NOT_ENOUGH);
  pay(context, `3:${FOOD}:${food * count}`);
  give(context, drop.map((piece) => `${piece.type}:${piece.id}:${piece.count * count}`).join(','));
  return { dropStr: Array.from({ length: count }, () => stage.rewards_show1) };
});

/**
 * Gives the bonus of a city whose stages are all won. An empty `value` claims the bonuses of all such cities that are
 * ready.
 */
onSign('cityPass', (value, { player, now }, signs) => {
  const longest = numberSetting(Setting.LONGEST_CITY_BONUS);
  const bonuses: string[] = [];
  for (const [id, city] of table('CITY')) {
    const since = Number(signs[`cityPass_${id}`] ?? 0);
    const passed = now - since;
    if (
      !city.citybonus ||
      (value && Number(value) !== Number(id)) ||
      !isCleared(player, Number(id)) ||
      passed < city.bonuscd
    )
      continue;
    bonuses.push(multiplyRewards(city.citybonus, since ? Math.floor(Math.min(passed, longest) / city.bonuscd) : 1));
    // Keep the time that has already passed towards the next bonus.
    signs[`cityPass_${id}`] = String(since && passed < longest ? now - (passed % city.bonuscd) : now);
  }
  need(bonuses.length, Text.STAGES_BEFORE_FIRST);
  return mergeRewards(bonuses);
});

/**
 * Developer command: wins all stages of the earlier cities and the first `place` stages of city `cityId`, with three
 * stars each.
 */
export function openStages(player: Player, cityId: number, place: number): void {
  need(stageCount(cityId) >= place);
  for (let id = 1; id <= cityId; id++)
    cityRecord(player, id).stars = Array(id < cityId ? stageCount(id) : place).fill(3);
}
