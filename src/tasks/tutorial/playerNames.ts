import { GameConfig } from '../../core/GameConfig';
import { LanguageConfig } from '../../core/LanguageConfig';
import { TemplateReader } from '../../core/TemplateReader';

/** Number of random names after which one with a forbidden word is accepted. */
const MOST_ROLLS = 101;
const LAST_LATIN_LETTER = 0xff;

/** A random name without forbidden words. */
export function randomName(): string {
  const parts = nameParts();
  let name = '';
  for (let roll = 0; roll < MOST_ROLLS && (!name || TemplateReader.hasBadWord(name)); roll++) name = rollName(parts);
  return name;
}

/** Lists of words: the columns of the name table, without empty ones. A random name has one word of each. */
function nameParts(): string[][] {
  const rows = TemplateReader.getTemplateArray(TemplateReader.RANDOM_NAME);
  const columns = (['nameSec1', 'nameSec2', 'nameSecM3'] as const).map((column) =>
    rows.map((row) => row[column]).filter(Boolean),
  );
  return columns.filter((words) => words.length);
}

/** Joins a random word of each list. The last word of a longer list is never chosen. */
const rollName = (parts: readonly string[][]): string =>
  parts.map((words) => words[Math.floor(Math.random() * Math.max(words.length - 1, 1))]).join('');

/** In the Spanish version, letters above `LAST_LATIN_LETTER` count as two characters of the name's length. */
export const countsWide = () => GameConfig.language === GameConfig.LanguageVersion_ES_ES;

/** Whether the length of the name is allowed. */
export function isFittingName(name: string): boolean {
  const wide = countsWide();
  let length = 0;
  for (const letter of name) length += wide && letter.codePointAt(0)! > LAST_LATIN_LETTER ? 2 : 1;
  return length >= LanguageConfig.PLAYER_NAME_LENGTH_MIN && length <= LanguageConfig.PLAYER_NAME_LENGTH_MAX;
}
