import { existsSync, readFileSync } from 'node:fs';
import { relative } from 'node:path';
import { SourceError } from './SourceError';
import { LANGUAGE, LANGUAGES, type Words } from './translation';

// Finds the texts for players in the tables, to translate them or to collect them. Other cells contain numbers, ids and
// keys. schema.json marks the columns with texts.

/** The columns of a table in schema.json. */
export interface Schema {
  /** Name of another table with the same columns. */
  like?: string;
  columns: Record<string, { words?: TextFormat }>;
}

/**
 * How the cells of a column contain texts for players: true if a whole cell is one text, or the characters that
 * separate the texts of a cell. Nothing for columns without texts.
 */
type TextFormat = boolean | string;

/** Applies `change` to every text in a table. The second argument is the id of its row. */
export function mapTable<T extends { key: string[]; data: unknown[][] }>(
  table: T,
  name: string,
  schema: Record<string, Schema>,
  change: (text: string, id: string) => string,
): T {
  const { like: similarTable = '', columns: ownColumns } = schema[name] ?? { columns: {} };
  const columns = { ...schema[similarTable]?.columns, ...ownColumns };
  const formats = table.key.map((column) => columns[column]?.words);
  const hasTexts = formats.some(Boolean);
  if (!hasTexts) return table;

  const mapRow = (row: unknown[]) => {
    const id = String(row[0]);
    return row.map((cell, i) => {
      const format = formats[i];
      return format && typeof cell === 'string' ? mapTexts(cell, format, (text) => change(text, id)) : cell;
    });
  };
  return { ...table, data: table.data.map(mapRow) };
}

const LETTERS = /\p{L}/u;
const MARKUP = /\{\w+\}|\[[^\]]*\]|<[^>]*>/g;
/**
 * Columns whose parts are separated by ":" also contain keys. Only parts with a space or with a capital letter at the
 * beginning are texts for players.
 */
const SENTENCE = /^\p{Lu}|\s/u;

/** Applies `change` to every text in a cell. Texts without letters, such as numbers, stay as they are. */
function mapTexts(cell: string, format: true | string, change: (text: string) => string): string {
  const changeText = (text: string) => (LETTERS.test(text.replace(MARKUP, '')) ? change(text) : text);
  if (format === true) return changeText(cell);

  // The cell has several parts, such as "key:Text,key:Text". Its format is then ":,".
  const separators = [...format];
  const hasKeys = separators.includes(':');
  const partsBetweenSeparators = new RegExp(`[^${format}]+`, 'g');
  return cell.replace(partsBetweenSeparators, (part) => {
    const isKey = hasKeys && !SENTENCE.test(part);
    const isWebAddress = part.includes('://');
    if (isKey || isWebAddress) return part;
    const text = changeText(part);
    // Such a text would split the cell at the wrong place.
    const hasSeparator = separators.some((separator) => text.includes(separator));
    if (hasSeparator)
      throw translationError(
        text,
        `"${text}" stands among other texts of a table: it must do without ${separators.join(' ')}`,
      );
    return text;
  });
}

/** An error with the line of `text` in the translation file. */
function translationError(text: string, problem: string): SourceError {
  const path = `${LANGUAGES}${LANGUAGE}.json`;
  const partBefore = existsSync(path) ? readFileSync(path, 'utf8').split(JSON.stringify(text))[0] : '';
  const line = partBefore.split('\n').length;
  return new SourceError(relative('.', path), line, problem);
}

/** Creates the `change` callback that translates table `name`. */
export const translateCell = (words: Words, name: string) => (text: string, id: string) => {
  // In this table, texts with several meanings are translated by their id.
  const byId = name === 'LANGUAGE' ? (words.get(`${id} ${text}`) ?? words.get(id)) : undefined;
  return byId ?? words.get(text) ?? text;
};
