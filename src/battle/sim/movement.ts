import { BattleConfig } from './BattleConfig';
import type { BattleData } from './BattleData';
import { BattleFormula } from './BattleFormula';
import { BattleLogic } from './BattleLogic';
import type { BattleUnitData } from './BattleUnitData';

const { ATK_RANGE_SHORT, UNIT_TYPE_SOLDIER } = BattleConfig;

/**
 * A close-combat unit stops when its squared distance from the target, divided by the squared sum of their radii, falls
 * below this value. At 1, both touch each other.
 */
const CLOSE_COMBAT_STOP = 1.2;
/** Ranged units stop when their squared distance, divided by their squared range, falls below this value. */
const RANGED_STOP = 0.6;
/** Squared distance in pixels at which a walking unit has as good as arrived. */
const ARRIVAL_DISTANCE_SQ = 5;
/** Distance in pixels from a way point at which the unit walks on to the next one. */
const WAY_POINT_DISTANCE = 10;

/**
 * Lets a unit walk towards its target, or turn to it when it has stopped to attack (`inplace`). `walk` only sets the
 * velocity that the unit wants. The simulator then moves the unit's agent without collisions, and `copyAgentPosition`
 * moves the unit to the same place.
 */
export function walkOrTurn(
  battle: BattleData,
  unit: BattleUnitData,
  target: BattleUnitData,
  steps: number,
  isTenthOfSecond: boolean,
): void {
  updateInPlace(battle, unit, target, steps);
  if (unit.inplace) {
    unit.dir = BattleFormula.calcDir(unit.x, unit.y, target.x, target.y);
    return;
  }
  walk(battle, unit, target, steps);
  const { dirframe: walkingDirection } = unit;
  if (isTenthOfSecond) unit.dir = walkingDirection;
}

/**
 * Decides whether the unit walks on or stops here to attack (`inplace`). A unit within range still walks closer, until
 * it is close enough or its way is blocked.
 */
function updateInPlace(battle: BattleData, unit: BattleUnitData, target: BattleUnitData, steps: number): void {
  const distanceSq = BattleFormula.calDisSquare(unit.x, unit.y, target.x, target.y);
  const isStuck = unit.bolckCheck(steps);
  unit.inatkRange = BattleFormula.isInAtkDisByPos(distanceSq, unit.atkDis, target.radius);
  if (!unit.inatkRange) {
    unit.agent!.radius = unit.radius;
    unit.inplace = false;
    unit.inplaceTime = 0;
    if (isStuck) {
      // The unit may attack from a little farther away.
      unit.atkDis = unit.atkDisBase + BattleConfig.BLOCK_DIS_ADD;
      unit.restartBlockCheck();
    }
    return;
  }

  const hasObstacleAhead = () =>
    battle.displayBlock && BattleLogic.findObstacleAhead(unit, target, battle.totalUnitsArr).length > 0;
  const stopsHere = isStuck || isCloseEnough(unit, target, distanceSq) || hasObstacleAhead();
  if (!stopsHere) {
    // Counts the steps in which the unit walks closer.
    unit.inplaceTime += steps;
    return;
  }
  // Delays a soldier's first attack by his index, so that the soldiers of a group do not attack all at once.
  const isBeforeFirstAttack = unit.atkNum === 0 && !unit.inplace;
  if (unit.type === UNIT_TYPE_SOLDIER && isBeforeFirstAttack)
    unit.atkTimeCountdown = Math.floor((unit.atkInterval * (unit.armyIndex + 1)) / 10);
  unit.agent!.maxSpeed = 0;
  unit.inplace = true;
  unit.inplaceTime = 0;
}

/** Close-combat units come so near that they almost touch the target, others to three quarters of their range. */
function isCloseEnough(unit: BattleUnitData, target: BattleUnitData, distanceSq: number): boolean {
  const isCloseCombat = unit.atkRange === ATK_RANGE_SHORT;
  const reach = (isCloseCombat ? unit.radius : unit.atkDis) + target.radius;
  return distanceSq / (reach * reach) < (isCloseCombat ? CLOSE_COMBAT_STOP : RANGED_STOP);
}

/** Sets the velocity that the unit wants: towards the target, or towards the next point of a way around obstacles. */
function walk(battle: BattleData, unit: BattleUnitData, target: BattleUnitData, steps: number): void {
  const agent = unit.agent!;
  const isRushing = battle.rushtime > 0;
  const speed = unit.spdframe * steps * (isRushing ? BattleConfig.RUSH_SPD_ADD : 1);
  const wayPoint = unit.blockPath.length > 0 ? unit.blockPath[0] : undefined;
  const dx = (wayPoint ? wayPoint[0] : target.x) - unit.x;
  const dy = (wayPoint ? wayPoint[1] : target.y) - unit.y;
  const distance = Math.sqrt(dx * dx + dy * dy);
  const isNearTarget = BattleFormula.calDisSquare(unit.x, unit.y, target.x, target.y) <= ARRIVAL_DISTANCE_SQ;
  // A unit that is near its target wants to walk all of the remaining way (`dx`, `dy`) in this step.
  const shareOfWay = distance === 0 || isNearTarget ? 1 : speed / distance;
  agent.maxSpeed = speed;
  agent.setPrefVelocity(dx * shareOfWay, dy * shareOfWay);
}

/** Moves the unit to where the simulator has moved its agent. Removes a way point that the unit has reached. */
export function copyAgentPosition(unit: BattleUnitData): void {
  const agent = unit.agent!;
  unit.pos_set(agent.x, agent.y);
  const path = unit.blockPath;
  if (path.length === 0) return;
  const [x, y] = path[0];
  if (Math.abs(x - unit.x) < WAY_POINT_DISTANCE && Math.abs(y - unit.y) < WAY_POINT_DISTANCE) path.shift();
}
