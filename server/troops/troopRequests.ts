import { Text } from '../../src/core/texts';
import { nextSupportSite, SUPPORT_ROOTS } from '../../src/hero/troops/troopRules';
import { researchOf } from '../home/city';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroesOf, HIGHEST_STAR } from '../heroes/heroes';
import { newTroop, troopId, troopsOf, troopUid, type Troop } from './troops';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, ITEM, onReward, countInBag, pay, parseRewards, TROOP, withStandIn } from '../player/rewards';
import { existingRow, row } from '../core/tables';
import { siteOf } from '../heroes/tactics';
import { canSupport } from './troopSupport';
import { refinementOf } from './refinement';
import { TROOP_ATTRIBUTES } from './troopAttributes';
import { useExperienceBooks } from '../heroes/heroLevels';
import { sendHeroProps } from '../heroes/heroUpdates';
import { troopUpdate, troopRecord } from '../heroes/troopRecords';
import { columnText } from '../../src/core/columnText';

// Requests of players about their troop types: getting them, raising their levels and stars, awakening them, and buying
// support steps.

export function troopOf({ player }: Context, id: number): Troop {
  const troop = troopsOf(player)[id];
  need(troop);
  return troop;
}

/** Level of the technology that a research step belongs to. */
const levelOfStep = (player: Player, step: number): number =>
  researchOf(player)[row('TECH_PROGRESS', step)?.parent ?? 0]?.level ?? 0;

export function sendTroops(context: Context, ...changed: Troop[]): void {
  const ids = changed.map(({ id }) => id);
  context.push('ProtoBarracks_BarracksUpdateSoldierReq', troopUpdate(context.player, ids));
}

/** Value for the quality of the troop type `id`, in a list that begins with quality 2. */
function valueForQuality(list: string | undefined, id: number): number {
  return Number(list?.split(',')[Number(row('ARMY', id)?.quality) - 2]) || 0;
}

/** All troop types of the player. */
on('ProtoBarracks_BarracksGetSoldierInfoReq', (_request, { player }) => {
  const { level, exp } = refinementOf(player);
  return {
    soldierInfos: Object.values(troopsOf(player)).map((troop) => troopRecord(player, troop)),
    armyRefELv: level,
    armyRefExp: exp,
    propkey: TROOP_ATTRIBUTES,
  };
});

// New troop types of a player

/** Sends a troop type that the player gets, so that his client shows it. `wasOwned`: he already had this troop type. */
function showGain(context: Context, id: number, wasOwned: boolean): void {
  context.push('ProtoBarracks_BarracksUpdateSoldierReq', {
    ...troopUpdate(context.player, [id]),
    type: wasOwned,
    showTime: true,
  });
}

/** Type of an activation condition that requires research. */
const RESEARCH = 6;

/** Activates a new troop type, for completed research or for items. The table may list both; one of them is enough. */
on('ProtoBarracks_BarracksActivateSoldierReq', ({ soldierId }, context) => {
  const troops = troopsOf(context.player);
  const template = row('ARMY', soldierId);
  need(template && !troops[soldierId]);
  const conditions = parseRewards(template.active);
  const isResearched = conditions.some(
    ({ type, id, count: level }) => type === RESEARCH && levelOfStep(context.player, id) >= level,
  );
  const price = conditions.find(({ type, id, count }) => type === ITEM && countInBag(context.player, id) >= count);
  need(isResearched || price, Text.NOT_ENOUGH);
  if (!isResearched) pay(context, `${ITEM}:${price!.id}:${price!.count}`);
  newTroop(troops, soldierId);
  showGain(context, soldierId, false);
});

/** Gives a troop type. If the player already has it, he gets its standards instead. */
onReward(TROOP, (context, id) => {
  const troops = troopsOf(context.player);
  const wasOwned = !!troops[id];
  if (!wasOwned) newTroop(troops, id);
  showGain(context, id, wasOwned);
  if (!wasOwned) return;
  const { needSoul: standard, initStar } = existingRow('ARMY', id);
  give(context, `${ITEM}:${standard}:${valueForQuality(row('ARMYSTAR', initStar)?.backNum, id)}`);
});

// Levels, stars and awakening

/** `upgradeType` of a request for as many levels as possible. */
const AS_MANY_LEVELS_AS_POSSIBLE = 0;

on('ProtoBarracks_BarracksUpgradeSoldierReq', ({ soldierId, upgradeType }, context) => {
  const troop = troopOf(context, soldierId);
  useExperienceBooks(context, troop, 'ARMYLV', upgradeType === AS_MANY_LEVELS_AS_POSSIBLE);
  sendTroops(context, troop);
});

/** Items that replace any troop type's standards when its stars rise, by the troop's quality. */
const COMMON_STANDARDS: Record<number, number> = { 3: 20521, 4: 20522, 5: 20523, 6: 20524 };

/** Raises a troop type by one star, for silver and its standards. Common standards replace missing ones. */
on('ProtoBarracks_BarracksUpgradeSoldierStarReq', ({ soldierId }, context) => {
  const { player } = context;
  const troop = troopOf(context, soldierId);
  need(troop.star < HIGHEST_STAR, Text.HIGHEST_LEVEL);
  const { needSoul: standard, quality } = existingRow('ARMY', soldierId);
  const nextStar = existingRow('ARMYSTAR', troop.star + 1);
  const commonStandard = COMMON_STANDARDS[quality] ?? COMMON_STANDARDS[3];
  const standards = withStandIn(player, standard, commonStandard, valueForQuality(nextStar.count, soldierId));
  const silver = columnText(nextStar, `cost${quality}`);
  pay(context, `${standards},${silver}`);
  troop.star++;
  troop.wakeSite = 0;
  sendTroops(context, troop);
  // In a tactic, the stars of a troop type strengthen all the others.
  const servesInTactic = !!siteOf(player, troopUid(player, soldierId));
  if (servesInTactic) sendTroops(context, ...Object.values(troopsOf(player)).filter((other) => other !== troop));
});

const AWAKENING_STAR = 5;

/** Buys the next awakening step. Each star has nine steps. The first one comes with the star itself. */
on('ProtoBarracks_BarracksWakenBeforeStageReq', ({ ArmyUid }, context) => {
  const troop = troopOf(context, troopId(context.player, Number(ArmyUid)));
  const firstStep = 100 * troop.star + 1;
  const step = (troop.wakeSite || firstStep) + 1;
  const next = row('ARMY_WAKE', step);
  need(troop.star >= AWAKENING_STAR && next, Text.HIGHEST_LEVEL);
  pay(context, next.cost);
  troop.wakeSite = step;
  sendTroops(context, troop);
});

// Support roots: four series of upgrade steps ("sites") for each troop type

/** Buys the next step of a support root. It strengthens the troop type or the hero who leads it. */
on('ProtoBarracks_ArmyUpgradeStuntReq', ({ armyUid, type: root }, context) => {
  const troop = troopOf(context, troopId(context.player, Number(armyUid)));
  need(canSupport(troop) && SUPPORT_ROOTS.some((existing) => existing === root));
  const site = nextSupportSite(existingRow('ARMY', troop.id).job, root, troop.support?.[root]);
  const siteRow = row('ARMY_ADDITION', site);
  need(siteRow, Text.HIGHEST_LEVEL);
  pay(context, siteRow.cost);
  troop.support = { ...troop.support, [root]: site };
  sendTroops(context, troop);
  const leaders = Object.values(heroesOf(context.player)).filter((hero) => hero.troop === troop.id);
  sendHeroProps(context, leaders);
});
