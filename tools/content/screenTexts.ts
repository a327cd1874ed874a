import { readFileSync } from 'node:fs';
import { LANGUAGE, translate } from '../../server/core/translation';
import { packageFiles, packageNames, readLanguage } from './packages';
import { type Element, readXml } from './xml';

/** What players read of an element. */
function textsOf({ tag, attrs, children }: Element): string[] {
  const { text, title, prompt, texts } = attrs;
  const named = texts?.split(';').map((pair) => pair.slice(pair.indexOf('=') + 1).trim());
  return [text, title, prompt, ...(named ?? []), ...children.flatMap(textsOf)].filter(
    (one): one is string => !!one && tag !== 'glyphs' && /\p{L}/u.test(one),
  );
}

/** Only developers open these. */
export const DEVELOPERS_SCREENS = /\b(Battle\WBattleTest|Common\WDebugMsg)\.xml$/;

const textsIn = (files: string[]): string[] => files.flatMap((file) => textsOf(readXml(file)));
const screensOf = (name: string): string[] => packageFiles(name).filter((file) => file.endsWith('.xml'));

/** The English texts of all screens but some, once each; `@105433` is none. */
export const screenTexts = (without = /^$/): string[] => [
  ...new Set(
    textsIn(
      packageNames()
        .flatMap(screensOf)
        .filter((file) => !without.test(file)),
    ),
  ),
];

/** What a package says in the language of the game: its screens are as wide as that. */
export function wordings(): (name: string) => string {
  const language = readLanguage();
  return (name) => {
    const files = screensOf(name);
    const ids = files.flatMap((file) => readFileSync(file, 'utf8').match(/(?<=@)\d+/g) ?? []);
    return [...ids.map((id) => language.get(Number(id))), ...(LANGUAGE ? translated(files) : [])].join('\n');
  };
}

function translated(files: string[]): string[] {
  try {
    return textsIn(files).map((text) => translate(text));
  } catch {
    // Whoever builds the package says what is wrong in it.
    return [];
  }
}
