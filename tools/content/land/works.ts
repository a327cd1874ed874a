import { readFileSync } from 'node:fs';
import type { Work } from '../kept/keptDrawings';
import { rowsOf } from '../tables';
import { citySize } from '../buildings/look';
import { tilePaths } from './battlefield';
import type { Piece } from './pictures';
import { homePlan, homeSkins } from './homeGround';
import type { Spot } from './lines';
import type { ShownCity, View } from './view';
import { worldPlan } from './worldMap';
import type { LandPlan } from './LandPlan';

const TILE = 512;
const TILES_IN_ROW = 29;

const pieceWorks = (plan: LandPlan, pieces: Piece[]): Work[] =>
  pieces.map((piece) => ({ files: [piece.path], source: 'land/pictures.ts', name: 'paintPiece', args: [piece, plan] }));

/** The tiles of the world map. The number in a file's name counts 29 tiles in each row, even if the map is narrower. */
function worldTiles({ width, height }: LandPlan): Piece[] {
  const columns = Math.ceil(width / TILE);
  const rows = Math.ceil(height / TILE);
  return Array.from({ length: columns * rows }, (_, i) => {
    const column = i % columns;
    const row = Math.floor(i / columns);
    return {
      path: `res/bg/worldMap/${row * TILES_IN_ROW + column}.webp`,
      left: column * TILE,
      top: row * TILE,
      width: TILE,
      height: TILE,
      scale: 1,
      quality: 65,
      decor: { hasMarks: true },
    };
  });
}

const LEGION_TILE = 2048;

/** The world map at half its size, for the map of legion cities. */
const legionTiles = (): Piece[] =>
  Array.from({ length: 6 }, (_, i) => ({
    path: `res/bg/Legion/map_${i + 1}.jpg`,
    left: (i % 3) * LEGION_TILE,
    top: Math.floor(i / 3) * LEGION_TILE,
    width: LEGION_TILE,
    height: LEGION_TILE,
    scale: 0.5,
    quality: 74,
  }));

const HOME_TILE = 2048;

/** Four tiles: upper left, upper right, lower left, lower right. */
const homeTiles = (skin: number): Piece[] =>
  [0, 1, 2, 3].map((part) => ({
    path: `res/bg/Build/skin_${skin}/home_bg${part + 1}.webp`,
    left: (part % 2) * HOME_TILE,
    top: Math.floor(part / 2) * HOME_TILE,
    width: HOME_TILE,
    height: HOME_TILE,
    scale: 0.75,
    quality: 67,
    decor: { roadWidth: 18, treeSize: 1.35 },
  }));

/**
 * A battlefield shows a place of the world map. Battlefields without a place in content/art/battlefields.json use that
 * of battlefield 1.
 */
function battlefields(world: LandPlan): Work[] {
  const places = JSON.parse(readFileSync('content/art/battlefields.json', 'utf8')) as Record<string, Spot>;
  const cityById = new Map(rowsOf('City').map((city) => [String(city.id), city]));
  return rowsOf('BattleMap').map((row) => {
    const id = String(row.id);
    const city = cityById.get(id);
    const size = String(row.size).split(',').map(Number) as Spot;
    return {
      files: tilePaths(id, size),
      source: 'land/battlefield.ts',
      name: 'paintBattlefield',
      args: [
        id,
        size,
        places[id] ?? places[1],
        world,
        { stone: Number(city?.cid ?? 1), size: citySize(city?.cityType) },
      ],
    };
  });
}

/** Backgrounds of the login, of scene changes, of the expedition, and of line-ups. */
const VIEWS: View[] = [
  { path: 'res/bg/LoginBG/bg.jpg', at: [2790, 980], nearer: 1.45 },
  { path: 'res/bg/SceneSwitch/001.jpg', at: [1700, 1650], nearer: 1.5 },
  { path: 'res/bg/FuBenBG/yxyzMap.jpg', at: [2200, 2300], nearer: 1.2 },
  { path: 'res/bg/place/meadow.webp', at: [640, 1270], nearer: 2 },
];

/** The backgrounds in `VIEWS`, which show parts of the world map with its cities. */
function viewWorks(world: LandPlan): Work[] {
  const cities = rowsOf('City').map((row): ShownCity => ({
    at: String(row.coordinate).split(',').map(Number) as Spot,
    // Each country builds with another stone.
    stone: Number(row.cid),
    size: citySize(row.cityType),
    // Half of the cities have the player's colour, and the others that of enemies.
    look: Number(row.id) % 2 ? 'own' : 'enemy',
  }));
  return VIEWS.map((view) => ({
    files: [view.path],
    source: 'land/view.ts',
    name: 'paintView',
    args: [view, world, cities],
  }));
}

/** Grass below the field maps, and behind the teams that windows show. The numbers are sides in pixels. */
const MEADOWS = { 'res/bg/resouMap/ground_back.jpg': 2048, 'res/bg/bg/ground_back.jpg': 1024 };

/** The painted land of all maps. */
export function landWorks(): Work[] {
  const world = worldPlan();
  return [
    pieceWorks(world, worldTiles(world)),
    // Dashes mark the roads on this map. They lie on straight lines between the cities.
    pieceWorks({ ...world, bendsOfRoads: 0 }, legionTiles()),
    ...homeSkins().map((skin) => pieceWorks(homePlan(skin), homeTiles(skin))),
    battlefields(world),
    viewWorks(world),
    Object.entries(MEADOWS).map(([path, side]) => ({
      files: [path],
      source: 'land/meadow.ts',
      name: 'paintMeadow',
      args: [path, side],
    })),
  ].flat();
}
