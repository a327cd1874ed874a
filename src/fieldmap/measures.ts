import { numberSetting } from '../core/numberSetting';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { report } from '../engine/report';
import { CharData } from '../player/CharData';
import { cellCentre, cellOfText, type Point } from './grid';
import { getBirthStatus } from './startAreas/startAreas';
import { start } from './startAreas/ownStartArea';
import { speedFactor } from './marches/travel';
import { distanceBetween, direction, pointTowards } from './marches/ways';

const METRES_PER_PIXEL = Setting.METRES_PER_PIXEL;

type Maybe = Point | null | undefined;

/**
 * The point `distance` pixels from `from` towards `to`, but never beyond `to`. If a point is missing, reports the error
 * and returns the player's start area.
 */
export function MatchingDistanceToCurrPos2(from: Maybe, to: Maybe, distance: number): Point {
  if (from && to) return pointTowards(from, to, distance);
  report('数据异常');
  return { ...(getBirthStatus(0).get(start.PublicAreaID)?.pixelPoint ?? { x: 0, y: 0 }) };
}

/** Position of a march that departed at `startTime` (seconds) with `speed` (pixels a second). */
export const getMatchingCurrPos = (from: Point, to: Point, startTime: number, speed: number): Point =>
  MatchingDistanceToCurrPos2(from, to, speed * (CharData.time - startTime));

/**
 * Returns values for the way between two points: `time` in milliseconds, `rotation` in degrees, `distance` in map
 * pixels, and `M`, the distance in metres that the player reads.
 */
export function getDistanceAndTimeAndRotation(from: Point, to: Point, speed: number) {
  const distance = distanceBetween(from, to);
  if (!distance) return { time: 0, rotation: 0, distance };
  const pixelsPerSecond = Math.max(Math.round(speed * speedFactor()), 1);
  return {
    time: (distance / pixelsPerSecond) * 1000,
    rotation: direction(from, to),
    distance,
    M: distance * numberSetting(METRES_PER_PIXEL),
  };
}

/** The nearest area of the treasure map and its distance in pixels. */
export function getCityAndDistance(x: number, y: number): [areaId: number, distance: number] {
  const from = cellCentre(x, y);
  let nearestArea = 0;
  let shortestDistance = Number.MAX_VALUE;
  for (const { id, place } of TemplateReader.getTemplateArray(TemplateReader.HLMAPAREA)) {
    const cell = cellOfText(place);
    const distance = distanceBetween(from, cellCentre(cell.x, cell.y));
    if (distance < shortestDistance) [nearestArea, shortestDistance] = [id, distance];
  }
  return [nearestArea, shortestDistance];
}
