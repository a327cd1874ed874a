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
/** The roofs of a skin have colours of their own. */
const SKINS: Record<string, string>[] = [
  {},
  { [COLORS.red]: '#4f7f86', [COLORS.blue]: '#8d5f34', [COLORS.thatch]: '#b9794a', [COLORS.purple]: '#4f6f4a' },
  { [COLORS.red]: '#5b5f8f', [COLORS.blue]: '#a8703c', [COLORS.thatch]: '#c9b27c', [COLORS.purple]: '#9a4a52' },
];

export type HomeBuilding = keyof typeof HOME_BUILDINGS;
export const isHomeBuilding = (name: string): name is HomeBuilding => name in HOME_BUILDINGS;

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
  const colors = SKINS[(skin - 1) % SKINS.length] ?? {};
  const drawing = drawParts((HOME_BUILDINGS[kind] as (level: number, banner: string) => Parts)(level, COLORS.red));
  return {
    ...placed(
      Object.entries(colors).reduce((text, [from, to]) => text.replaceAll(from, to), drawing),
      HOME_SIZE,
    ),
    density: DENSITY,
  };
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
