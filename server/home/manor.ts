import { MINUTE } from '../../src/core/day';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import {
  LIMIT_COLUMNS,
  buildingsFor,
  HARVEST_FROM,
  Obstacle,
  placeOf,
  finishNowPrice,
  REMOVABLE_TYPE,
} from '../../src/home/rules';
import { GOLD } from '../player/attributes';
import { bonusesOf } from '../player/bonuses';
import {
  buildingLevel,
  citySums,
  cityTotals,
  idleQueue,
  type Land,
  landsOf,
  onBuilt,
  productionOf,
  prosperityGained,
  pullDown,
  queueCount,
  settleHome,
  techSums,
} from './city';
import { automaticState, isAutomaticChoice, logAutomatic, obstacleOf, timeToBuild } from './builders';
import type { Context } from '../core/Context';
import { afterEachAnswer, on, onRequest } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, ITEM, countInBag, pay, parseRewards } from '../player/rewards';
import { isSeasonOn } from '../core/season';
import { paySpeedUp } from '../player/speedUps';
import { numberSetting, row, table } from '../core/tables';
import { countDeed, Deed } from '../tasks/deeds';
import { lookOf, skinsOf } from './skins';

const HALL_PLOT = 1;
/** Refuses without a text: the client itself shows the reason. */
const NO_TEXT = 0;
/** Seconds after which a plot stops producing. */
const SECONDS_UNTIL_FULL = 43200;
/** Tolerance in seconds, since the client's clock may be ahead. */
const TOLERATED_SECONDS = 5;
/** Notice about a building that took more than a minute, shown when it is completed. */
const BUILDING_COMPLETED_NOTICE = 1005;

const nowInSeconds = (context: Context) => Math.floor(context.now);

function currentLands(context: Context) {
  settleHome(context);
  return landsOf(context.player);
}

function landRecord(context: Context, id: number | string) {
  const land = currentLands(context)[id];
  need(land, Text.CONDITIONS_NOT_MET);
  return {
    playerUid: context.player.uid,
    manorId: Number(id),
    buildId: land.build,
    level: land.level,
    upgradeEndTime: land.end,
    upgradeQueue: land.queue,
    foodSilverLastAcqTime: land.harvested,
    totalProduceTime: 0,
    addProsperity: prosperityGained(context.player, id),
  };
}

onBuilt((context, at, { build, level }) => {
  if (context.now - at > MINUTE || buildingLevel(build, level)!.time <= MINUTE) return;
  context.push('ProtoChat_ChatPushNoticeReq', {
    noticeId: BUILDING_COMPLETED_NOTICE,
    noticeParam: `${build}_${level}`,
    textParams: [row('BUILD', build)!.name, String(level)],
  });
});

const openedPlots = (hall: number) =>
  [...table('BUILD_NUM').values()].filter((one) => one.lv <= hall).flatMap((one) => splitList(one.unlock));

/** Whether the hall allows one more building of this kind. */
function hasRoomFor(lands: Record<string, Land>, build: number): boolean {
  const column = LIMIT_COLUMNS[build];
  const allowed = [...table('BUILD_NUM').values()].find(({ lv }) => lv === lands[HALL_PLOT].level);
  return !!column && Object.values(lands).filter((land) => land.build === build).length < (allowed?.[column] ?? 0);
}

/**
 * Refuses if the building may not be built or raised here. Returns the player's land, the row of the new level and its
 * duration.
 */
function needBuildable(context: Context, id: number, build: number, level: number) {
  const lands = currentLands(context);
  const land = lands[id];
  need(
    !land?.end &&
      (land
        ? land.build === build && land.level + 1 === level
        : level === 1 &&
          openedPlots(lands[HALL_PLOT].level).includes(String(id)) &&
          buildingsFor(placeOf(lookOf(context.player), id), isSeasonOn(context.server)).includes(build) &&
          hasRoomFor(lands, build)),
    Text.CONDITIONS_NOT_MET,
  );
  need(obstacleOf(context.player, build, level) < Obstacle.BUILDING, Text.CONDITIONS_NOT_MET);
  return { lands, step: buildingLevel(build, level)!, seconds: timeToBuild(context, build, level) };
}

