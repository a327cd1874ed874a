import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { rootOf, techNeeds } from '../../src/home/tech/techRules';
import { RESEARCH_TIME } from '../../src/home/speedUps';
import { idleQueue, landsOf, queueCount, researchOf, techLevel } from './city';
import { settleHome } from './settleHome';
import { secondsToResearch } from './cityEffects';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { pay } from '../player/rewards';
import { paySpeedUp } from '../player/speedUps';
import { numberSetting, row } from '../core/tables';
import { researchTime } from '../shop/privilege';
import { payToFinishNow } from './finishNow';

// Requests for the technologies of the home city

const nowInSeconds = (context: Context) => Math.floor(context.now);

/** The player's technologies, after those that are due have been completed. */
function currentResearch(context: Context) {
  settleHome(context);
  return researchOf(context.player);
}

/** A technology with its level and current research, for the client. */
function techRecord(context: Context, techId: number) {
  const { level, end, queue } = currentResearch(context)[techId] ?? { level: 0, end: 0, queue: 0 };
  return {
    techId,
    techLv: level,
    techUpGradeEndTime: end,
    upgradeQueue: queue,
    addProsperity: techLevel(techId, level)?.boom ?? 0,
  };
}

/** Whether the player has the buildings and technologies that research requires (see `techNeeds`). */
function meetsConditions(player: Player, unlock: string, pretech?: string): boolean {
  const { buildings, techs } = techNeeds(unlock, pretech);
  const lands = Object.values(landsOf(player));
  const hasBuildings = buildings.every(
    ({ id, level, count }) => lands.filter((land) => land.build === id && land.level >= level).length >= count,
  );
  return hasBuildings && techs.every(({ id, level }) => (researchOf(player)[id]?.level ?? 0) >= level);
}

/** Refuses if the player may not research this level of a technology. Returns its cost and duration. */
function needResearchable(context: Context, techId: number, level: number) {
  const { player } = context;
  const current = currentResearch(context)[techId];
  const isBeingResearched = !!current?.end;
  const isNextLevel = level === (current?.level ?? 0) + 1;
  const tech = row('TECH_TREE', techId);
  // Technologies form trees. The root has the conditions for all of its tree.
  const root = row('TECH_TREE', rootOf(techId));
  const levelRow = techLevel(techId, level);
  need(tech && root && levelRow && isNextLevel && !isBeingResearched, Text.CONDITIONS_NOT_MET);
  const isUnlocked =
    meetsConditions(player, root.prebuilding) && meetsConditions(player, levelRow.unlock, tech.pretech);
  need(isUnlocked, Text.CONDITIONS_NOT_MET);
  return { cost: levelRow.cost, seconds: researchTime(context, secondsToResearch(player, levelRow.costTime)) };
}

on('ProtoManor_ManorGetTechInfoReq', (_request, context) => ({
  totalManorCollegeTechLineNum: queueCount(context),
  manorTechInfos: Object.keys(currentResearch(context)).map((id) => techRecord(context, Number(id))),
}));

on('ProtoManor_ManorGetOneTechInfoReq', ({ techId }, context) => ({ manorTechInfo: techRecord(context, techId) }));

/** Starts research. */
on('ProtoManor_ManorTechUpgradeReq', ({ techId, techLv }, context) => {
  const { cost, seconds } = needResearchable(context, techId, techLv);
  const technologies = currentResearch(context);
  const queue = idleQueue(context, technologies);
  need(queue, Text.LIMIT_REACHED);
  pay(context, cost);
  technologies[techId] = { level: techLv - 1, end: nowInSeconds(context) + seconds, queue };
  return { manorTechInfo: techRecord(context, techId) };
});

/** Completes research at once for gold. Running research only costs the remaining time. */
on('ProtoManor_ManorImmediateTechUpgradeReq', ({ techId, techLv }, context) => {
  const technologies = currentResearch(context);
  const running = technologies[techId];
  if (running?.end) {
    need(running.level + 1 === techLv, Text.CONDITIONS_NOT_MET);
    payToFinishNow(context, { seconds: running.end - nowInSeconds(context), cost: '' }, RESEARCH_TIME);
  } else payToFinishNow(context, needResearchable(context, techId, techLv), RESEARCH_TIME);
  // `techRecord` completes it, because it is due now.
  technologies[techId] = { level: techLv - 1, end: nowInSeconds(context), queue: 0 };
  return { manorTechInfo: techRecord(context, techId) };
});

/** Shortens research with items. In its last minutes it can be completed free of charge, without an item. */
on('ProtoManor_ManorSpeedTechUpgradeReq', (request, context) => {
  const tech = currentResearch(context)[request.techId];
  need(tech?.end, Text.CONDITIONS_NOT_MET);
  if (request.itemId) {
    const secondsLeft = tech.end - nowInSeconds(context);
    const seconds = paySpeedUp(context, request, { secondsLeft, shopType: GameDataConfig.SHOP_TYPE_TECH_CD });
    tech.end = Math.max(tech.end - seconds, nowInSeconds(context));
  } else {
    need(tech.end - context.now <= numberSetting(Setting.FREE_RESEARCH_SECONDS), Text.CONDITIONS_NOT_MET);
    tech.end = nowInSeconds(context);
  }
  return { manorTechInfo: techRecord(context, request.techId) };
});
