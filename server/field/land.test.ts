/*
 * Collects cells from the tables of both field maps and checks each against the navigation data
 * that the content build writes; without those files `landOf` throws.
 */
import { expect, it } from 'vitest';
import { cellCentre, cellOfText, type Point } from '../../src/fieldmap/grid';
import { canStand, centreOfArea, KING_WAR, TREASURE, wayTo } from './land';
import { table } from '../core/tables';

const MONSTER = 2;

it('teams can reach every place that the tables name on the field maps', () => {
  const areas = [...table('HLMAPAREA').values()];
  const camps = [...table('HLMAPFACTIONKINGAREA').values()];
  const things = [...table('HLMAPFACTIONKINGELEMENT').values()].filter(({ type }) => type !== MONSTER);
  /** The cell of a tutorial march, from a text of the form "out,stay,back,element,x,y". */
  const lesson = (text: string): Point => {
    // Skips the first four fields: "1,2,3,4,50,60" gives x 50 and y 60.
    const [, , , , x, y] = text.split(',').map(Number);
    return { x, y };
  };
  const places = [
    ...areas.flatMap(({ id, place, resource, monster }) =>
      [cellOfText(place), lesson(resource), lesson(monster)].map((cell) => ({ id, cell, map: TREASURE })),
    ),
    ...camps.map(({ id, place }) => ({ id, cell: cellOfText(place), map: KING_WAR })),
    ...things.map(({ id, data }) => ({ id, cell: cellOfText(data), map: KING_WAR })),
  ];
  // Every way starts at the map's first start area, so a place cut off from it fails even if other
  // areas reach it.
  const isReached = (cell: Point, map: number) =>
    canStand(cell, map) &&
    !!wayTo(centreOfArea(map === TREASURE ? areas[0].id : camps[0].id, map), cellCentre(cell.x, cell.y), map);
  // Comparing the list itself makes a failure show the id, cell and map of each unreachable place.
  expect(places.filter(({ cell, map }) => !isReached(cell, map))).toEqual([]);
});