on('ProtoPropertyS_PropertySGetInfoReq', (_request, context) => {
  settleHome(context);
  return { propertySInfo: citySums(context.player) };
});

const sentBonuses = new WeakMap<Player, string>();

/** Heroes and legion posts change the city's production, so send its sums whenever these bonuses change. */
afterEachAnswer((context) => {
  const { player } = context;
  const bonuses = bonusesOf(player, 'city');
  const sentBefore = sentBonuses.get(player);
  if (sentBefore === bonuses) return;
  sentBonuses.set(player, bonuses);
  if (sentBefore !== undefined)
    context.pushAfter('ProtoPropertyS_PropertySUpdateReq', { propertySInfo: citySums(player) });
});

on('ProtoPropertyS_PropertySTechInfoReq', ({ techTreeId }, context) => {
  settleHome(context);
  const root = techTreeId < 100 ? techTreeId : Math.floor(techTreeId / 10000);
  return { techAttr: techSums(context.player, (id) => Math.floor(id / 10000) === root) };
});

on('ProtoManor_ManorGetManorInfoReq', (_request, context) => ({
  buildingSkinId: skinsOf(context.player).worn,
  totalManorLineNum: queueCount(context),
  playerManorList: { playerManor: Object.keys(currentLands(context)).map((id) => landRecord(context, id)) },
}));

/** Saves the obstacle in the log of automatic building, although the request itself is refused. */
onRequest('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', (context, { manorId, buildId, buildLv }) => {
  settleHome(context);
  const obstacle = isAutomaticChoice(context, manorId) ? obstacleOf(context.player, buildId, buildLv) : Obstacle.NONE;
  if (obstacle) logAutomatic(context, manorId, obstacle);
});

on('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', ({ manorId, buildId, buildLv }, context) => {
  settleHome(context);
  const isForemans = isAutomaticChoice(context, manorId);
  need(!isForemans || !obstacleOf(context.player, buildId, buildLv), NO_TEXT);
  const { lands, step, seconds } = needBuildable(context, manorId, buildId, buildLv);
  const queue = idleQueue(context, lands);
  need(queue, Text.LIMIT_REACHED);
  pay(context, step.cost);
  lands[manorId] ??= { build: buildId, level: 0, end: 0, queue: 0, harvested: 0 };
  if (isForemans) logAutomatic(context, manorId);
  Object.assign(lands[manorId], { end: nowInSeconds(context) + seconds, queue });
  return { playerManor: landRecord(context, manorId) };
});

/** A building under construction only costs the remaining time. */
on('ProtoManor_ManorImmediateBuildOrUpGradeBuildReq', ({ manorId, buildId, buildLv }, context) => {
  const running = currentLands(context)[manorId];
  if (running?.end) {
    need(running.build === buildId && running.level + 1 === buildLv, Text.CONDITIONS_NOT_MET);
    pay(context, `${ITEM}:${GOLD}:${finishNowPrice(running.end - nowInSeconds(context), [], numberSetting)}`);
    running.end = nowInSeconds(context);
    return { playerManor: landRecord(context, manorId) };
  }
  const { lands, step, seconds } = needBuildable(context, manorId, buildId, buildLv);
  const costs = parseRewards(step.cost).map((cost) => ({
    ...cost,
    has: Math.min(countInBag(context.player, cost.id), cost.count),
  }));
  const lacks = costs.map(({ id, count, has }) => ({ id, count: count - has }));
  const gold = finishNowPrice(seconds, lacks, numberSetting);
  pay(context, [...costs.map(({ type, id, has }) => `${type}:${id}:${has}`), `${ITEM}:${GOLD}:${gold}`].join(','));
  lands[manorId] ??= { build: buildId, level: 0, end: 0, queue: 0, harvested: 0 };
  lands[manorId].end = nowInSeconds(context);
  return { playerManor: landRecord(context, manorId) };
});

