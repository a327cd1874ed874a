import { existsSync, readFileSync } from 'node:fs';
import type { Drawing } from '../atlas';
import { citySide, type CityState, drawCity } from './cities';
import { COLORS } from '../draw/colors';
import { HOME_BUILDINGS } from './home';
import { SITES } from './sites';
import { DEFS, drawParts, type Parts } from './slant';

const KINDS = 'content/art/buildings.json';
/** Pixels to a unit: sharp on dense screens. */
const DENSITY = 2;
/** A plot is 173 wide and 100 high; the rest is room for towers and shadows. */
const HOME_SIZE = { width: 260, height: 240, left: 130, top: 98, scale: 1.12 };
const SITE_SIZE = { width: 220, height: 220, left: 110, top: 92, scale: 1.1 };
/** The looks of the city have roofs, grounds and leaves of their own. */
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

/** Everything that is drawn meanwhile takes these colours. */
function inColors<T>(own: Partial<typeof COLORS>, draw: () => T): T {
  const usual = { ...COLORS };
  Object.assign(COLORS, own);
  try {
    return draw();
  } finally {
    Object.assign(COLORS, usual);
  }
}

const BANNER = COLORS.red;

export type HomeBuilding = keyof typeof HOME_BUILDINGS;

let kinds: Record<string, HomeBuilding> | null = null;

/** What a building of the table looks like. */
export function kindOf(id: string): HomeBuilding {
  kinds ??= existsSync(KINDS) ? (JSON.parse(readFileSync(KINDS, 'utf8')) as Record<string, HomeBuilding>) : {};
  return kinds[id] ?? 'houses';
}

const placed = (drawing: string, { width, height, left, top, scale }: typeof HOME_SIZE): Drawing => ({
  name: '',
  width,
  height,
  body: `${DEFS}<g transform="translate(${left} ${top}) scale(${scale})">${drawing}</g>`,
});

/** Levels 1 to 3. */
export function drawHomeBuilding(kind: HomeBuilding, level: number, skin: number): Drawing {
  const drawing = inColors(SKINS[skin - 1] ?? {}, () =>
    drawParts((HOME_BUILDINGS[kind] as (level: number, banner: string) => Parts)(level, BANNER)),
  );
  return { ...placed(drawing, HOME_SIZE), density: DENSITY };
}

/** The front corner of every city lies on the same point of its picture. */
const CITY_SIZE = { width: 288, height: 288, left: 144, top: 254, scale: 1 };
const STONES = [COLORS.stone, '#dcc49c', '#c3c6c9'];
/** Banners of what the player owns, of his enemies, and of those who take no side. */
const BANNERS: Record<string, string> = { own: '#3f6ea8', enemy: '#b5463a', neutral: '#7b5a98' };
const STATES: Record<string, CityState> = { burning: 'burning', ruins: 'ruins' };

/** A site of the field maps; what nobody has drawn is a camp. */
export function drawSite(name: string, owner = 'enemy'): Drawing {
  const parts: (banner: string) => Parts = SITES[(name in SITES ? name : 'camp') as keyof typeof SITES];
  return { ...placed(drawParts(parts(BANNERS[owner] ?? BANNERS.enemy)), SITE_SIZE), density: DENSITY };
}

/** How large the cities of a grade are; the last ones are side cities. */
const SIZES: Record<string, number> = { 1: 2, 2: 3, 3: 4, 4: 5, 5: 6, 11: 3, 21: 5 };
export const citySize = (grade: unknown): number => SIZES[String(grade)] ?? 3;

/** A city of the map by its make of stone, its size, and how it stands: own, enemy, neutral, burning or in ruins. */
export function drawCityPicture(stone: number, size: number, look: string): Drawing {
  const city = drawCity(size, BANNERS[look] ?? BANNERS.enemy, STATES[look]).replaceAll(
    COLORS.stone,
    STONES[(stone - 1) % STONES.length],
  );
  return { ...placed(`<g transform="translate(0 ${-50 - citySide(size)})">${city}</g>`, CITY_SIZE), density: DENSITY };
}
