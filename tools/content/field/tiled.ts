import { type FieldPlan, centreOf, TILE_HEIGHT, TILE_WIDTH } from './plan';
import type { Survey } from './survey';

const GROUNDS = ['grass', 'wood', 'sand', 'hill', 'rock', 'water'];

/** The map as map editors write it: what ground each cell has, and which pictures stand on it. */
export function tiledMap({ columns, rows }: FieldPlan, survey: Survey): object {
  const ground = new Array<number>(columns * rows);
  for (let y = 0; y < rows; y++)
    for (let x = 0; x < columns; x++) ground[x + columns * y] = 1 + GROUNDS.indexOf(survey.groundAt(...centreOf(x, y)));
  const layer = (name: string, data: number[]) => ({ name, type: 'tilelayer', width: columns, height: rows, data });
  return {
    type: 'map',
    orientation: 'staggered',
    staggeraxis: 'y',
    staggerindex: 'odd',
    width: columns,
    height: rows,
    tilewidth: TILE_WIDTH,
    tileheight: TILE_HEIGHT,
    layers: [layer('ground', ground)],
    tilesets: [
      {
        firstgid: 1,
        name: 'ground',
        columns: 0,
        tiles: GROUNDS.map((name, id) => ({ id, image: `${name}/${name}.png` })),
      },
    ],
  };
}
