import { existsSync } from 'node:fs';
import { readJson } from '../../server/core/readJson';
import { translateCell } from '../../server/core/tableTexts';
import { readWords } from '../../server/core/translation';

/** The texts that screens name by their id, such as "@105433", in the language of the game. */
export function readLanguage(): Map<number, string> {
  const path = 'content/tables/Language.json';
  if (!existsSync(path)) return new Map();
  const table = readJson<{ data: [number, string][] }>(path);
  const translate = translateCell(readWords(), 'LANGUAGE');
  return new Map(table.data.map(([id, text]) => [id, translate(text, String(id)).replaceAll('\\n', '\n')]));
}
