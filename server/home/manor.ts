import { MINUTE } from '../../src/core/day';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { LIMIT_COLUMNS, buildingsFor, Obstacle, placeOf, REMOVABLE_TYPE } from '../../src/home/rules';
import { buildingLevel, idleQueue, type Land, landsOf, prosperityGained, pullDown, queueCount } from './city';
import { onBuilt, settleHome } from './settleHome';
import { citySums, techSums } from './citySums';
import { isAutomaticChoice, logAutomatic } from './builders';
import { timeToBuild, obstacleOf } from './buildingConditions';
import type { Context } from '../core/Context';
import { on, afterEachReply } from '../core/handlers';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { isSeasonOn } from '../core/season';
import { paySpeedUp } from '../player/speedUps';
import { existingRow, numberSetting, row, table } from '../core/tables';
import { payToFinishNow } from './finishNow';
import { lookOf, skinsOf } from './skins';
import { rootOf } from '../../src/home/tech/techRules';
import type { Player } from '../core/Player';
import { bonusesOf } from '../player/bonuses';

// Requests for the plots of the home city: put up and raise buildings, speed up the construction or complete it for
// gold, and pull buildings down. `Land` is a plot with its building; messages call it a manor.
//
// Nothing runs when a construction ends: the next request of the player completes buildings that are due
// (`settleHome`). `manorHarvest` harvests what buildings produce.

export const nowInSeconds = (context: Context) => Math.floor(context.now);

/** The player's plots, after buildings that are due have been completed. */
export function currentLands(context: Context) {
  settleHome(context);
  return landsOf(context.player);
}

on('ProtoManor_ManorGetManorInfoReq', (_request, context) => ({
  buildingSkinId: skinsOf(context.player).worn,
  totalManorLineNum: queueCount(context),
  playerManorList: { playerManor: Object.keys(currentLands(context)).map((id) => landRecord(context, id)) },
}));

on('ProtoManor_ManorGetOneBuildInfoReq', ({ manorId }, context) => ({ playerManor: landRecord(context, manorId) }));

/** A plot with its building and current construction, for the client. Completes buildings that are due first. */
export function landRecord(context: Context, id: number | string) {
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
    // All production time counts from the last harvest.
    totalProduceTime: 0,
    addProsperity: prosperityGained(context.player, id),
  };
}

on('ProtoManor_ManorUpGradeLineReq', (_request, context) => ({
  totalManorBuildLineNum: queueCount(context),
  totalManorCollegeTechLineNum: queueCount(context),
}));

// Building

/** Refuses without a text: the client itself shows the reason. */
export const NO_TEXT = 0;

/** Begins the construction of a building or of its next level. The player or automatic building has chosen it. */
on('ProtoManor_ManorBuildOneBuildOrUpGradeBuildReq', ({ manorId, buildId, buildLv }, context) => {
  const lands = currentLands(context);
  const isAutomatic = isAutomaticChoice(context, manorId);
  need(!isAutomatic || !obstacleOf(context.player, buildId, buildLv), NO_TEXT);
  needBuildable(context, manorId, buildId, buildLv);
  const queue = idleQueue(context, lands);
  need(queue, Text.LIMIT_REACHED);
  const { cost, seconds } = priceOf(context, buildId, buildLv);
  pay(context, cost);
  lands[manorId] ??= emptyLand(buildId);
  if (isAutomatic) logAutomatic(context, manorId);
  Object.assign(lands[manorId], { end: nowInSeconds(context) + seconds, queue });
  return { playerManor: landRecord(context, manorId) };
});

const HALL_PLOT = 1;

/** Refuses if the building may not be built or raised on this plot. */
function needBuildable(context: Context, plot: number, build: number, level: number): void {
  const { player, server } = context;
  const lands = currentLands(context);
  const land = lands[plot];
  if (land) need(!land.end && land.build === build && level === land.level + 1, Text.CONDITIONS_NOT_MET);
  else {
    // The level of the great hall opens plots and allows more buildings of each kind.
    const hallLevel = lands[HALL_PLOT].level;
    const levels = [...table('BUILD_NUM').values()];
    const openPlots = levels.filter(({ lv }) => lv <= hallLevel).flatMap(({ unlock }) => splitList(unlock));
    const allowedBuildings = buildingsFor(placeOf(lookOf(player), plot), isSeasonOn(server));
    const column = LIMIT_COLUMNS[build];
    const limit = column ? (levels.find(({ lv }) => lv === hallLevel)?.[column] ?? 0) : 0;
    const count = Object.values(lands).filter((other) => other.build === build).length;
    need(level === 1 && openPlots.includes(String(plot)), Text.CONDITIONS_NOT_MET);
    need(allowedBuildings.includes(build) && count < limit, Text.CONDITIONS_NOT_MET);
  }

  // Missing resources are accepted here, because the player may replace them by gold.
  const obstacle = obstacleOf(player, build, level);
  need(obstacle === Obstacle.NONE || obstacle === Obstacle.RESOURCES, Text.CONDITIONS_NOT_MET);
}

