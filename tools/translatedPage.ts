import type { Plugin } from 'vite';
import { LANGUAGE, translate } from '../server/core/translation';

/**
 * Texts for players in the HTML page: between tags, in the description, and in quotes if they have several words or
 * begin with a capital letter.
 */
const PLAYER_TEXTS =
  /(?<=<(?:title|p|noscript)\b[^>]*>)[^<>]+(?=<)|(?<=name="description" content=")[^"]+|(?<=')(?:[A-Z][a-z]+|[A-Z{][^'\n]* [^'\n]*)(?=')/g;

export const pageTexts = (html: string): string[] => html.match(PLAYER_TEXTS) ?? [];

/** Translates the texts of the page around the game. */
export function translatedPage(): Plugin {
  // Signs that would end the text or begin a tag are written as codes.
  const translateText = (text: string, at: number, html: string) =>
    translate(text).replace(/[<&'"]/g, (sign) => {
      const code = sign.codePointAt(0)!.toString(16);
      const isInScript = html[at - 1] === "'";
      return isInScript ? `\\u{${code}}` : `&#x${code};`;
    });
  return {
    name: 'translated-page',
    transformIndexHtml: {
      order: 'pre',
      handler: (html) =>
        LANGUAGE
          ? html
              .replace(PLAYER_TEXTS, translateText)
              .replace('lang="en"', `lang="${LANGUAGE.split('_')[0]}"`)
              .replace("'es_es'", `'${LANGUAGE}'`)
          : html,
    },
  };
}
