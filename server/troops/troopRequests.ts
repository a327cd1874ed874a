import { Text } from '../../src/core/texts';
import { locksOf } from '../../src/hero/troops/lockRules';
import { CAPS, nextSupportSite, refinementPrice, SUPPORT_ROOTS } from '../../src/hero/troops/troopRules';
import { researchOf } from '../home/city';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroesOf, newTroop, troopUpdate, troopId, troopRecord, troopsOf, troopUid } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { preferencesOf } from '../player/preferences';
import { give, ITEM, onReward, countInBag, pay, parseRewards, TROOP, withStandIn } from '../player/rewards';
import { row } from '../core/tables';
import { siteOf } from '../heroes/tactics';
import {
  canSupport,
  freeSkills,
  addRefinementExperience,
  refinedValues,
  refinementOf,
  slotSkills,
  type Troop,
  TROOP_ATTRIBUTES,
} from './troops';
import { useExperienceBooks, sendHeroProps } from '../heroes/heroRequests';

const HIGHEST_STAR = 10;
const AWAKENING_STAR = 5;
const REFINING_STAR = 3;
/** Type of an activation condition that requires research. */
const RESEARCH = 6;
const WHETSTONE = 20621;
/** Items that replace any troop type's standards when its stars rise, by the troop's quality. */
const COMMON_STANDARDS: Record<number, number> = { 3: 20521, 4: 20522, 5: 20523, 6: 20524 };

function troopOf({ player }: Context, id: number): Troop {
  const troop = troopsOf(player)[id];
  need(troop);
  return troop;
}

/** Level of the technology that a research step belongs to. */
const levelOfStep = (player: Player, step: number): number =>
  researchOf(player)[row('TECH_PROGRESS', step)?.parent ?? 0]?.level ?? 0;

function sendTroops(context: Context, ...changed: Troop[]): void {
  const ids = changed.map(({ id }) => id);
  context.push('ProtoBarracks_BarracksUpdateSoldierReq', troopUpdate(context.player, ids));
}

/** Value for the troop's quality in a list that begins with quality 2. */
function valueForQuality(list: string | undefined, id: number): number {
  return Number(list?.split(',')[Number(row('ARMY', id)?.quality) - 2]) || 0;
}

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

/** `wasOwned` is true when the player already had this troop type. */
function showGain(context: Context, id: number, wasOwned: boolean): void {
  context.push('ProtoBarracks_BarracksUpdateSoldierReq', {
    ...troopUpdate(context.player, [id]),
    type: wasOwned,
    showTime: true,
  });
}

/** The table may list several conditions; one of them is enough. */
on('ProtoBarracks_BarracksActivateSoldierReq', ({ soldierId }, context) => {
  const all = troopsOf(context.player);
  const template = row('ARMY', soldierId);
  need(template && !all[soldierId]);
  const ways = parseRewards(template.active);
  const isResearched = ways.some(
    ({ type, id, count }) => type === RESEARCH && levelOfStep(context.player, id) >= count,
  );
  const price = ways.find(({ type, id, count }) => type === ITEM && countInBag(context.player, id) >= count);
  need(isResearched || price, Text.NOT_ENOUGH);
  if (!isResearched) pay(context, `${ITEM}:${price!.id}:${price!.count}`);
  newTroop(all, soldierId);
  showGain(context, soldierId, false);
});

/** A troop type that the player already has is converted into standards. */
onReward(TROOP, (context, id) => {
  const all = troopsOf(context.player);
  const owned = all[id];
  const troop = owned ?? newTroop(all, id);
  showGain(context, id, !!owned);
  if (owned)
    give(
      context,
      `${ITEM}:${row('ARMY', id)!.needSoul}:${valueForQuality(row('ARMYSTAR', row('ARMY', troop.id)!.initStar)?.backNum, id)}`,
    );
});

// Levels, stars and awakening

on('ProtoBarracks_BarracksUpgradeSoldierReq', ({ soldierId, upgradeType }, context) => {
  const troop = troopOf(context, soldierId);
  useExperienceBooks(context, troop, 'ARMYLV', upgradeType === 0);
  sendTroops(context, troop);
});

