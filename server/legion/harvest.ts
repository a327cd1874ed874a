import { HOUR } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { hourlyYield } from '../../src/legion/rules';
import { chargesSince } from '../../src/worldmap/cityRules';
import { citiesOf, type City, cityRow, dominionOf, isNormal, stockOf, takeStock } from '../cities/cities';
import type { Context } from '../core/Context';
import { dailyCountsOf } from '../core/daily';
import { on } from '../core/handlers';
import { type Legion, needLegion, onGreeting, onLegionInfo } from './legions';
import { owedToLeavers } from './legionShares';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { specialtyOf } from '../cities/specialties';
import { numberSetting, row, table } from '../core/tables';
import { translate } from '../core/translation';

/** Chance of an additional reward for each hour. */
const CHANCE_PER_HOUR = 0.25;

/** When the member last harvested the cities, or joined the legion if that was later. */
function lastHarvestOf({ player }: Context, legion: Legion) {
  const lastHarvest = player.slice('harvest', () => ({ time: 0 }));
  lastHarvest.time = Math.max(lastHarvest.time, legion.members[player.uid].joined);
  return lastHarvest;
}

const isSeason = ({ server, now }: Context) => !!server.season && now < server.season.end;

function harvestState(context: Context, legion: Legion, rewardStr = '') {
  const { time } = lastHarvestOf(context, legion);
  return {
    infos: citiesOf(context.server, legion.uid).map(({ id }) => ({
      cityId: id,
      lastLevyTime: isSeason(context) ? lastHarvestIn(context, legion, id) : time,
    })),
    time,
    rewardStr,
  };
}

// In a season each city has a stock of its own, and each harvest takes a part of it

/** Percentage of the full stock that one harvest takes. */
const PERCENT_PER_HARVEST = 3;
const cityHarvestsOf = (player: Player) => player.slice<Record<string, number>>('cityHarvests', () => ({}));
const lastHarvestIn = ({ player }: Context, legion: Legion, city: number) =>
  Math.max(cityHarvestsOf(player)[city] ?? 0, legion.members[player.uid].joined);

function harvestOf(context: Context, legion: Legion, city: City): string {
  const { server, player, now } = context;
  const { collectionTime, collection, maxRes } = cityRow(city.id);
  const last = lastHarvestIn(context, legion, city.id);
  const charges = chargesSince(last, now, collectionTime, collection);
  const stock = stockOf(city, now);
  const share = Math.min(stock, charges * PERCENT_PER_HARVEST);
  if (!share) return '';
  const since = charges < collection ? last : now - charges * collectionTime;
  // Time for which there was not enough stock is kept for the next harvest. Otherwise a city with little stock might
  // never give any.
  cityHarvestsOf(player)[city.id] = Math.floor(since + (share / PERCENT_PER_HARVEST) * collectionTime);
  takeStock(server, city, share);
  const job = legion.members[player.uid].job as 1;
  const bonuses = new Map(
    splitList(row('FACTION_FAME', legion.fame)?.[`LegionLevy${job}`]).map(
      (pair) => pair.split(':').map(Number) as [number, number],
    ),
  );
  return splitList(maxRes)
    .map((entry) => entry.split(':').map(Number))
    .map(([type, id, count]) => {
      const bonus = bonuses.get(id) ?? 0;
      return [type, id, Math.floor((count * share * (10_000 + bonus)) / 1_000_000)].join(':');
    })
    .join(',');
}

onGreeting(
  (context, legion) => context.push('ProtoFaction_FactionHarvestReq', harvestState(context, legion)),
  ({ server }, { uid }) =>
    citiesOf(server, uid)
      .map(({ id }) => id)
      .join(),
);

/** What the member harvests now from one city, or from all; '' if it is too early. */
function takeHarvest(context: Context, legion: Legion, cityId = 0): string {
  const { server, player, now } = context;
  if (isSeason(context)) {
    const cities = citiesOf(server, legion.uid).filter(({ id }) => !cityId || id === cityId);
    return mergeRewards(cities.map((city) => harvestOf(context, legion, city)).filter(Boolean));
  }
  const lastHarvest = lastHarvestOf(context, legion);
  const points = dominionOf(server, legion.uid);
  const level = [...table('FACTION_COLLECTION').values()].findLast(({ exp }) => points >= exp);
  const gathered = Math.min(now - lastHarvest.time, numberSetting(Setting.MAX_HOUR));
  if (!level || gathered < numberSetting(Setting.LOW_HOUR)) return '';
  const hours = Math.floor(gathered / HOUR);
  const job = legion.members[player.uid].job;
  const bonus = row('FACTION_FAME', legion.fame)?.[`LegionLevyPeace${job}`] ?? 0;
  const finds = [...table('RATE_BOX').values()].filter(({ box }) => box === level.pro_reward);
  const found = Array.from({ length: hours }, () =>
    Math.random() < CHANCE_PER_HOUR ? (finds[Math.floor(Math.random() * finds.length)]?.item ?? '') : '',
  ).filter(Boolean);
  lastHarvest.time = Math.floor(now);
  return mergeRewards([hourlyYield(level.in_reward, bonus, numberSetting(Setting.BASE_HOUR), hours), ...found]);
}

on('ProtoFaction_FactionHarvestReq', ({ cityId }, context) => {
  const legion = needLegion(context);
  const rewards = takeHarvest(context, legion, cityId);
  need(rewards);
  give(context, rewards);
  return harvestState(context, legion, rewards);
});

owedToLeavers((context, legion) => ({
  [translate('The harvest of the cities')]: [takeHarvest(context, legion)].filter(Boolean),
}));

// Specialties of the legion's cities, once a day for each member

onLegionInfo(({ player, now }) => ({ specialtyBox: dailyCountsOf(player, now).specialties ?? 0 }));

on('ProtoFaction_FactionGetSpecialtyBoxReq', (_request, context) => {
  const { server, player, now } = context;
  const cities = citiesOf(server, needLegion(context).uid).filter(({ id }) => isNormal(id));
  const today = dailyCountsOf(player, now);
  need(cities.length && !today.specialties);
  today.specialties = 1;
  const goods = cities.map(({ id }) => specialtyOf(id, now));
  const rewardStr = mergeRewards(goods.map(({ itemId, itemNum }) => `3:${itemId}:${itemNum}`));
  give(context, rewardStr);
  return { rewardStr };
});
