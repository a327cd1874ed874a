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

/** The emblem that content/art/emblems.json sets for a word, also if the word is a plural. */
const setEmblemOfWord = (word: string): string | undefined =>
  readChoices().words[word] ?? readChoices().words[word.replace(/s$/, '')];

/** The emblem whose name shares most words with this name; of several, the one with the shortest name. */
function emblemByName(name: string): string | null {
  const words = wordsOf(name);
  const sharedWords = new Map<string, number>();
  for (const word of words)
    for (const emblem of emblemsOf(word)) sharedWords.set(emblem, (sharedWords.get(emblem) ?? 0) + 1);
  const most = Math.max(0, ...sharedWords.values());
  const candidates = [...sharedWords.keys()];
  if (most > 1) return candidates.filter((emblem) => sharedWords.get(emblem) === most).sort(byLength)[0];
  // No emblem shares two words, so one word decides. The last word says what a thing is: an "iron helmet" is a helmet.
  words.reverse();
  for (const word of words) {
    const wordEmblem = setEmblemOfWord(word);
    if (wordEmblem) return wordEmblem;
  }
  // An emblem with a longer name shows too many other things.
  const simple = candidates.filter((emblem) => emblem.split('-').length < 3);
  return words.find((word) => hasEmblem(word)) ?? simple.sort(byLength)[0] ?? null;
}

/** A number that is always the same for a text. */
function seedOf(text: string): number {
  let hash = 7;
  for (let i = 0; i < text.length; i++) hash = (Math.imul(hash, 31) + text.charCodeAt(i)) >>> 0;
  return hash;
}

/** What content/art/emblems.json sets for a picture: "emblem" or "emblem tone". */
function setEmblemOf(folder: string, id: string, name: string): string | undefined {
  const { pictures, skills } = readChoices();
  const isSkill = folder === 'Icon/Skill';
  const isItem = folder === 'Icon/Main' || folder === 'Icon/Prop';
  return (
    pictures[`${folder}/${id}`] ??
    (isSkill ? skills[name] : undefined) ??
    (isItem ? pictures[`Icon/Item/${id}`] : undefined)
  );
}

/**
 * Chooses the emblem of a picture: the one set in content/art/emblems.json, the one with the picture's own name, or one
 * that fits the name of the thing. Otherwise it is one of the folder's emblems, always the same for an id.
 */
export function chooseEmblem(folder: string, id: string, name = ''): Choice {
  const { folders } = readChoices();
  const setEmblem = setEmblemOf(folder, id, name);
  if (setEmblem) {
    const [emblem, tone = 'gold'] = setEmblem.split(' ');
    return { emblem, tone };
  }
  if (hasEmblem(id)) return { emblem: id, tone: 'gold' };
  const fitting = emblemByName(name) ?? emblemByName(id);
  if (fitting && hasEmblem(fitting)) return { emblem: fitting, tone: 'gold' };
  const folderEmblems = folders[folder] ?? folders[folder.split('/')[0]] ?? ['laurel-crown'];
  const seed = /^\d+$/.test(id) ? Number(id) : seedOf(id);
  return { emblem: folderEmblems[seed % folderEmblems.length], tone: 'gold' };
}
