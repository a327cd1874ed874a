import { existsSync, readFileSync } from 'node:fs';
import type { Drawing } from '../atlas';
import { citySide, type CityState, drawCity } from './cities';
import { COLORS } from '../draw/colors';
import { HOME_BUILDINGS } from './home';
import { SITES } from './sites';
import { type Parts } from './slant';
import { DEFS, drawParts } from './drawParts';

const KINDS_FILE = 'content/art/buildings.json';
/** Pixels per unit. With 2, pictures are sharp on dense screens. */
const DENSITY = 2;
/**
 * Size of the picture of a building, and the place of the upper corner of its plot in the picture. A plot is 173 wide and
 * 100 high. The rest of the picture is room for towers and shadows.
 */
const HOME_SIZE = { width: 260, height: 240, left: 130, top: 98, scale: 1.12 };
const SITE_SIZE = { width: 220, height: 220, left: 110, top: 92, scale: 1.1 };
/**
 * Colours of roofs, grounds and leaves that differ in each skin of the home city. Players choose the skin with an item.
 */
const SKINS: Partial<typeof COLORS>[] = [
  {},
  { red: '#a8552b', blue: '#4d6f6b', thatch: '#c98f4a', purple: '#8a3f3c', green: '#98803c', leaf: '#c4813a' },
  {
    red: '#2f8f8f',
    blue: '#2f6fa8',
    thatch: '#efe0b8',
    purple: '#b5583f',
    green: '#3f9c84',
    slate: '#c27a4a',
    stone: '#e8cf9c',
    plaster: '#f6e8c8',
    earth: '#dcb878',
    sand: '#f2dca6',
    leaf: '#7f9a4c',
  },
];

/** Changes colours of `COLORS` while `draw` runs. */
function inColors<T>(colors: Partial<typeof COLORS>, draw: () => T): T {
  const usual = { ...COLORS };
  Object.assign(COLORS, colors);
  try {
    return draw();
  } finally {
    Object.assign(COLORS, usual);
  }
}

const BANNER = COLORS.red;

export type HomeBuilding = keyof typeof HOME_BUILDINGS;

let kinds: Record<string, HomeBuilding> | null = null;

/** The kind of drawing for a building of the table Building. */
export function kindOf(id: string): HomeBuilding {
  kinds ??= existsSync(KINDS_FILE)
    ? (JSON.parse(readFileSync(KINDS_FILE, 'utf8')) as Record<string, HomeBuilding>)
    : {};
  return kinds[id] ?? 'houses';
}

const toPicture = (drawing: string, { width, height, left, top, scale }: typeof HOME_SIZE): Drawing => ({
  name: '',
  width,
  height,
  body: `${DEFS}<g transform="translate(${left} ${top}) scale(${scale})">${drawing}</g>`,
});

/** Draws a building of the home city. A higher `level`, from 1 to 3, makes the building larger and richer. */
export function drawHomeBuilding(kind: HomeBuilding, level: number, skin: number): Drawing {
  const drawing = inColors(SKINS[skin - 1] ?? {}, () =>
    drawParts((HOME_BUILDINGS[kind] as (level: number, banner: string) => Parts)(level, BANNER)),
  );
  return { ...toPicture(drawing, HOME_SIZE), density: DENSITY };
}

/** The front corner of every city lies on the same point of its picture. */
const CITY_SIZE = { width: 288, height: 288, left: 144, top: 254, scale: 1 };
/** The front corner of a city in its picture, as shares of the picture's size. */
export const CITY_FOOT: [x: number, y: number] = [CITY_SIZE.left / CITY_SIZE.width, CITY_SIZE.top / CITY_SIZE.height];
export const STONES = [COLORS.stone, '#dcc49c', '#c3c6c9'];
/** Banner colours of the player's own places, of enemy places, and of neutral ones. */
export const BANNERS: Record<string, string> = { own: '#3f6ea8', enemy: '#b5463a', neutral: '#7b5a98' };
const STATES: Record<string, CityState> = { burning: 'burning', ruins: 'ruins' };

/** Draws a site of the field maps. A site without a drawing is shown as a camp. */
export function drawSite(name: string, owner = 'enemy'): Drawing {
  const parts: (banner: string) => Parts = SITES[(name in SITES ? name : 'camp') as keyof typeof SITES];
  return { ...toPicture(drawParts(parts(BANNERS[owner] ?? BANNERS.enemy)), SITE_SIZE), density: DENSITY };
}

/** Size of a city's drawing, by the grade of the city. Cities of grades 11 and 21 do not belong to the campaign. */
const SIZES: Record<string, number> = { 1: 2, 2: 3, 3: 4, 4: 5, 5: 6, 11: 3, 21: 5 };
export const citySize = (grade: unknown): number => SIZES[String(grade)] ?? 3;

/**
 * Draws a city of the world map. `stone` selects the colour of its sunlit walls. `look` is "own", "enemy", "neutral",
 * "burning" or "ruins". Roofs and flags have the colour `banner`.
 */
export function drawCityPicture(
  stone: number,
  size: number,
  look: string,
  banner = BANNERS[look] ?? BANNERS.enemy,
): Drawing {
  const city = drawCity(size, banner, STATES[look]);
  // Only sunlit walls have exactly this colour. All others have a darker or lighter one.
  const coloredCity = city.replaceAll(COLORS.stone, STONES[(stone - 1) % STONES.length]);
  // `CITY_SIZE` expects the front corner of the city at 0,0.
  const frontCorner = 50 + citySide(size);
  const movedCity = `<g transform="translate(0 ${-frontCorner})">${coloredCity}</g>`;
  return { ...toPicture(movedCity, CITY_SIZE), density: DENSITY };
}
