import type { Work } from '../kept/keptDrawings';
import { rowsOf } from '../tables';
import { homeSkins } from '../land/homeGround';
import { citySize, kindOf } from './look';

/** Ids of the groves, ponds and others that the home city shows on plots that are not open yet. */
const COUNTRYSIDE = ['30', '31', '32', '33', '34', '35'];
/** Groves are the only ones with several looks. */
const GROVE = '30';
const LEVELS = [1, 2, 3];
/** Lists show each building at this level. */
const LEVEL_IN_LISTS = 2;
/** Id and level of the building site. */
const SITE = { id: '0', level: 0 };
const CITY_LOOKS = ['own', 'enemy', 'neutral', 'burning', 'ruins'];

const paintWork = (name: string, path: string, ...args: unknown[]): Work => ({
  files: [path],
  source: 'buildings/paint.ts',
  name,
  args: [path, ...args],
});

/** Pictures of the buildings of the home city in one of its skins: "model" for lists, "black" for the city itself. */
function homePictures(skin: number): Work[] {
  const picture = (file: string, id: string, level: number) =>
    paintWork('paintBuilding', `res/bg/Build/skin_${skin}/${file}`, kindOf(id), level, skin);
  const cityPicture = (id: string, level: number) => picture(`black_${id}_${level}.webp`, id, level);
  const buildings = rowsOf('Building').map((row) => String(row.id));
  return [
    cityPicture(SITE.id, SITE.level),
    ...buildings.flatMap((id) => [
      picture(`model_${id}.png`, id, LEVEL_IN_LISTS),
      ...LEVELS.map((level) => cityPicture(id, level)),
    ]),
    ...COUNTRYSIDE.flatMap((id) => (id === GROVE ? LEVELS : [1]).map((look) => cityPicture(id, look))),
  ];
}

/** Pictures of the cities on the world map in each state of `CITY_LOOKS`. Cities with the same `cid` and grade share them. */
function cityPictures(): Work[] {
  const cities = new Map(rowsOf('City').map(({ cid, cityType }) => [`${cid}_${cityType}`, { cid, cityType }]));
  return [...cities].flatMap(([name, { cid, cityType }]) =>
    CITY_LOOKS.map((look) =>
      // `cid` also selects the colour of the walls.
      paintWork('paintCity', `res/Icon/City/${name}_${look}.webp`, Number(cid), citySize(cityType), look),
    ),
  );
}

export const buildingWorks = (): Work[] => [...homeSkins().flatMap(homePictures), ...cityPictures()];
