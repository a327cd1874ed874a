import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { BattleFormula } from '../sim/BattleFormula';
import type { BattleMountData } from '../sim/BattleMountData';
import { BattleMountUnit } from './BattleMountUnit';
import type { Skeleton } from '../../engine/Skeleton';
import { Tween } from '../../engine/Tween';
import { isOnLeft } from './sides';

// The ways on which the animals of a charging mount run over the field.

export interface Way {
  x: number;
  y: number;
  toX: number;
  toY: number;
  speed: number;
}

/** Duration of a skeleton's charge at normal speed. */
const SKELETON_CHARGE_MS = 4000;
/** Pixels by which the ends of the ways differ, and pixels per second by which the speeds differ. */
const WAY_DEVIATION = 2;
const SPEED_DEVIATION = 20;

/** Way over the field from a start point of the map (the first one is 1). Ways and speeds differ a little. */
export function wayFrom(pointNumber: number, mount: BattleMountData, battle: BattleData): Way {
  const { mountPos: startPoints, mountOffset, mapWidth, mapHeight } = battle;
  const onLeft = isOnLeft(mount.isAtt);
  const [pointX, pointY] = (startPoints[pointNumber - 1] ?? '0,0').split(',').map(Number);
  const [wayX, wayY] = mountOffset;
  // Start point and way are given for a mount on the left. A mount on the right runs towards it.
  const [x, y] = onLeft ? [pointX, pointY] : [mapWidth - pointX, mapHeight - pointY];
  const [endX, endY] = onLeft ? [x + wayX, y + wayY] : [x - wayX, y - wayY];
  return {
    x,
    y,
    toX: vary(endX, WAY_DEVIATION),
    toY: vary(endY, WAY_DEVIATION),
    speed: vary(mount.mountSpd, SPEED_DEVIATION),
  };
}

/** Lets an animal run to the end of its way after `delay` ms, and returns the duration of the run in ms. */
export function startHorse(horse: BattleMountUnit | Skeleton, way: Way, delay: number): number {
  const distance = BattleFormula.calcDistance(horse.x, horse.y, way.toX, way.toY);
  const runMs = Math.ceil(((distance / way.speed) * 1000) / BattleConfig.PLAY_SPEED_NOW);
  if (horse instanceof BattleMountUnit) {
    Tween.to(horse, { x: way.toX, y: way.toY }, runMs, undefined, undefined, delay);
    return runMs;
  }
  // A skeleton stays in the middle of the field, and its animation shows the run over the whole field, without a delay.
  // `runMs` is only for half the way, from the middle to the end.
  const wholeRunMs = 2 * runMs;
  // Only whole numbers are used.
  horse.playbackRate = Math.max(1, Math.round(SKELETON_CHARGE_MS / wholeRunMs));
  return wholeRunMs;
}

const vary = (value: number, deviation: number): number =>
  BattleFormula.randomRange(value, -deviation, deviation, Math.random);
