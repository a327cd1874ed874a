import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { cityOfStage, heroFightId, placeOfStage, rowsFrom } from '../../src/worldmap/rules';
import { attributesOf, FOOD, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { on } from '../core/handlers';
import { need } from '../core/Refusal';
import { give, countInBag, pay, parseRewards, multiplyRewards, mergeRewards } from '../player/rewards';
import { onSign } from '../player/signs';
import { numberSetting, row, table } from '../core/tables';
import { campaignDefeats, citiesOf, cityRecord, isCleared } from './campaign';

// What the player gets in the cities of the campaign: rewards for stars and for whole cities, a bonus from time to
// time, the souls of the hero who lives there and is visited, and the drops of hero stages that are swept (won again
// without a battle).

const heroFightCount = (city: number) => rowsFrom(heroFightId(city, 1), (id) => row('FBCITYHERO', id)).length;

const starRewardsOf = (id: number) => splitList(row('CITY', id)?.starRewards, ';').map((tier) => tier.split('|'));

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
  const starsWon = city?.stars.reduce((sum, stars) => sum + stars, 0) ?? 0;
  const open = starRewardsOf(cityId).flatMap(([stars, reward], i) =>
    city && city.taken[i] !== '1' && starsWon >= Number(stars) && (pos === -1 || pos === i) ? [{ i, reward }] : [],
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

const MOST_SWEEPS = 1000;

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
    const isWanted = !value || Number(value) === Number(id);
    const lastClaim = Number(signs[`cityPass_${id}`] ?? 0);
    const waited = now - lastClaim;
    const isReady = isCleared(player, Number(id)) && waited >= city.bonuscd;
    if (!city.citybonus || !isWanted || !isReady) continue;

    const times = lastClaim ? Math.floor(Math.min(waited, longest) / city.bonuscd) : 1;
    bonuses.push(multiplyRewards(city.citybonus, times));
    // Keep the time that has already passed towards the next bonus.
    const isWithinLimit = !!lastClaim && waited < longest;
    signs[`cityPass_${id}`] = String(isWithinLimit ? now - (waited % city.bonuscd) : now);
  }
  need(bonuses.length, Text.STAGES_BEFORE_FIRST);
  return mergeRewards(bonuses);
});
