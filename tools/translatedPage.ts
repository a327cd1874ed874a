import type { Plugin } from 'vite';
import { LANGUAGE, translate } from '../server/core/translation';

/**
 * Texts for players in the HTML page: between tags, in the description, and in quotes if they have several words or
 * begin with a capital letter.
 */
const PLAYER_TEXTS =
  /(?<=<(?:title|p|noscript)\b[^>]*>)[^<>]+(?=<)|(?<=name="description" content=")[^"]+|(?<=')(?:[A-Z][a-z]+|[A-Z{][^'\n]* [^'\n]*)(?=')/g;

export const pageTexts = (html: string): string[] => html.match(PLAYER_TEXTS) ?? [];

/** Writes signs that would end the text or begin a tag as codes. */
const escapeText = (text: string, isInScript: boolean): string =>
  text.replace(/[<&'"]/g, (sign) => {
    const code = sign.codePointAt(0)!.toString(16);
    return isInScript ? `\\u{${code}}` : `&#x${code};`;
  });

/** The first language for which the page's script has texts. The chosen language takes its place. */
const FIRST_LANGUAGE_IN_SCRIPT = "'es_es'";

/** Translates the texts that players see before the game has loaded. Without a chosen `LANGUAGE`, they stay English. */
function translateHtml(html: string): string {
  if (!LANGUAGE) return html;
  const translateText = (text: string, at: number) => {
    // Texts in the page's script are in quotes.
    const isInScript = html[at - 1] === "'";
    return escapeText(translate(text), isInScript);
  };
  const [languageCode] = LANGUAGE.split('_');
  return html
    .replace(PLAYER_TEXTS, translateText)
    .replace('lang="en"', `lang="${languageCode}"`)
    .replace(FIRST_LANGUAGE_IN_SCRIPT, `'${LANGUAGE}'`);
}

/** Translates the texts of the page around the game. */
export const translatedPage = (): Plugin => ({
  name: 'translated-page',
  transformIndexHtml: { order: 'pre', handler: translateHtml },
});
