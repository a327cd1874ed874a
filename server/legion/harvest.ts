import { HOUR } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { hourlyYield } from '../../src/legion/rules';
import { chargesSince } from '../../src/worldmap/cityRules';
import { citiesOf, type City, cityRow, dominionOf, stockOf } from '../cities/cities';
import { takeStock } from '../cities/cityOwners';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { type Legion, needLegion } from './legions';
import { onGreeting } from './legionMessages';
import { owedToLeavers } from './legionShares';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { numberSetting, row, type Row, table } from '../core/tables';
import { translate } from '../core/translation';

// Members harvest the cities of their legion. In a season each city has a stock of its own, of which each harvest takes
// a part (`harvestCity`). Otherwise all cities are harvested together (`harvestTogether`). In both cases the goods
// depend on the time since the member's last harvest, and on his post.

on('ProtoFaction_FactionHarvestReq', ({ cityId }, context) => {
  const legion = needLegion(context);
  const rewards = takeHarvest(context, legion, cityId);
  need(rewards);
  give(context, rewards);
  return harvestState(context, legion, rewards);
});

/** Harvests all cities of the legion, in a season only `cityId` if it is given. Returns '' if it is too early. */
function takeHarvest(context: Context, legion: Legion, cityId = 0): string {
  if (!isSeason(context)) return harvestTogether(context, legion);
  const cities = citiesOf(context.server, legion.uid).filter(({ id }) => !cityId || id === cityId);
  return mergeRewards(cities.map((city) => harvestCity(context, legion, city)).filter(Boolean));
}

const isSeason = ({ server, now }: Context) => !!server.season && now < server.season.end;

// All cities together

const noHarvest = () => ({ time: 0 });

/** When the member last harvested the cities, or joined the legion if that was later. */
const lastHarvestOf = ({ player }: Context, legion: Legion): number =>
  Math.max(player.look('harvest', noHarvest).time, legion.members[player.uid].joined);

/** Chance of an additional reward for each hour. */
const CHANCE_PER_HOUR = 0.25;

/**
 * Harvests all cities when no season is running. The goods depend on how many and how large cities the legion has, and
 * on the hours since the member's last harvest. Returns '' if it is too early.
 */
function harvestTogether(context: Context, legion: Legion): string {
  const { server, player, now } = context;
  const points = dominionOf(server, legion.uid);
  // Undefined if the legion has too few or too small cities.
  const level = [...table('FACTION_COLLECTION').values()].findLast(({ exp: neededPoints }) => points >= neededPoints);
  const [shortestSeconds, longestSeconds] = [numberSetting(Setting.LOW_HOUR), numberSetting(Setting.MAX_HOUR)];
  const seconds = Math.min(now - lastHarvestOf(context, legion), longestSeconds);
  if (!level || seconds < shortestSeconds) return '';
  player.slice('harvest', noHarvest).time = Math.floor(now);

  const hours = Math.floor(seconds / HOUR);
  // How much more the member's post brings him, in hundredths of a percent.
  const bonus = row('FACTION_FAME', legion.fame)?.[`LegionLevyPeace${legion.members[player.uid].job}`] ?? 0;
  const goods = hourlyYield(level.in_reward, bonus, numberSetting(Setting.BASE_HOUR), hours);

  const randomRewards = [...table('RATE_BOX').values()].filter(({ box }) => box === level.pro_reward);
  const found = Array.from({ length: hours }, () =>
    Math.random() < CHANCE_PER_HOUR
      ? (randomRewards[Math.floor(Math.random() * randomRewards.length)]?.item ?? '')
      : '',
  );
  return mergeRewards([goods, ...found.filter(Boolean)]);
}

// City by city, in a season

const cityHarvestsOf = (player: Player) => player.slice<Record<string, number>>('cityHarvests', () => ({}));

const lastHarvestIn = ({ player }: Context, legion: Legion, city: number) =>
  Math.max(cityHarvestsOf(player)[city] ?? 0, legion.members[player.uid].joined);

/** Percentage of the full stock that one harvest takes. */
const PERCENT_PER_HARVEST = 3;

/**
 * Takes a member's harvest from the stock of one city and returns the goods; '' if there are none. The longer he has
 * waited, the more he gets, as far as the stock lasts.
 */
function harvestCity(context: Context, legion: Legion, city: City): string {
  const { server, player, now } = context;
  const { collectionTime: secondsPerHarvest, collection: mostHarvests, maxRes: fullStock } = cityRow(city.id);
  const lastHarvest = lastHarvestIn(context, legion, city.id);
  // The player can take one harvest for each full period since the last one, up to `mostHarvests`.
  const waitedHarvests = chargesSince(lastHarvest, now, secondsPerHarvest, mostHarvests);
  const percentInStock = stockOf(city, now);
  const harvestedPercent = Math.min(percentInStock, waitedHarvests * PERCENT_PER_HARVEST);
  if (!harvestedPercent) return '';
  cityHarvestsOf(player)[city.id] = startOfNextWait(lastHarvest, now, harvestedPercent, cityRow(city.id));
  takeStock(server, city, harvestedPercent);

  // How much more the member's post brings him, in hundredths of a percent. Outside of seasons it is one number for all
  // goods (`LegionLevyPeace…`), here one for each: "id:bonus,…".
  const job = legion.members[player.uid].job as 1;
  const bonuses = splitList(row('FACTION_FAME', legion.fame)?.[`LegionLevy${job}`]);
  const bonusById = new Map(bonuses.map((entry) => entry.split(':').map(Number) as [number, number]));
  return splitList(fullStock)
    .map((entry) => entry.split(':').map(Number))
    .map(([type, id, count]) => {
      const bonus = bonusById.get(id) ?? 0;
      // Divided by 100 for the percentage, and by 10,000 for the bonus.
      return [type, id, Math.floor((count * harvestedPercent * (10_000 + bonus)) / 1_000_000)].join(':');
    })
    .join(',');
}

/**
 * The time that is saved as that of the last harvest, after one that has taken `percent` of the full stock. It is
 * earlier than now if the stock was too small for all harvests for which the member has waited: he keeps the others.
 * Otherwise a city with little stock might never give any.
 */
function startOfNextWait(lastHarvest: number, now: number, percent: number, city: Row<'CITY'>): number {
  const { collectionTime: secondsPerHarvest, collection: mostHarvests } = city;
  const longestWait = mostHarvests * secondsPerHarvest;
  const hasWaitedSince = Math.max(lastHarvest, now - longestWait);
  const paidSeconds = (percent / PERCENT_PER_HARVEST) * secondsPerHarvest;
  return Math.floor(hasWaitedSince + paidSeconds);
}

// The last harvests for clients, and the last one of a member who leaves

// Sent to members at each login, and again when the legion's cities change.
onGreeting(
  (context, legion) => context.push('ProtoFaction_FactionHarvestReq', harvestState(context, legion)),
  ({ server }, { uid }) =>
    citiesOf(server, uid)
      .map(({ id }) => id)
      .join(),
);

/** When the player last harvested each of his legion's cities, and what he has just harvested (`rewardStr`). */
function harvestState(context: Context, legion: Legion, rewardStr = '') {
  const time = lastHarvestOf(context, legion);
  return {
    infos: citiesOf(context.server, legion.uid).map(({ id }) => ({
      cityId: id,
      // Only in a season are cities harvested one by one.
      lastLevyTime: isSeason(context) ? lastHarvestIn(context, legion, id) : time,
    })),
    time,
    rewardStr,
  };
}

owedToLeavers((context, legion) => ({
  [translate('The harvest of the cities')]: [takeHarvest(context, legion)].filter(Boolean),
}));
