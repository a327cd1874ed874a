import { existsSync, readFileSync } from 'node:fs';
import { emblemNames, hasEmblem } from '../emblems';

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

function emblemsOf(word: string): string[] {
  if (!byWord) {
    byWord = new Map();
    for (const name of emblemNames())
      for (const part of name.split('-')) byWord.set(part, [...(byWord.get(part) ?? []), name]);
  }
  return byWord.get(word) ?? byWord.get(word.replace(/s$/, '')) ?? [];
}

/** The emblem whose name shares most words with this name; of several, the one with the shortest name. */
function emblemByName(name: string): string | null {
  const words = name
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .toLowerCase()
    .split(/[^a-z]+/)
    .filter((word) => word.length > 2 && !IGNORED_WORDS.has(word));
  const scores = new Map<string, number>();
  for (const word of words) for (const emblem of emblemsOf(word)) scores.set(emblem, (scores.get(emblem) ?? 0) + 1);
  const best = Math.max(0, ...scores.values());
  if (best > 1)
    return [...scores]
      .filter(([, score]) => score === best)
      .map(([emblem]) => emblem)
      .sort((a, b) => a.length - b.length || (a < b ? -1 : 1))[0];
  // No emblem shares two words, so one word decides. The last word says what a thing is: an "iron helmet" is a helmet.
  words.reverse();
  for (const word of words) {
    const wordEmblem = readChoices().words[word] ?? readChoices().words[word.replace(/s$/, '')];
    if (wordEmblem) return wordEmblem;
  }
  const exact = words.find((word) => hasEmblem(word));
  return (
    exact ??
    [...scores.keys()]
      .filter((emblem) => emblem.split('-').length < 3)
      .sort((a, b) => a.length - b.length || (a < b ? -1 : 1))[0] ??
    null
  );
}

function seedOf(text: string): number {
  let hash = 7;
  for (let i = 0; i < text.length; i++) hash = (Math.imul(hash, 31) + text.charCodeAt(i)) >>> 0;
  return hash;
}

/**
 * Chooses the emblem of a picture: the one set in content/art/emblems.json, the one with the picture's own name, or one
 * that fits the name of the thing. Otherwise it is one of the folder's emblems, always the same for an id.
 */
export function chooseEmblem(folder: string, id: string, name = ''): Choice {
  const { pictures, skills, folders } = readChoices();
  const setEmblem =
    pictures[`${folder}/${id}`] ??
    (folder === 'Icon/Skill' ? skills[name] : undefined) ??
    (folder === 'Icon/Main' || folder === 'Icon/Prop' ? pictures[`Icon/Item/${id}`] : undefined);
  if (setEmblem) {
    const [emblem, tone = 'gold'] = setEmblem.split(' ');
    return { emblem, tone };
  }
  if (hasEmblem(id)) return { emblem: id, tone: 'gold' };
  const fitting = emblemByName(name) ?? emblemByName(id);
  if (fitting && hasEmblem(fitting)) return { emblem: fitting, tone: 'gold' };
  const folderEmblems = folders[folder] ?? folders[folder.split('/')[0]] ?? ['laurel-crown'];
  return {
    emblem: folderEmblems[/^\d+$/.test(id) ? Number(id) % folderEmblems.length : seedOf(id) % folderEmblems.length],
    tone: 'gold',
  };
}
