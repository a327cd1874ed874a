import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { rootOf, techNeeds } from '../../src/home/techRules';
import { finishNowPrice, RESEARCH_TIME } from '../../src/home/rules';
import { GOLD } from '../player/attributes';
import { durationOf, idleQueue, landsOf, queueCount, researchOf, settleHome, techLevel } from './city';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { ITEM, countInBag, pay, parseRewards } from '../player/rewards';
import { paySpeedUp } from '../player/speedUps';
import { numberSetting, row } from '../core/tables';
import { researchTime } from '../shop/privilege';

const nowInSeconds = (context: Context) => Math.floor(context.now);

function currentResearch(context: Context) {
  settleHome(context);
  return researchOf(context.player);
}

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

function meetsConditions(player: Player, unlock: string, pretech?: string): boolean {
  const { buildings, techs } = techNeeds(unlock, pretech);
  const lands = Object.values(landsOf(player));
  return (
    buildings.every(
      ({ id, level, count }) => lands.filter((land) => land.build === id && land.level >= level).length >= count,
    ) && techs.every(({ id, level }) => (researchOf(player)[id]?.level ?? 0) >= level)
  );
}

/** Refuses if the player may not research this level. Returns its cost and duration. */
function needResearchable(context: Context, techId: number, level: number) {
  const { player } = context;
  const tech = currentResearch(context)[techId];
  const tree = row('TECH_TREE', techId);
  const root = row('TECH_TREE', rootOf(techId));
  const step = techLevel(techId, level);
  need(tree && root && step && !tech?.end && (tech?.level ?? 0) + 1 === level, Text.CONDITIONS_NOT_MET);
  need(
    meetsConditions(player, root.prebuilding) && meetsConditions(player, step.unlock, tree.pretech),
    Text.CONDITIONS_NOT_MET,
  );
  return { cost: step.cost, seconds: researchTime(context, durationOf(player, 'rt', step.costTime)) };
}

on('ProtoManor_ManorGetTechInfoReq', (_request, context) => ({
  totalManorCollegeTechLineNum: queueCount(context),
  manorTechInfos: Object.keys(currentResearch(context)).map((id) => techRecord(context, Number(id))),
}));

on('ProtoManor_ManorGetOneTechInfoReq', ({ techId }, context) => ({ manorTechInfo: techRecord(context, techId) }));

on('ProtoManor_ManorTechUpgradeReq', ({ techId, techLv }, context) => {
  const { cost, seconds } = needResearchable(context, techId, techLv);
  const technologies = currentResearch(context);
  const queue = idleQueue(context, technologies);
  need(queue, Text.LIMIT_REACHED);
  pay(context, cost);
  technologies[techId] = { level: techLv - 1, end: nowInSeconds(context) + seconds, queue };
  return { manorTechInfo: techRecord(context, techId) };
});

on('ProtoManor_ManorImmediateTechUpgradeReq', ({ techId, techLv }, context) => {
  const technologies = currentResearch(context);
  const running = technologies[techId];
  const gold = (seconds: number, lacks: { id: number; count: number }[] = []) =>
    `${ITEM}:${GOLD}:${finishNowPrice(seconds, lacks, numberSetting, RESEARCH_TIME)}`;
  if (running?.end) {
    need(running.level + 1 === techLv, Text.CONDITIONS_NOT_MET);
    pay(context, gold(running.end - nowInSeconds(context)));
  } else {
    const { cost, seconds } = needResearchable(context, techId, techLv);
    const costs = parseRewards(cost).map((one) => ({
      ...one,
      has: Math.min(countInBag(context.player, one.id), one.count),
    }));
    const lacks = costs.map(({ id, count, has }) => ({ id, count: count - has }));
    pay(context, [...costs.map(({ type, id, has }) => `${type}:${id}:${has}`), gold(seconds, lacks)].join(','));
  }
  technologies[techId] = { level: techLv - 1, end: nowInSeconds(context), queue: 0 };
  return { manorTechInfo: techRecord(context, techId) };
});

on('ProtoManor_ManorSpeedTechUpgradeReq', (request, context) => {
  const tech = currentResearch(context)[request.techId];
  need(tech?.end, Text.CONDITIONS_NOT_MET);
  if (request.itemId) {
    const secondsLeft = tech.end - nowInSeconds(context);
    const seconds = paySpeedUp(context, request, { rest: secondsLeft, shopType: GameDataConfig.SHOP_TYPE_TECH_CD });
    tech.end = Math.max(tech.end - seconds, nowInSeconds(context));
  } else {
    need(tech.end - context.now <= numberSetting(Setting.FREE_RESEARCH_SECONDS), Text.CONDITIONS_NOT_MET);
    tech.end = nowInSeconds(context);
  }
  return { manorTechInfo: techRecord(context, request.techId) };
});
