import { readFileSync } from 'node:fs';
import { SourceError } from './sourceError';

/** So much of a text stands before a mistake that is told by its surroundings. */
const BEFORE = 10;

/** Reads a file that people edit: a mistake in it is told with its line. */
export function readJson<T>(path: string): T {
  const text = readFileSync(path, 'utf8');
  try {
    return JSON.parse(text) as T;
  } catch (error) {
    const { message } = error as SyntaxError;
    const [what] = message.split(/, (?:\.\.\.)?"| in JSON at/);
    throw new SourceError(path, text.slice(0, placeOf(message, text)).split('\n').length, what);
  }
}

function placeOf(message: string, text: string): number {
  const position = /position (\d+)/.exec(message);
  if (position) return Number(position[1]);
  const surroundings = /\.\.\."(.*?)"(?:\.\.\.)? is not valid/s.exec(message);
  return surroundings ? text.indexOf(surroundings[1]) + BEFORE : 0;
}