on('ProtoBarracks_BarracksUpgradeSoldierStarReq', ({ soldierId }, context) => {
  const troop = troopOf(context, soldierId);
  need(troop.star < HIGHEST_STAR, Text.HIGHEST_LEVEL);
  const { needSoul, quality } = row('ARMY', soldierId)!;
  const next = row('ARMYSTAR', troop.star + 1)!;
  const standards = withStandIn(
    context.player,
    needSoul,
    COMMON_STANDARDS[quality] ?? COMMON_STANDARDS[3],
    valueForQuality(next.count, soldierId),
  );
  pay(context, `${standards},${(next as unknown as Record<string, string>)[`cost${quality}`]}`);
  troop.star++;
  troop.wakeSite = 0;
  sendTroops(context, troop);
  if (siteOf(context.player, troopUid(context.player, soldierId)))
    sendTroops(context, ...Object.values(troopsOf(context.player)).filter((other) => other !== troop));
});

/** Each star has nine awakening steps. The first one comes with the star itself. */
on('ProtoBarracks_BarracksWakenBeforeStageReq', ({ ArmyUid }, context) => {
  const troop = troopOf(context, troopId(context.player, Number(ArmyUid)));
  const step = (troop.wakeSite || 100 * troop.star + 1) + 1;
  const next = row('ARMY_WAKE', step);
  need(troop.star >= AWAKENING_STAR && next, Text.HIGHEST_LEVEL);
  pay(context, next.cost);
  troop.wakeSite = step;
  sendTroops(context, troop);
});

// Refinement of attributes and skills

/**
 * Refines a troop type: each selected value moves towards its maximum, and sometimes a little back. Skills that are not
 * locked are replaced.
 */
on('ProtoBarracks_BarracksRefinementSoldierReq', ({ soldierId, unlocks, skillIndex }, context) => {
  const troop = troopOf(context, soldierId);
  const skills = slotSkills(troop);
  const values = new Set(unlocks);
  const locked = new Set(skillIndex);
  const changing = skills.map((_skill, i) => i).filter((i) => !locked.has(i + 1));
  need(troop.star >= REFINING_STAR && [...values].every((i) => CAPS[i]) && (values.size || changing.length));
  const kept = locksOf(preferencesOf(context.player)[soldierId] ?? 0);
  need(![...values, ...changing.map((i) => CAPS.length + i)].some((i) => kept[i]), Text.OTHER_LOCKS);
  const price = refinementPrice(CAPS.length - values.size + locked.size);
  pay(context, `${ITEM}:${WHETSTONE}:${price}`);
  const largestStep = 0.06 + 0.02 * refinementOf(context.player).level;
  const current = refinedValues(troop);
  for (const i of values) {
    const maximum = row('ARMY', soldierId)![CAPS[i]];
    troop.refined[i] = Math.min(
      maximum,
      Math.max(Math.ceil(maximum / 10), current[i] + Math.round((Math.random() * largestStep - 0.02) * maximum)),
    );
  }
  for (const i of changing) skills[i] = 0;
  for (const i of changing) {
    const free = freeSkills(soldierId, skills);
    skills[i] = free[Math.floor(Math.random() * free.length)];
  }
  troop.skills = skills;
  addRefinementExperience(context.player, price);
  sendTroops(context, troop);
});

// Support roots: four series of upgrade steps ("sites") for each troop type

on('ProtoBarracks_ArmyUpgradeStuntReq', ({ armyUid, type }, context) => {
  const troop = troopOf(context, troopId(context.player, Number(armyUid)));
  need(canSupport(troop) && SUPPORT_ROOTS.some((root) => root === type));
  const site = nextSupportSite(row('ARMY', troop.id)!.job, type, troop.support?.[type]);
  const next = row('ARMY_ADDITION', site);
  need(next, Text.HIGHEST_LEVEL);
  pay(context, next.cost);
  troop.support = { ...troop.support, [type]: site };
  sendTroops(context, troop);
  sendHeroProps(
    context,
    Object.values(heroesOf(context.player)).filter((hero) => hero.troop === troop.id),
  );
});
