import type { Plugin } from 'vite';
import { LANGUAGE, translate } from '../server/core/translation';

/** What stands between tags, the description, and quotes with more than one word or a capital. */
const TEXTS =
  /(?<=<(?:title|p|noscript)\b[^>]*>)[^<>]+(?=<)|(?<=name="description" content=")[^"]+|(?<=')(?:[A-Z][a-z]+|[A-Z{][^'\n]* [^'\n]*)(?=')/g;

export const pageTexts = (html: string): string[] => html.match(TEXTS) ?? [];

/** The texts of the page around the game, in the game's language. */
export function translatedPage(): Plugin {
  const put = (text: string, at: number, html: string) =>
    translate(text).replace(/[<&'"]/g, (sign) => {
      const code = sign.codePointAt(0)!.toString(16);
      return html[at - 1] === "'" ? `\\u{${code}}` : `&#x${code};`;
    });
  return {
    name: 'translated-page',
    transformIndexHtml: {
      order: 'pre',
      handler: (html) =>
        LANGUAGE
          ? html
              .replace(TEXTS, put)
              .replace('lang="en"', `lang="${LANGUAGE.split('_')[0]}"`)
              .replace("'es_es'", `'${LANGUAGE}'`)
          : html,
    },
  };
}
