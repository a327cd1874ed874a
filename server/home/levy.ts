import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { LEVIES, type Levy, levyYield, TAXES_MAX_POINT } from '../../src/home/taxes/levyRules';
import { attributesOf, GOLD, VIP_LEVEL } from '../player/attributes';
import { settleHome } from './settleHome';
import { cityTotals } from './cityEffects';
import type { Context } from '../core/Context';
import { dailyCountsOf, nextDay } from '../core/daily';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, ITEM, pay } from '../player/rewards';
import { numberSetting, row } from '../core/tables';

// The player levies resources from his home city: a few times a day free of charge, then for gold. A rich levy brings
// several times as much.

const FREE_A_DAY = 3;
const GOLD_PER_LEVY = 10;
/**
 * Points after a rich levy (one that brings several times the resources). Each poor levy adds points, which make a rich
 * one more likely.
 */
const FEWEST_POINTS = 60;
const POINTS_PER_LEVY = 20;
const RICH_LEVY_FACTORS = [2, 2, 2, 3, 3, 4];

const levyPointsOf = (player: Player) => player.slice('levy', () => ({ points: FEWEST_POINTS }));

/** How often the player can still levy a resource free of charge today, and the price of the next levy after that. */
function infoOf({ player, now }: Context, type: string) {
  const leviesToday = dailyCountsOf(player, now)[type] ?? 0;
  const paidLevies = Math.max(leviesToday - FREE_A_DAY, 0);
  return {
    type,
    resourcesLevyTimes: paidLevies,
    resourcesCost: GOLD_PER_LEVY * (paidLevies + 1),
    resourcesFreeTimes: Math.max(FREE_A_DAY - leviesToday, 0),
  };
}

function levyState(context: Context) {
  const { points } = levyPointsOf(context.player);
  return {
    resetResourcesFreeTime: nextDay(context.now) * 1000,
    LevyResourcesInfo: Object.keys(LEVIES).map((type) => infoOf(context, type)),
    critPoint: points,
    freePointCrit: Math.floor((100 * points) / TAXES_MAX_POINT),
  };
}

on('ProtoPlayer_PlayerLevyInfoReq', (_request, context) => levyState(context));

/** Levies a resource from the home city. The amount depends on the city's production of this resource. */
on('ProtoPlayer_PlayerLevySilverFoodReq', ({ type }, context) => {
  const { player, now } = context;
  const levy = Object.hasOwn(LEVIES, type) ? LEVIES[type as Levy] : undefined;
  need(levy && isOpen(player, FunctionManageIdx.HOME_TAXES));

  const { resourcesFreeTimes, resourcesLevyTimes: paidLevies, resourcesCost } = infoOf(context, type);
  if (!resourcesFreeTimes) {
    const mostPaidLevies = row('VIP', attributesOf(player)[VIP_LEVEL])?.[levy.paidTimes] ?? 0;
    need(paidLevies < mostPaidLevies);
    pay(context, `${ITEM}:${GOLD}:${resourcesCost}`);
  }

  settleHome(context);
  const counts = dailyCountsOf(player, now);
  counts[type] = (counts[type] ?? 0) + 1;
  const levyPoints = levyPointsOf(player);
  const isRich = Math.random() * TAXES_MAX_POINT < levyPoints.points;
  levyPoints.points = isRich ? FEWEST_POINTS : Math.min(levyPoints.points + POINTS_PER_LEVY, TAXES_MAX_POINT);
  const critRate = isRich ? RICH_LEVY_FACTORS[Math.floor(Math.random() * RICH_LEVY_FACTORS.length)] : 1;

  const perSecond = cityTotals(player)[`m${GameDataConfig.changeItemIDToObject(levy.item)}`] ?? 0;
  const amount = levyYield(perSecond, numberSetting) * critRate;
  give(context, `${ITEM}:${levy.item}:${amount}`);
  context.pushAfter('ProtoPlayer_PlayerLevyInfoReq', levyState(context));
  return {
    LevyResourcesInfo: [infoOf(context, type)],
    type,
    award: `${type}:${amount}`,
    critRate,
    critPoint: levyPoints.points,
  };
});
