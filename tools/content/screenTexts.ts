import { readFileSync } from 'node:fs';
import { LANGUAGE, translate } from '../../server/core/translation';
import { readLanguage } from './language';
import { packageFiles, packageNames } from './packageFiles';
import { type Element, readXml } from './xml';

/** The texts of an element and its children that players read. */
function textsOf({ tag, attrs, children }: Element): string[] {
  const { text, title, prompt, texts } = attrs;
  const named = texts?.split(';').map((pair) => pair.slice(pair.indexOf('=') + 1).trim());
  return [text, title, prompt, ...(named ?? []), ...children.flatMap(textsOf)].filter(
    (one): one is string => !!one && tag !== 'glyphs' && /\p{L}/u.test(one),
  );
}

/** Screens that only developers open. */
export const DEVELOPERS_SCREENS = /\b(Battle\WBattleTest|Common\WDebugMsg)\.xml$/;

const textsIn = (files: string[]): string[] => files.flatMap((file) => textsOf(readXml(file)));
const screensOf = (name: string): string[] => packageFiles(name).filter((file) => file.endsWith('.xml'));

/**
 * The English texts of all screens, except of files that match `without`, without repetition. References such as
 * "@105433" contain no letters and are left out.
 */
export const screenTexts = (without = /^$/): string[] => [
  ...new Set(
    textsIn(
      packageNames()
        .flatMap(screensOf)
        .filter((file) => !without.test(file)),
    ),
  ),
];

/**
 * Returns a function that gives all texts of a package in the language of the game. The widths in the package's screens
 * depend on these texts, so the package is built again when a text changes.
 */
export function packageTexts(): (name: string) => string {
  const language = readLanguage();
  return (name) => {
    const files = screensOf(name);
    const ids = files.flatMap((file) => readFileSync(file, 'utf8').match(/(?<=@)\d+/g) ?? []);
    return [...ids.map((id) => language.get(Number(id))), ...(LANGUAGE ? translatedTexts(files) : [])].join('\n');
  };
}

function translatedTexts(files: string[]): string[] {
  try {
    return textsIn(files).map((text) => translate(text));
  } catch {
    // Mistakes in these files are reported when the package is built.
    return [];
  }
}
