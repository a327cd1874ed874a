import { CanvasTextMetrics } from 'pixi.js';

/** Of these characters each stands for itself. The rules for all others took a third of the time that texts take. */
const SINGLE = /^[\n\x20-\u02ff\u2010-\u2060]*$/;
const { graphemeSegmenter } = CanvasTextMetrics;
/** What readers take for one letter: an emoji or an accent may be several characters. */
const lettersOf = (text: string): string[] => (SINGLE.test(text) ? text.split('') : graphemeSegmenter(text));
CanvasTextMetrics.graphemeSegmenter = lettersOf;

/** The first characters of a text, without half a letter at the end. */
export function cutText(text: string, length: number): string {
  if (SINGLE.test(text)) return text.slice(0, length);
  let end = 0;
  for (const letter of lettersOf(text)) {
    if (end + letter.length > length) break;
    end += letter.length;
  }
  return text.slice(0, end);
}

export const firstLetter = (text: string): string => lettersOf(text)[0] ?? '';

/** Signs that no line begins with. */
const CLOSING = '\\s!),.:;?\\]}%…’”、。〉》」』】〕〗々ーぁぃぅぇぉっゃゅょァィゥェォッャュョ！％），．：；？］｝';
const CLOSES = new RegExp(`^[${CLOSING}\\u00ad]+$`);
/** Behind an ideograph or its signs a line may end, but for those that open something. */
const BREAK = new RegExp(
  `((?![〈《「『【〔〖（［｛])[\\u2e80-\\u9fff\\uf900-\\ufaff\\uff01-\\uff60])(?=[^${CLOSING}])`,
  'g',
);

/** Such signs stand rather beside their box than below what they end. */
export const closes = (text: string): boolean => CLOSES.test(text);

/** Behind a hyphen a line may end, but not between a number and its sign. */
const MINUS = /(^|[\s:(])-(?=\d)/g;

/** Chinese and Japanese have no blanks. The renderer also ends lines behind soft hyphens, which nobody sees. */
export const withBreaks = (text: string): string => text.replace(BREAK, '$1\u00ad').replace(MINUS, '$1−');
