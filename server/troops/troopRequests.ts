import { Text } from '../../src/core/texts';
import { locksOf } from '../../src/hero/troops/lockRules';
import { CAPS, nextSupportSite, refinementPrice, SUPPORT_ROOTS } from '../../src/hero/troops/troopRules';
import { researchOf } from '../home/city';
import type { Context } from '../core/Context';
import { on } from '../core/handlers';
import { heroesOf, newTroop, soldiers, troopId, troopRecord, troopsOf, troopUid } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { preferencesOf } from '../player/preferences';
import { give, ITEM, onReward, countInBag, pay, parseRewards, TROOP, withStandIn } from '../player/rewards';
import { row } from '../core/tables';
import { dutyOf } from '../heroes/tactics';
import {
  canSupport,
  freeSkills,
  practise,
  refinedValues,
  refinementOf,
  slotSkills,
  type Troop,
  TROOP_ATTRIBUTES,
} from './troops';
import { readBooks, sendHeroProps } from '../heroes/heroRequests';

const HIGHEST_STAR = 10;
const AWAKENING_STAR = 5;
const REFINING_STAR = 3;
/** The kind of a way that names a step of research. */
const TECHNOLOGY = 6;
const WHETSTONE = 20621;
/** Standards for every troop type of a quality, from the lowest. */
const COMMON_STANDARDS: Record<number, number> = { 3: 20521, 4: 20522, 5: 20523, 6: 20524 };

function troopOf({ player }: Context, id: number): Troop {
  const troop = troopsOf(player)[id];
  need(troop);
  return troop;
}

/** How far the technology of a step is. */
const levelOfStep = (player: Player, step: number): number =>
  researchOf(player)[row('TECH_PROGRESS', step)?.parent ?? 0]?.level ?? 0;

function tell(context: Context, ...changed: Troop[]): void {
  const ids = changed.map(({ id }) => id);
  context.push('ProtoBarracks_BarracksUpdateSoldierReq', soldiers(context.player, ids));
}

/** One for each quality, from the lowest. */
function byQuality(list: string | undefined, id: number): number {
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

// Troop types join

/** `known` when the player had it before. */
function showGain(context: Context, id: number, known: boolean): void {
  context.push('ProtoBarracks_BarracksUpdateSoldierReq', {
    ...soldiers(context.player, [id]),
    type: known,
    showTime: true,
  });
}

/** Any one of the ways that the table names is enough. */
on('ProtoBarracks_BarracksActivateSoldierReq', ({ soldierId }, context) => {
  const all = troopsOf(context.player);
  const template = row('ARMY', soldierId);
  need(template && !all[soldierId]);
  const ways = parseRewards(template.active);
  const isResearched = ways.some(
    ({ type, id, count }) => type === TECHNOLOGY && levelOfStep(context.player, id) >= count,
  );
  const price = ways.find(({ type, id, count }) => type === ITEM && countInBag(context.player, id) >= count);
  need(isResearched || price, Text.NOT_ENOUGH);
  if (!isResearched) pay(context, `${ITEM}:${price!.id}:${price!.count}`);
  newTroop(all, soldierId);
  showGain(context, soldierId, false);
});

/** A second one becomes standards. */
onReward(TROOP, (context, id) => {
  const all = troopsOf(context.player);
  const known = all[id];
  const troop = known ?? newTroop(all, id);
  showGain(context, id, !!known);
  if (known)
    give(
      context,
      `${ITEM}:${row('ARMY', id)!.needSoul}:${byQuality(row('ARMYSTAR', row('ARMY', troop.id)!.initStar)?.backNum, id)}`,
    );
});

// Levels, stars and awakening

on('ProtoBarracks_BarracksUpgradeSoldierReq', ({ soldierId, upgradeType }, context) => {
  const troop = troopOf(context, soldierId);
  readBooks(context, troop, 'ARMYLV', upgradeType === 0);
  tell(context, troop);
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
    byQuality(next.count, soldierId),
  );
  pay(context, `${standards},${(next as unknown as Record<string, string>)[`cost${quality}`]}`);
  troop.star++;
  troop.wakeSite = 0;
  tell(context, troop);
  if (dutyOf(context.player, troopUid(context.player, soldierId)))
    tell(context, ...Object.values(troopsOf(context.player)).filter((other) => other !== troop));
});

/** The first step of a star comes with the star itself; behind the ninth the next star is due. */
on('ProtoBarracks_BarracksWakenBeforeStageReq', ({ ArmyUid }, context) => {
  const troop = troopOf(context, troopId(context.player, Number(ArmyUid)));
  const step = (troop.wakeSite || 100 * troop.star + 1) + 1;
  const next = row('ARMY_WAKE', step);
  need(troop.star >= AWAKENING_STAR && next, Text.HIGHEST_LEVEL);
  pay(context, next.cost);
  troop.wakeSite = step;
  tell(context, troop);
});

// Refinement

/** Values that are not locked move towards the most that they reach, now and then a little back; skills that are not locked change. */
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
  const reach = 0.06 + 0.02 * refinementOf(context.player).level;
  const now = refinedValues(troop);
  for (const i of values) {
    const most = row('ARMY', soldierId)![CAPS[i]];
    troop.refined[i] = Math.min(
      most,
      Math.max(Math.ceil(most / 10), now[i] + Math.round((Math.random() * reach - 0.02) * most)),
    );
  }
  for (const i of changing) skills[i] = 0;
  for (const i of changing) {
    const free = freeSkills(soldierId, skills);
    skills[i] = free[Math.floor(Math.random() * free.length)];
  }
  troop.skills = skills;
  practise(context.player, price);
  tell(context, troop);
});

// Support

on('ProtoBarracks_ArmyUpgradeStuntReq', ({ armyUid, type }, context) => {
  const troop = troopOf(context, troopId(context.player, Number(armyUid)));
  need(canSupport(troop) && SUPPORT_ROOTS.some((root) => root === type));
  const site = nextSupportSite(row('ARMY', troop.id)!.job, type, troop.support?.[type]);
  const next = row('ARMY_ADDITION', site);
  need(next, Text.HIGHEST_LEVEL);
  pay(context, next.cost);
  troop.support = { ...troop.support, [type]: site };
  tell(context, troop);
  sendHeroProps(
    context,
    Object.values(heroesOf(context.player)).filter((hero) => hero.troop === troop.id),
  );
});
