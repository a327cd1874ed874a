import { readFileSync } from 'node:fs';
import { SIDES } from '../draw/ink';
import type { Work } from '../kept/keptDrawings';
import { beastRole, heroRole, type Role, troopRole } from '../figures/cast';
import { hashFolders } from '../files';
import type { Card } from './cards';
import { PLACES } from './scenes';

const ROLE_BY_KIND: Record<string, (id: string) => Role> = {
  hero: (id) => heroRole(Number(id)),
  troop: (id) => troopRole(id, SIDES.blue),
  enemy: (id) => troopRole(id, SIDES.red),
  monster: (id) => beastRole(Number(id)),
};

/**
 * Reads who is in a picture: "hero 1001", "troop 101", "enemy 101" or "monster 90001". With "<" in front, he looks to
 * the left.
 */
function roleOf(who: string): Card['cast'][number] {
  const [kind, id] = who.replace('<', '').split(' ');
  return { ...ROLE_BY_KIND[kind](id), turned: who.startsWith('<') };
}

/**
 * Lists the pictures of battle modes, events and loading screens. content/art/cards.json names the background of each, and who stands in
 * front of it. The hash of the code that draws figures is an argument, so that a change of this code paints them again.
 */
function cardWorks(): Work[] {
  const cards = JSON.parse(readFileSync('content/art/cards.json', 'utf8')) as Record<
    string,
    { place: string; at?: number; cast?: string[]; size?: Card['size'] }
  >;
  const figures = hashFolders(['tools/content/figures', 'tools/content/people', 'tools/content/relief']);
  return Object.entries(cards).map(([path, { place, at = 0.5, cast = [], size = 'card' }]) => ({
    files: [path],
    source: 'places/cards.ts',
    name: 'paintCard',
    args: [path, { place, at, cast: cast.map(roleOf), size }, figures],
  }));
}

/** The backgrounds of windows, such as res/bg/place/tavern.webp, and other pictures that show these places. */
export const placeWorks = (): Work[] => [
  ...Object.keys(PLACES).map((name) => {
    const path = `res/bg/place/${name}.webp`;
    return { files: [path], source: 'places/paint.ts', name: 'paintPlace', args: [path, name] };
  }),
  ...cardWorks(),
  {
    files: ['res/bg/bg/bg_roma.jpg'],
    source: 'places/passing.ts',
    name: 'paintPassing',
    args: ['res/bg/bg/bg_roma.jpg'],
  },
  {
    files: ['res/Img/img_open1.png'],
    source: 'places/passing.ts',
    name: 'paintFarm',
    args: ['res/Img/img_open1.png', ['hero 1012', 'troop 103', 'troop 103'].map(roleOf)],
  },
];
