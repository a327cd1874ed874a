import { packageFiles, packageNames } from './packages';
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

/** The English texts of all screens but some, once each; `@105433` is none. */
export const screenTexts = (without = /^$/): string[] => [
  ...new Set(
    packageNames()
      .flatMap(packageFiles)
      .filter((file) => file.endsWith('.xml') && !without.test(file))
      .flatMap((file) => textsOf(readXml(file))),
  ),
];
