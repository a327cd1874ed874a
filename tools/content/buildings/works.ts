import type { Work } from '../kept/keptDrawings';
import { rowsOf } from '../tables';
import { homeSkins } from '../land/homeGround';
import { citySize, kindOf } from './look';

/** Id under which the client shows the plants on a plot that is not open yet. */
const GROVE = '30';
const LOOKS = [1, 2, 3];
const CITY_LOOKS = ['own', 'enemy', 'neutral', 'burning', 'ruins'];

const paintWork = (name: string, path: string, ...args: unknown[]): Work => ({
  files: [path],
  source: 'buildings/paint.ts',
  name,
  args: [path, ...args],
});
const buildingWork = (skin: number, path: string, id: string, look: number): Work =>
  paintWork('paintBuilding', `res/bg/Build/skin_${skin}/${path}`, kindOf(id), look, skin);

/**
 * Pictures of the home city's buildings at each of their three levels, and of the cities on the world map in each state
 * of `CITY_LOOKS`.
 */
export function buildingWorks(): Work[] {
  const ids = rowsOf('Building').map((row) => String(row.id));
  // Several cities can share a picture, whose number `cid` also selects the colour of the walls.
  const cities = new Map(
    rowsOf('City').map(({ cid, cityType }) => [`${cid}_${cityType}`, [Number(cid), citySize(cityType)]]),
  );
  return [
    ...homeSkins().flatMap((skin) => [
      // The building site.
      buildingWork(skin, 'black_0_0.webp', '0', 0),
      ...ids.flatMap((id) => [
        // For lists.
        buildingWork(skin, `model_${id}.png`, id, 2),
        ...LOOKS.map((look) => buildingWork(skin, `black_${id}_${look}.webp`, id, look)),
      ]),
      ...LOOKS.map((look) => buildingWork(skin, `black_${GROVE}_${look}.webp`, GROVE, look)),
    ]),
    ...[...cities].flatMap(([name, stoneAndSize]) =>
      CITY_LOOKS.map((look) => paintWork('paintCity', `res/Icon/City/${name}_${look}.webp`, ...stoneAndSize, look)),
    ),
  ];
}
