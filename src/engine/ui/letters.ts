import { CanvasTextMetrics } from 'pixi.js';

/**
 * Matches texts in which every character is one letter. Such texts can be split without `graphemeSegmenter`, which is
 * slow.
 */
const ONE_CHARACTER_LETTERS = /^[\n\x20-\u02ff\u2010-\u2060]*$/;
const { graphemeSegmenter } = CanvasTextMetrics;
/** Splits a text into letters as readers see them: an emoji or an accented letter may consist of several characters. */
const lettersOf = (text: string): string[] =>
  ONE_CHARACTER_LETTERS.test(text) ? text.split('') : graphemeSegmenter(text);
CanvasTextMetrics.graphemeSegmenter = lettersOf;

/** Cuts a text to at most `length` characters, without splitting a letter. */
export function cutText(text: string, length: number): string {
  if (ONE_CHARACTER_LETTERS.test(text)) return text.slice(0, length);
  let end = 0;
  for (const letter of lettersOf(text)) {
    if (end + letter.length > length) break;
    end += letter.length;
  }
  return text.slice(0, end);
}

export const firstLetter = (text: string): string => lettersOf(text)[0] ?? '';

/** Characters that must not begin a line. */
const NOT_AT_LINE_START =
  '\\s!),.:;?\\]}%…’”、。〉》」』】〕〗々ーぁぃぅぇぉっゃゅょァィゥェォッャュョ！％），．：；？］｝';
const ONLY_NOT_AT_LINE_START = new RegExp(`^[${NOT_AT_LINE_START}\\u00ad]+$`);
/** Finds places after ideographs and their punctuation where a line may end. After an opening bracket it may not. */
const BREAK_AFTER_IDEOGRAPH = new RegExp(
  `((?![〈《「『【〔〖（［｛])[\\u2e80-\\u9fff\\uf900-\\ufaff\\uff01-\\uff60])(?=[^${NOT_AT_LINE_START}])`,
  'g',
);

/** Whether a text has only characters that must not begin a line. Such characters may extend beyond the box instead. */
export const cannotStartLine = (text: string): boolean => ONLY_NOT_AT_LINE_START.test(text);

/**
 * Finds hyphens before a number, which are minus signs. The renderer may end a line after a hyphen, but not after "−".
 */
const MINUS = /(^|[\s:(])-(?=\d)/g;

/**
 * Marks where lines may end in Chinese and Japanese texts, which have no spaces. The marks are soft hyphens, which are
 * invisible.
 */
export const withBreaks = (text: string): string =>
  text.replace(BREAK_AFTER_IDEOGRAPH, '$1\u00ad').replace(MINUS, '$1−');
