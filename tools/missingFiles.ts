import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { rowsOf } from './content/tables';
import { filesIn } from './exchange';

/** Files that must exist for every row of a table, with the id of the row in place of "*". */
const FILES_OF_ROWS: Record<string, string[]> = {
  Hero: ['res/atlas/hero/*/figure.atlas', 'res/spine/hero/*.sk', 'res/Icon/Hero/*.png', 'res/Pic/Hero/half_*.png'],
  Army: ['res/atlas/army/*/figure.atlas', 'res/atlas/enemy/*/figure.atlas', 'res/Icon/Army/*.png'],
  Horse: ['res/atlas/horse/*/figure.atlas', 'res/spine/horse/*.sk', 'res/Icon/Horse/*.png'],
  BattleMap: ['res/bg/BattleMap/*/*_0x0.jpg'],
};

/**
 * Files that tables, screens and scripts name but that do not exist. `built` is the folder with the scripts, and the keys
 * of `existingFiles` are the files of the content.
 */
export function missingFiles(built: string, existingFiles: Record<string, string>): string[] {
  const texts = [join(built, 'assets'), 'content/tables', 'content/ui'].flatMap((folder) =>
    filesIn(folder)
      .filter((file) => /\.(js|json|xml)$/.test(file))
      .map((file) => readFileSync(join(folder, file), 'utf8')),
  );
  const namedInTexts = texts.flatMap((text) => text.match(/\bres\/[\w./-]+\.\w+/g) ?? []);
  const neededByRows = Object.entries(FILES_OF_ROWS).flatMap(([table, files]) =>
    rowsOf(table).flatMap(({ id }) => files.map((file) => file.replaceAll('*', String(id)))),
  );
  return [...new Set([...namedInTexts, ...neededByRows])].filter((file) => !(file in existingFiles));
}
