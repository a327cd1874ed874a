import { readFileSync } from 'node:fs';
import { relative } from 'node:path';
import { SourceError } from './SourceError';

/** Characters that an error message of the parser quotes before the mistake. */
const QUOTED_BEFORE = 10;

/** Reads a JSON file that people edit. An error contains the line of the mistake. */
export function readJson<T>(path: string): T {
  const text = readFileSync(path, 'utf8');
  try {
    return JSON.parse(text) as T;
  } catch (error) {
    const { line, message } = brokenRow(text) ?? mistakeIn(text, error as SyntaxError);
    throw new SourceError(relative('.', path), line, message);
  }
}

interface Mistake {
  line: number;
  message: string;
}

/** The mistake that the parser has reported. */
function mistakeIn(text: string, { message }: SyntaxError): Mistake {
  const line = text.slice(0, positionOf(message, text)).split('\n').length;
  return { line, message: reasonOf(message) };
}

/**
 * The first row of a table that is no valid JSON. The parser would notice a missing bracket only at the end of the
 * file.
 */
function brokenRow(text: string): Mistake | undefined {
  for (const [i, line] of text.split('\n').entries()) {
    const isTableRow = line.startsWith('[');
    if (!isTableRow) continue;
    const withoutComma = line.trimEnd().replace(/,$/, '');
    try {
      JSON.parse(withoutComma);
    } catch (error) {
      return { line: i + 1, message: reasonOf((error as SyntaxError).message) };
    }
  }
  return undefined;
}

/** The parser's message without the quoted part of the file and without the position. */
const reasonOf = (message: string): string => message.split(/, (?:\.\.\.)?"| in JSON at/)[0];

/** Where the mistake is. The parser's message contains either the position or the text around it. */
function positionOf(message: string, text: string): number {
  const position = /position (\d+)/.exec(message);
  if (position) return Number(position[1]);
  const surroundings = /\.\.\."(.*?)"(?:\.\.\.)? is not valid/s.exec(message);
  return surroundings ? text.indexOf(surroundings[1]) + QUOTED_BEFORE : 0;
}
