import { BattleConfig } from './BattleConfig';
import { BattleFormula } from './BattleFormula';
import type { BattleUnitData } from './BattleUnitData';
import type { Agent } from './rvo/Agent';
import type { Simulator } from './rvo/Simulator';

// Places of units on the map, and the agents that move them from there.

/** Start position of a hero, or of the soldiers behind him. */
export function getInitPoint(
  heroPos: readonly (readonly number[])[],
  soldierTeamPos: readonly number[],
  mapWidth: number,
  mapHeight: number,
  isAtt: boolean,
  type: number,
  place: number,
  displayHd = true,
): [number, number] {
  const [heroX, heroY] = heroPos[place] ?? [0, 0];
  // The map has half its size if `displayHd` is off. Soldiers keep their full distance from the hero.
  const x = displayHd ? heroX : heroX / 2;
  const y = displayHd ? heroY : heroY / 2;
  const isSoldier = type === BattleConfig.UNIT_TYPE_SOLDIER;
  const [behindHeroX, behindHeroY] = isSoldier ? soldierTeamPos : [0, 0];
  if (isAtt) return [x - behindHeroX, y + behindHeroY];
  // The defenders' positions are the attackers' ones, mirrored at the middle of the map.
  return [mapWidth - x + behindHeroX, mapHeight - y - behindHeroY];
}

export function getInitMountPoint(extentX: number, extentY: number, isAtt: boolean): [number, number] {
  const [x, y] = BattleConfig.MountPointArr;
  return isAtt ? [x, y] : [extentX - x, extentY - y];
}

/** Whether a unit of this radius would overlap a living unit if it stood at (x, y). */
export function isPositionOverlap(
  units: readonly BattleUnitData[],
  x: number,
  y: number,
  radius: number,
  excludedUniC?: number,
): boolean {
  return units.some(
    (unit) =>
      unit.armyMain &&
      unit.alive &&
      unit.uni_c !== excludedUniC &&
      BattleFormula.isOverLap(x, y, unit.x, unit.y, radius, unit.radius),
  );
}

/** Returns the first free point at the position or on two rings around it, or the position itself if all are taken. */
export function getEmptyPostion(
  units: readonly BattleUnitData[],
  x: number,
  y: number,
  radius: number,
): [number, number] {
  // The first "ring" is the position itself. The others have a point every 30 degrees.
  for (let ring = 0; ring < 3; ring++) {
    for (let k = 0; k < 12; k++) {
      const point = BattleFormula.getPointByAngleDis([x, y], 30 * k, 2 * radius * ring);
      if (!isPositionOverlap(units, point[0], point[1], radius)) return point;
    }
  }
  return [x, y];
}

/**
 * Flight time of a projectile in ms. It starts and ends at two thirds of the units' heights; `speed` is in pixels per
 * 100 ms.
 */
export function getBullteFlyParams(
  fromX: number,
  fromY: number,
  toX: number,
  toY: number,
  _dir: number,
  _widthHalf: number,
  fromHeight: number,
  toHeight: number,
  speed: number,
): number {
  return (BattleFormula.calcDistance(fromX, fromY - (2 * fromHeight) / 3, toX, toY - (2 * toHeight) / 3) / speed) * 100;
}

// How the units avoid each other: only those within this distance in pixels, only the nearest ones, and only if they
// would collide within so many steps.
const HERO_NEIGHBOR_DISTANCE = 80;
const SOLDIER_NEIGHBOR_DISTANCE = 40;
const MOST_NEIGHBORS = 6;
const TIME_HORIZON = 5;

/** Creates the agent that moves a unit. If the unit has a target, the agent begins to walk towards it. */
export function createAgent(sim: Simulator, unit: BattleUnitData, target: BattleUnitData | undefined): Agent {
  const isHero = unit.type === BattleConfig.UNIT_TYPE_HERO;
  const defaultVelocity = undefined;
  const id = sim.addAgent(
    [unit.x, unit.y],
    isHero ? HERO_NEIGHBOR_DISTANCE : SOLDIER_NEIGHBOR_DISTANCE,
    MOST_NEIGHBORS,
    TIME_HORIZON,
    TIME_HORIZON,
    unit.radius,
    unit.spdframe,
    defaultVelocity,
    isHero ? 'hero' : 'army',
  );
  const agent = sim.agents[id];
  // Units that died in an earlier wave must not block others.
  if (!unit.alive) agent.disable();
  if (!target) return agent;

  const distance = BattleFormula.calcDistance(unit.x, unit.y, target.x, target.y);
  const [dx, dy] = [target.x - unit.x, target.y - unit.y];
  if (distance > 0) agent.setPrefVelocity((dx / distance) * unit.spdframe, (dy / distance) * unit.spdframe);
  return agent;
}