/** Cost and duration of a building's level. */
const priceOf = (context: Context, build: number, level: number) => ({
  cost: buildingLevel(build, level)!.cost,
  seconds: timeToBuild(context, build, level),
});

/** A plot on which the first level of a building is about to be built. */
const emptyLand = (build: number): Land => ({ build, level: 0, end: 0, queue: 0, harvested: 0 });

/** Completes a building or its next level at once for gold. Running construction only costs the remaining time. */
on('ProtoManor_ManorImmediateBuildOrUpGradeBuildReq', ({ manorId, buildId, buildLv }, context) => {
  const lands = currentLands(context);
  const land = lands[manorId];
  if (land?.end) {
    need(land.build === buildId && land.level + 1 === buildLv, Text.CONDITIONS_NOT_MET);
    payToFinishNow(context, { seconds: land.end - nowInSeconds(context), cost: '' });
  } else {
    needBuildable(context, manorId, buildId, buildLv);
    payToFinishNow(context, priceOf(context, buildId, buildLv));
  }
  lands[manorId] ??= emptyLand(buildId);
  // `landRecord` completes it, because it is due now.
  lands[manorId].end = nowInSeconds(context);
  return { playerManor: landRecord(context, manorId) };
});

/** Shortens construction with items. In its last minutes it can be completed free of charge, without an item. */
on('ProtoManor_ManorSpeedBuildUpgradeReq', (request, context) => {
  const land = currentLands(context)[request.manorId];
  need(land?.end, Text.CONDITIONS_NOT_MET);
  if (request.itemId) {
    const secondsLeft = land.end - nowInSeconds(context);
    const seconds = paySpeedUp(context, request, { secondsLeft, shopType: GameDataConfig.SHOP_TYPE_BUILD_CD });
    land.end = Math.max(land.end - seconds, nowInSeconds(context));
  } else {
    need(land.end - context.now <= numberSetting(Setting.FREE_BUILDING_SECONDS), Text.CONDITIONS_NOT_MET);
    land.end = nowInSeconds(context);
  }
  return { playerManor: landRecord(context, request.manorId) };
});

/** Notice about a building that took more than a minute, shown when it is completed. */
const BUILDING_COMPLETED_NOTICE = 1005;

/** Notifies the player of a completed building, unless it was quickly built or completed while he was away. */
onBuilt((context, at, { build, level }) => {
  if (context.now - at > MINUTE || buildingLevel(build, level)!.time <= MINUTE) return;
  context.push('ProtoChat_ChatPushNoticeReq', {
    noticeId: BUILDING_COMPLETED_NOTICE,
    noticeParam: `${build}_${level}`,
    textParams: [existingRow('BUILD', build).name, String(level)],
  });
});

// Removing buildings

/** Pulls down a building that produces resources, so that the plot is free for another one. */
on('ProtoManor_ManorRemoveBuildReq', ({ manorId }, context) => {
  const land = currentLands(context)[manorId];
  const isRemovable = row('BUILD', land?.build ?? 0)?.type === REMOVABLE_TYPE;
  need(land && !land.end && isRemovable, Text.CONDITIONS_NOT_MET);
  pullDown(context.player, manorId);
  context.push('ProtoPropertyS_PropertySUpdateReq', { propertySInfo: citySums(context.player) });
  return { manorId };
});

// Totals and technologies of the city

on('ProtoPropertyS_PropertySGetInfoReq', (_request, context) => {
  settleHome(context);
  return { propertySInfo: citySums(context.player) };
});

/** The bonuses for the city at the time of the last message to each player. */
const sentBonuses = new WeakMap<Player, string>();

/** Heroes and legion posts change the city's production, so send its sums whenever these bonuses change. */
afterEachReply((context) => {
  const { player } = context;
  const bonuses = bonusesOf(player, 'city');
  const sentBefore = sentBonuses.get(player);
  if (sentBefore === bonuses) return;
  sentBonuses.set(player, bonuses);
  if (sentBefore !== undefined)
    context.pushAfter('ProtoPropertyS_PropertySUpdateReq', { propertySInfo: citySums(player) });
});

/** All technologies of a tree. `techTreeId` is the id of the tree or of one of its technologies. */
on('ProtoPropertyS_PropertySTechInfoReq', ({ techTreeId }, context) => {
  settleHome(context);
  const isTree = techTreeId < 100;
  const tree = isTree ? techTreeId : rootOf(techTreeId);
  return { techAttr: techSums(context.player, (id) => rootOf(id) === tree) };
});
