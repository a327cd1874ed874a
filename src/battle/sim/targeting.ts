import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import type { BattleUnitData } from './BattleUnitData';

const { UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER, ATK_RANGE_SHORT } = BattleConfig;
/** Index of the soldier in an enemy group at whom heroes are shown to aim. */
const SOLDIER_FOR_HEROES = 2;
/** Enemies at this distance in pixels or farther away are not found. */
const SIGHT = 9999;

export function setAtkTargetNew(battle: BattleData): void {
  getPointsFirstBattleNew(battle, battle.totalUnitsArr);
}

/** Chooses the first target of each unit. */
export function getPointsFirstBattleNew(battle: BattleData, units: readonly BattleUnitData[]): void {
  for (const unit of units) {
    const target = firstTargetOf(unit, battle);
    if (target) battle.setAtkTarget(unit.uni_c, shownTargetOf(unit, target, battle).uni_c);
  }
}

/**
 * The map gives an order of enemy places for each place. The target is the first close-combat enemy in this order, or
 * else the first enemy. At the same place, soldiers prefer soldiers and heroes prefer heroes.
 */
function firstTargetOf(unit: BattleUnitData, battle: BattleData): BattleUnitData | undefined {
  const isSoldier = unit.type === UNIT_TYPE_SOLDIER;
  const preferredTypes = isSoldier ? [UNIT_TYPE_SOLDIER, UNIT_TYPE_HERO] : [UNIT_TYPE_HERO, UNIT_TYPE_SOLDIER];
  const places = battle.priorityTarget[unit.place] ?? [];
  const enemies = places
    .flatMap((place) => preferredTypes.map((type) => battle.getUnitByPlace(!unit.isAtt, place, type)))
    .filter((enemy) => enemy !== undefined);
  return enemies.find((enemy) => enemy.atkRange === ATK_RANGE_SHORT) ?? enemies[0];
}

/**
 * On the screen, the soldiers of a group attack different soldiers of the other group. This has no effect on the
 * battle: for heroes and main soldiers, `setAtkTarget` chooses the main soldier of the other group.
 */
function shownTargetOf(unit: BattleUnitData, target: BattleUnitData, battle: BattleData): BattleUnitData {
  const isSoldier = unit.type === UNIT_TYPE_SOLDIER;
  const index = isSoldier ? battle.armyPriorityTarget[unit.armyIndex] % battle.soldiersPerUnit : SOLDIER_FOR_HEROES;
  // Heroes have an empty `groupArr`.
  return target.groupArr[index] ?? target;
}

/**
 * Returns the first enemy in the list of units that is within range. If no enemy is, returns the nearest one. Units
 * with the `chaos` buff attack their own side.
 */
export function findAtkTarget(
  battle: BattleData,
  unit: BattleUnitData | undefined,
  excludedUniCs?: readonly number[],
): BattleUnitData | undefined {
  if (!unit?.alive) return undefined;
  const targetSide = unit.isChaos() ? unit.isAtt : !unit.isAtt;
  // Followers (soldiers that are only shown) are attacked only by each other.
  const isFollower = !unit.armyMain;
  const candidates = isFollower ? battle.totalUnitsArr : battle.mainUnits;
  let nearest: BattleUnitData | undefined;
  let nearestDistance = SIGHT;
  for (let i = 0; i < candidates.length; i++) {
    const other = candidates[i];
    if (other === unit || !other.alive || other.isAtt !== targetSide || excludedUniCs?.includes(other.uni_c)) continue;
    const distance = BattleFormula.calcDistance(unit.x, unit.y, other.x, other.y);
    if (BattleFormula.isInAtkDis(distance, unit.atkDis, other.radius)) return other;
    if (distance < nearestDistance) {
      nearestDistance = distance;
      nearest = other;
    }
  }
  return nearest;
}

/** Gives a unit without a living target a new one. */
export function atkTargetRefresh(battle: BattleData, unit: BattleUnitData): BattleUnitData | undefined {
  const found = findAtkTarget(battle, unit);
  if (!found || battle.getAtkTarget(unit.uni_c) === found) return undefined;
  battle.setAtkTarget(unit.uni_c, found.uni_c);
  return found;
}

/**
 * Returns the living heroes and soldiers (`isNeigh`) less than 20 pixels away in the direction of the target. The jump
 * of angles from 180 to -180 degrees is ignored.
 */
export function findObstacleAhead(
  unit: BattleUnitData,
  target: BattleUnitData,
  units: readonly BattleUnitData[],
): BattleUnitData[] {
  const ahead = BattleFormula.calAngle(unit.x, unit.y, target.x, target.y);
  return units.filter(
    (other) =>
      other.isNeigh &&
      other !== unit &&
      BattleFormula.calcDisBetweenHero(unit.x, unit.y, other.x, other.y, unit.radius, other.radius) < 20 &&
      Math.abs(BattleFormula.calAngle(unit.x, unit.y, other.x, other.y) - ahead) < 90,
  );
}