on('ProtoManor_ManorSpeedBuildUpgradeReq', (request, context) => {
  const land = currentLands(context)[request.manorId];
  need(land?.end, Text.CONDITIONS_NOT_MET);
  if (request.itemId) {
    const secondsLeft = land.end - nowInSeconds(context);
    const seconds = paySpeedUp(context, request, { rest: secondsLeft, shopType: GameDataConfig.SHOP_TYPE_BUILD_CD });
    land.end = Math.max(land.end - seconds, nowInSeconds(context));
  } else {
    need(land.end - context.now <= numberSetting(Setting.FREE_BUILDING_SECONDS), Text.CONDITIONS_NOT_MET);
    land.end = nowInSeconds(context);
  }
  return { playerManor: landRecord(context, request.manorId) };
});

on('ProtoManor_ManorGetOneBuildInfoReq', ({ manorId }, context) => ({ playerManor: landRecord(context, manorId) }));

/** What does not fit into the warehouse stays on the plot. */
on('ProtoManor_ManorAcqSilverFoodAndResourcesReq', ({ manorId }, context) => {
  const { player } = context;
  const land = currentLands(context)[manorId];
  const product = row('BUILD', land?.build ?? 0)?.otype;
  need(land?.level && product, Text.CONDITIONS_NOT_MET);
  const seconds = Math.min(nowInSeconds(context) - land.harvested, SECONDS_UNTIL_FULL);
  const ripe = numberSetting(HARVEST_FROM) - TOLERATED_SECONDS;
  need(seconds >= ripe);
  const rate = productionOf(player, land);
  const store = cityTotals(player)[`s${GameDataConfig.changeItemIDToObject(product)}`] ?? Infinity;
  const room = Math.max(0, store - countInBag(player, product));
  const amount = Math.min(Math.floor(seconds * rate), room);
  need(amount > 0, NO_TEXT);
  const harvestedSeconds = amount < room ? seconds : Math.min(Math.ceil(amount / rate), seconds);
  land.harvested = nowInSeconds(context) - (seconds - harvestedSeconds);
  // Small harvests do not count for tasks: with an almost full warehouse a player could repeat them without end.
  if (harvestedSeconds >= ripe) countDeed(context, Deed.HARVESTED);
  give(context, `${ITEM}:${product}:${amount}`);
  context.pushAfter('ProtoManor_ManorGetOneBuildInfoReq', { playerManor: landRecord(context, manorId) });
  return { acqInfo: [`${manorId}_${amount}_0_${harvestedSeconds}`] };
});

on('ProtoManor_ManorRemoveBuildReq', ({ manorId }, context) => {
  const lands = currentLands(context);
  need(
    lands[manorId] && !lands[manorId].end && row('BUILD', lands[manorId].build)?.type === REMOVABLE_TYPE,
    Text.CONDITIONS_NOT_MET,
  );
  pullDown(context.player, manorId);
  context.push('ProtoPropertyS_PropertySUpdateReq', { propertySInfo: citySums(context.player) });
  return { manorId };
});

on('ProtoManor_ManorAutoMaticSucceedReq', (_request, context) => {
  settleHome(context);
  return automaticState(context);
});

on('ProtoManor_ManorUpGradeLineReq', (_request, context) => ({
  totalManorBuildLineNum: queueCount(context),
  totalManorCollegeTechLineNum: queueCount(context),
}));

/** Developer command: sets the level of a building. The client then requests the land again. */
export function setBuilding(context: Context, id: number, level: number): void {
  const land = currentLands(context)[id];
  need(land && buildingLevel(land.build, level));
  land.level = level;
  land.end = 0;
  land.queue = 0;
}
