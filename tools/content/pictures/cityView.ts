import { GameDataConfig } from '../../../src/core/GameDataConfig';
import type { Drawing } from '../atlas';
import { drawHomeBuilding, kindOf } from '../buildings/look';
import { rowsOf } from '../tables';

const WIDTH = 860;
const HEIGHT = 500;
/** The middle of the plot in the picture of a building. */
const PLOT_MIDDLE = { x: 130, y: 154 };
/** Light and dark colour of the ground, by skin. */
const GROUNDS = [
  ['#bfd27c', '#7fa356'],
  ['#dcbb6e', '#a9803f'],
  ['#f1d9a4', '#d2a566'],
];
/** Buildings by their id in the table, with their place in the picture, from back to front. */
const BUILDINGS: [building: number, x: number, y: number][] = [
  [5, 430, 100],
  [7, 250, 150],
  [2, 610, 150],
  [8, 100, 235],
  [1, 430, 235],
  [3, 760, 235],
  [15, 260, 320],
  [9, 600, 320],
  [14, 110, 405],
  [12, 430, 405],
  [16, 750, 405],
];

/** Ids of the items that give the home city another skin, in the order of the skins. */
export const cityLooks = rowsOf('Item')
  .filter(({ type }) => Number(type) === GameDataConfig.ITEM_TYPE_CITY_LOOK)
  .map(({ id }) => String(id));

/** A picture of some streets of the home city in one of its skins. */
export function cityView(skin: number): Drawing {
  const [light, dark] = GROUNDS[skin - 1] ?? GROUNDS[0];
  const houses = BUILDINGS.map(([building, x, y]) => {
    const { body } = drawHomeBuilding(kindOf(String(building)), 3, skin);
    return `<g transform="translate(${x - PLOT_MIDDLE.x} ${y - PLOT_MIDDLE.y})">${body}</g>`;
  });
  return {
    name: '',
    width: WIDTH,
    height: HEIGHT,
    body: `<defs><radialGradient id="land" cy=".45" r=".8"><stop offset="0" stop-color="${light}"/><stop offset="1" stop-color="${dark}"/></radialGradient></defs><rect width="${WIDTH}" height="${HEIGHT}" fill="url(#land)"/>${houses.join('')}`,
  };
}
