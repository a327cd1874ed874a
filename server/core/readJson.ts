import { readFileSync } from 'node:fs';
import { relative } from 'node:path';
import { SourceError } from './SourceError';

/** So much of a text stands before a mistake that is told by its surroundings. */
const BEFORE = 10;

/** Reads a file that people edit: a mistake in it is told with its line. */
export function readJson<T>(path: string): T {
  const text = readFileSync(path, 'utf8');
  try {
    return JSON.parse(text) as T;
  } catch (error) {
    const file = relative('.', path);
    const row = brokenRow(text);
    if (row) throw new SourceError(file, row.line, row.message);
    const { message } = error as SyntaxError;
    throw new SourceError(file, text.slice(0, placeOf(message, text)).split('\n').length, whatOf(message));
  }
}

/** The first row of a table that is none by itself. A bracket that it lacks would else be missed at the end of the file. */
function brokenRow(text: string): { line: number; message: string } | undefined {
  for (const [i, line] of text.split('\n').entries()) {
    if (!line.startsWith('[')) continue;
    try {
      JSON.parse(line.trimEnd().replace(/,$/, ''));
    } catch (error) {
      return { line: i + 1, message: whatOf((error as SyntaxError).message) };
    }
  }
  return undefined;
}

const whatOf = (message: string): string => message.split(/, (?:\.\.\.)?"| in JSON at/)[0];

function placeOf(message: string, text: string): number {
  const position = /position (\d+)/.exec(message);
  if (position) return Number(position[1]);
  const surroundings = /\.\.\."(.*?)"(?:\.\.\.)? is not valid/s.exec(message);
  return surroundings ? text.indexOf(surroundings[1]) + BEFORE : 0;
}
