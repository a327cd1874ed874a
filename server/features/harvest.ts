/*
 * Lets a member of a legion levy what the legion's cities have yielded since his last levy. The
 * legion's dominion picks a level, the level fixes the hourly yield and the box of possible finds,
 * and the hours gathered multiply both. The time of the last levy is stored per player, and state
 * reports it for each city.
 */
import { HOUR } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { hourlyYield } from '../../src/legion/rules';
import { citiesOf, dominion } from '../cities';
import type { Context } from '../Context';
import { on } from '../handlers';
import { type Legion, needLegion, onGreeting } from '../legions';
import { need } from '../Refusal';
import { give, together } from '../rewards';
import { numberSetting, row, table } from '../tables';

/** Something of the level's finds turns up in this part of the hours. */
const FIND_AN_HOUR = 0.25;

/** Each member levies for himself what has gathered since he came or levied last. */
const lastOf = ({ player }: Context, legion: Legion) =>
  player.slice('harvest', () => ({ time: legion.members[player.uid].joined }));

function state(context: Context, legion: Legion, rewardStr = '') {
  const { time } = lastOf(context, legion);
  return {
    infos: citiesOf(context.server, legion.uid).map(({ id }) => ({ cityId: id, lastLevyTime: time })),
    time,
    rewardStr,
  };
}

onGreeting((context, legion) => context.push('ProtoFaction_FactionHarvestReq', state(context, legion)));

on('ProtoFaction_FactionHarvestReq', (_request, context) => {
  const { server, player, now } = context;
  const legion = needLegion(context);
  const own = lastOf(context, legion);
  const points = dominion(server, legion.uid);
  // Takes the last row that the points reach, so rows must stand in rising order of exp: with 0,
  // 100 and 300, a dominion of 250 gets the second.
  const level = [...table('FACTION_COLLECTION').values()].findLast(({ exp }) => points >= exp);
  const gathered = Math.min(now - own.time, numberSetting(Setting.LEVY_GATHERS));
  need(level && gathered >= numberSetting(Setting.LEVY_PAUSE));
  // Only full hours count: two and a half yield two, and the rest is gone, since the levy time is
  // then set to now.
  const hours = Math.floor(gathered / HOUR);
  const job = legion.members[player.uid].job;
  const bonus = row('FACTION_FAME', legion.fame)?.[`LegionLevyPeace${job}`] ?? 0;
  const finds = [...table('RATE_BOX').values()].filter(({ box }) => box === level.pro_reward);
  // Each hour draws for itself with a chance of one in four, so eight hours bring two finds on
  // average.
  const found = Array.from({ length: hours }, () =>
    Math.random() < FIND_AN_HOUR ? (finds[Math.floor(Math.random() * finds.length)]?.item ?? '') : '',
  ).filter(Boolean);
  const rewards = together([hourlyYield(level.in_reward, bonus, numberSetting(Setting.LEVY_PERIOD), hours), ...found]);
  own.time = Math.floor(now);
  give(context, rewards);
  return state(context, legion, rewards);
});
