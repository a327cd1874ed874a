import { existsSync, readFileSync } from 'node:fs';
import { emblemNames, hasEmblem } from '../emblems';

/** Emblems that content/art/emblems.json sets, by picture, by name of a skill, by word of a name, and by folder. */
interface Choices {
  pictures: Record<string, string>;
  skills: Record<string, string>;
  words: Record<string, string>;
  folders: Record<string, string[]>;
}

export interface Choice {
  emblem: string;
  tone: string;
}

const FILE = 'content/art/emblems.json';
const IGNORED_WORDS = new Set(['the', 'and', 'for', 'with', 'bg', 'img', 'act', 'icon', 'btn', 'of', 'card-back']);

let choices: Choices | null = null;
let byWord: Map<string, string[]> | null = null;

function readChoices(): Choices {
  return (choices ??= existsSync(FILE)
    ? JSON.parse(readFileSync(FILE, 'utf8'))
    : { pictures: {}, skills: {}, words: {}, folders: {} });
}

/** The emblems whose names contain a word, such as "iron-helmet" for "helmet" or "helmets". */
function emblemsOf(word: string): string[] {
  if (!byWord) {
    byWord = new Map();
    for (const name of emblemNames())
      for (const part of name.split('-')) byWord.set(part, [...(byWord.get(part) ?? []), name]);
  }
  return byWord.get(word) ?? byWord.get(word.replace(/s$/, '')) ?? [];
}

const byLength = (a: string, b: string) => a.length - b.length || (a < b ? -1 : 1);

/** Words of a name such as "ironHelmet_2", without those that say nothing about the thing. */
const wordsOf = (name: string): string[] =>
  name
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .toLowerCase()
    .split(/[^a-z]+/)
    .filter((word) => word.length > 2 && !IGNORED_WORDS.has(word));

/** The emblem that content/art/emblems.json prescribes for a word, also if the word is a plural. */
const prescribedForWord = (word: string): string | undefined =>
  readChoices().words[word] ?? readChoices().words[word.replace(/s$/, '')];

/** The emblem whose name shares the most words with `words`, if these are at least two. */
function emblemBySharedWords(words: string[]): string | undefined {
  const sharedWords = new Map<string, number>();
  for (const word of words)
    for (const emblem of emblemsOf(word)) sharedWords.set(emblem, (sharedWords.get(emblem) ?? 0) + 1);
  const most = Math.max(0, ...sharedWords.values());
  if (most < 2) return undefined;
  return [...sharedWords.keys()].filter((emblem) => sharedWords.get(emblem) === most).sort(byLength)[0];
}

/** The emblem of one word, if possible of the last one, which says what a thing is: an "iron helmet" is a helmet. */
function emblemByOneWord(words: string[]): string | undefined {
  const lastFirst = words.toReversed();
  const prescribed = lastFirst.map(prescribedForWord).find(Boolean);
  if (prescribed) return prescribed;
  // An emblem that is called "helmet".
  const equallyNamed = lastFirst.find(hasEmblem);
  if (equallyNamed) return equallyNamed;
  // An emblem such as "iron-helmet". One with more words in its name shows too many other things.
  const similar = words.flatMap(emblemsOf).filter((emblem) => emblem.split('-').length <= 2);
  return similar.sort(byLength)[0];
}

/** The emblem that fits a name best; of several, the one with the shortest name. */
function emblemByName(name: string): string | undefined {
  const words = wordsOf(name);
  return emblemBySharedWords(words) ?? emblemByOneWord(words);
}

/** A number that is always the same for a text. */
function seedOf(text: string): number {
  let hash = 7;
  for (let i = 0; i < text.length; i++) hash = (Math.imul(hash, 31) + text.charCodeAt(i)) >>> 0;
  return hash;
}

/**
 * What content/art/emblems.json prescribes for a picture: "emblem" or "emblem tone". For a skill, also by its name. The
 * pictures of an item in Icon/Main and Icon/Prop show the same emblem as the one in Icon/Item.
 */
function prescribedForPicture(folder: string, id: string, name: string): string | undefined {
  const { pictures, skills } = readChoices();
  const isSkill = folder === 'Icon/Skill';
  const isItem = folder === 'Icon/Main' || folder === 'Icon/Prop';
  const emblemOfSkill = isSkill ? skills[name] : undefined;
  const emblemOfItem = isItem ? pictures[`Icon/Item/${id}`] : undefined;
  return pictures[`${folder}/${id}`] ?? emblemOfSkill ?? emblemOfItem;
}

/** Chooses one of the emblems that fit all pictures of a folder, always the same for an id. */
function emblemOfFolder(folder: string, id: string): string {
  const { folders } = readChoices();
  // The emblems that all folders share say nothing about the thing.
  if (!folders[folder]) console.warn(`content: choose an emblem for ${folder}/${id} in ${FILE}`);
  const emblems = folders[folder] ?? folders[folder.split('/')[0]] ?? ['laurel-crown'];
  const seed = /^\d+$/.test(id) ? Number(id) : seedOf(id);
  return emblems[seed % emblems.length];
}

const golden = (emblem: string): Choice => ({ emblem, tone: 'gold' });

/**
 * Chooses the emblem of a picture: the one that content/art/emblems.json prescribes, the one with the picture's own name,
 * one that fits the name or the id of the thing, or else one of the folder's emblems.
 */
export function chooseEmblem(folder: string, id: string, name = ''): Choice {
  const prescribed = prescribedForPicture(folder, id, name);
  if (prescribed) {
    const [emblem, tone = 'gold'] = prescribed.split(' ');
    return { emblem, tone };
  }
  if (hasEmblem(id)) return golden(id);
  const fitting = emblemByName(name) ?? emblemByName(id);
  return golden(fitting && hasEmblem(fitting) ? fitting : emblemOfFolder(folder, id));
}
