import type { Work } from '../kept/keptDrawings';
import { hashFolders } from '../files';
import type { Spot } from '../land/lines';
import { bridgesOf, roadsOver } from './bridges';
import type { LandPiece } from './land';
import { PATH_NAMES } from './paths';
import { type FieldPlan, fieldPlans, planAround } from './plan';
import { BRIDGES } from './bridgePictures';
import { COUNTRY } from './countryPictures';
import { GROVES } from './groves';
import { MOUNTAINS } from './mountains';

/** Side of a piece of painted land, in units of the plan. */
const PIECE_SIDE = 1024;
const UNITS_PER_PIXEL = 2;

/**
 * The map file and the navigation file of each field map. The tile set of woods and rocks is a file of its own for the
 * first map, and a part of the map file for the second one.
 */
const FILES: Record<string, string[]> = {
  treasure: ['TiledMapData.json', 'NavMeshData.json', 'Hall.json'],
  kingWar: ['KingWarMap.json', 'KNavMeshData.json'],
};

/**
 * Hash of the code that draws the land. The hash is an argument of all drawings, so that they are drawn again when this
 * code changes.
 */
const landCode = () => hashFolders(['tools/content/land']);
/** The same for the things that the field map shares with the home city. */
const buildingsCode = () => hashFolders(['tools/content/buildings']);

function mapFiles(plan: FieldPlan, code: string): Work {
  const files = FILES[plan.name].map((file) => `res/resouMap/${file}`);
  const [map, navigation, woods = null] = files;
  return { files, source: 'field/files.ts', name: 'writeField', args: [plan, map, navigation, woods, code] };
}

/** The roads of a field map as they are drawn: bent towards their bridges, in whole units. */
const waysOf = (land: FieldPlan['land']): Spot[][] =>
  roadsOver(bridgesOf(land), land).map((road) => road.map(([x, y]): Spot => [Math.round(x), Math.round(y)]));

/**
 * The painted land of a field map, in square pieces. Each piece gets only the part of the plan that can be visible in
 * it. So a change elsewhere on the map does not paint it again.
 */
function landPieces({ name, land }: FieldPlan, code: string): Work[] {
  const works: Work[] = [];
  for (let top = 0; top < land.height; top += PIECE_SIDE)
    for (let left = 0; left < land.width; left += PIECE_SIDE) {
      const path = `res/bg/resouMap/${name}/${left / PIECE_SIDE}_${top / PIECE_SIDE}.webp`;
      const piece: LandPiece = { path, left, top, side: PIECE_SIDE, step: UNITS_PER_PIXEL };
      const plan = planAround(land, left, top, PIECE_SIDE, PIECE_SIDE);
      works.push({ files: [path], source: 'field/land.ts', name: 'paintLandPiece', args: [piece, plan, code] });
    }
  return works;
}

const OVERVIEWS: Record<string, string> = { treasure: 'QFMap', kingWar: 'KingWarMap' };

function overview({ name, land }: FieldPlan, code: string): Work {
  const path = `res/bg/resouMap/${OVERVIEWS[name]}.jpg`;
  return { files: [path], source: 'field/overview.ts', name: 'paintOverview', args: [path, land, waysOf(land), code] };
}

const sceneryPictures = (source: string, name: string, things: object, code: string): Work[] =>
  Object.keys(things).map((thing) => {
    const path = `res/bg/resouMap/space/${thing}.png`;
    return { files: [path], source, name, args: [path, thing, code] };
  });

/** All files of the field maps: navigation, painted land and pictures. */
export function fieldWorks(): Work[] {
  const code = landCode();
  return [
    fieldPlans().flatMap((plan) => [mapFiles(plan, code), ...landPieces(plan, code), overview(plan, code)]),
    sceneryPictures('field/groves.ts', 'paintGrove', GROVES, buildingsCode()),
    sceneryPictures('field/mountains.ts', 'paintMountains', MOUNTAINS, code),
    sceneryPictures('field/bridgePictures.ts', 'paintBridge', BRIDGES, code),
    sceneryPictures('field/countryPictures.ts', 'paintCountry', COUNTRY, buildingsCode()),
    PATH_NAMES.map((name) => {
      const path = `res/bg/resouMap/${name}.webp`;
      return { files: [path], source: 'field/paths.ts', name: 'paintPath', args: [path, name] };
    }),
  ].flat();
}
