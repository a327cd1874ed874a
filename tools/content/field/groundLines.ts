import type { GroundLine } from '../../../src/fieldmap/ground/GroundLines';
import { curve, type Spot } from '../land/lines';
import { bridgesOf, roadsOver } from './bridges';
import type { Brooks } from './brooks';
import { type FieldPlan, UNIT } from './plan';
import { PATH_LENGTH } from './paths';
import { shoresOf } from './shores';

/** Number of points of a line along which its picture is shown once. */
const POINTS_PER_PICTURE = 24;

/** Points of a line at even distances. The remaining end of the line, which is shorter than this distance, is left out. */
function evenPoints(line: Spot[], distance: number): Spot[] {
  const points = [line[0]];
  let toNextPoint = distance;
  for (let i = 1; i < line.length; i++) {
    const [fromX, fromY] = line[i - 1];
    const [dx, dy] = [line[i][0] - fromX, line[i][1] - fromY];
    const length = Math.hypot(dx, dy);
    for (; toNextPoint <= length; toNextPoint += distance)
      points.push([fromX + (dx * toNextPoint) / length, fromY + (dy * toNextPoint) / length]);
    toNextPoint -= length;
  }
  return points;
}

/** Writes a line in the format of the map file, in which each point is the distance from the point before it. */
function groundLine(picture: string, line: Spot[]): GroundLine {
  let [lastX, lastY] = [0, 0];
  const points = evenPoints(line, PATH_LENGTH / POINTS_PER_PICTURE).flatMap((point) => {
    const [x, y] = point.map(Math.round);
    const step = [x - lastX, y - lastY];
    [lastX, lastY] = [x, y];
    return step;
  });
  return { picture, pointsPerPicture: POINTS_PER_PICTURE, points };
}

/** The middle lines of all roads, in pixels of the map. */
export const roadLines = ({ land }: FieldPlan): Spot[][] =>
  roadsOver(bridgesOf(land), land).map((road) =>
    // Spots of roads are far apart, so the road is bent between them.
    curve(road, PATH_LENGTH / POINTS_PER_PICTURE / UNIT).map(([x, y]): Spot => [x * UNIT, y * UNIT]),
  );

/** All lines on the ground, from the lowest to the highest: brooks, banks of rivers and lakes, and ways. */
export function groundLines(
  { land }: FieldPlan,
  roads: Spot[][],
  { brooks, footpaths, smallBridges }: Brooks,
): GroundLine[] {
  const lines = { brook: brooks, bank: shoresOf(land), footpath: footpaths, road: roads, smallBridge: smallBridges };
  return Object.entries(lines).flatMap(([picture, list]) => list.map((line) => groundLine(picture, line)));
}
