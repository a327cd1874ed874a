import { readFileSync } from 'node:fs';
import { affairs } from './affairs';
import { artifacts } from './artifacts';
import { equipment } from './equipment';
import { loads } from './loads';
import { goods } from './goods';
import { honours } from './honours';
import { relics } from './relics';
import { MATERIALS } from './shapes';
import type { Drawing } from '../atlas';

type Draw = (...options: (string | number)[]) => string;
/** All drawings of items, by the first word that selects them. Their options are the words after it. */
const icons = {
  ...goods,
  ...honours,
  ...relics,
  ...equipment,
  ...loads,
  ...artifacts,
  ...affairs,
} as unknown as Record<string, Draw>;

const FILE = 'content/art/items.json';
/** Side length of the shown square. Drawings reach a little over their own field of 96 x 96. */
const FIELD = 104;
/** The words that select a drawing, by the id of an item (`items`) and by a word of its name (`words`). */
interface Choices {
  items: Record<string, string>;
  words: Record<string, string>;
}
let choices: Choices | null = null;

/** An option of a drawing: a number, the colour of a material, or the word itself. */
const readOption = (word: string): string | number =>
  /^\d+$/.test(word) ? Number(word) : (MATERIALS[word as keyof typeof MATERIALS] ?? word);

export const canDraw = (words: string): boolean => words.split(' ')[0] in icons;

/**
 * Draws an item from words such as "gem ruby 5": the first word is its kind, and the others are options of this kind.
 * The name of a material means its colour.
 */
export function drawItem(words: string, size = 128): Drawing {
  const [kind, ...options] = words.split(' ');
  const draw = icons[kind];
  if (!draw) throw new Error(`content/art/items.json: there is no drawing "${kind}"`);
  const scale = size / FIELD;
  return {
    name: '',
    width: size,
    height: size,
    body: `<g transform="scale(${scale}) translate(4 4)">${draw(...options.map(readOption))}</g>`,
    relief: { scale },
  };
}

/**
 * The words with which `drawItem` draws an item: those set in content/art/items.json, or else those for a word of its
 * name. Undefined if there are none.
 */
export function itemWords(id: string, name = ''): string | undefined {
  const { items, words } = (choices ??= JSON.parse(readFileSync(FILE, 'utf8')) as Choices);
  if (items[id]) return items[id];
  const nameWords = name.toLowerCase().match(/[a-z]+/g) ?? [];
  // The last word says what a thing is: a "stone hammer" is a hammer.
  return words[nameWords.reverse().find((word) => word in words) ?? ''];
}

/** A beast has the same picture as the item of its spirit. */
export const beastWords = (id: number): string => itemWords(`90${id}`) ?? 'spirit dragon';
