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
/** The drawings reach a little over their field of 96. */
const FIELD = 104;
interface Choices {
  items: Record<string, string>;
  words: Record<string, string>;
}
let choices: Choices | null = null;

const option = (word: string): string | number =>
  /^\d+$/.test(word) ? Number(word) : (MATERIALS[word as keyof typeof MATERIALS] ?? word);

export const canDraw = (words: string): boolean => words.split(' ')[0] in icons;

/** "gem ruby 5": a kind and its options; a colour is the name of a material. */
export function drawItem(words: string, size = 128): Drawing {
  const [kind, ...options] = words.split(' ');
  const draw = icons[kind];
  if (!draw) throw new Error(`content/art/items.json: there is no drawing "${kind}"`);
  const scale = size / FIELD;
  return {
    name: '',
    width: size,
    height: size,
    body: `<g transform="scale(${scale}) translate(4 4)">${draw(...options.map(option))}</g>`,
  };
}

/** What the picture of an item shows: what somebody chose for it, else what its name says; undefined when neither is known. */
export function itemWords(id: string, name = ''): string | undefined {
  const { items, words } = (choices ??= JSON.parse(readFileSync(FILE, 'utf8')) as Choices);
  if (items[id]) return items[id];
  const said = name.toLowerCase().match(/[a-z]+/g) ?? [];
  return words[said.reverse().find((word) => word in words) ?? ''];
}

/** A beast shows what its spirit shows. */
export const beastWords = (id: number): string => itemWords(`90${id}`) ?? 'spirit dragon';
