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

function translateHtml(html: string): string {
  if (!LANGUAGE) return html;
  const translateText = (text: string, at: number) => {
    const isInScript = html[at - 1] === "'";
    return escapeText(translate(text), isInScript);
  };
  return (
    html
      .replace(PLAYER_TEXTS, translateText)
      .replace('lang="en"', `lang="${LANGUAGE.split('_')[0]}"`)
      // The script of the page keeps its texts under the name of their language.
      .replace("'es_es'", `'${LANGUAGE}'`)
  );
}

/** Translates the texts of the page around the game. */
export const translatedPage = (): Plugin => ({
  name: 'translated-page',
  transformIndexHtml: { order: 'pre', handler: translateHtml },
});
