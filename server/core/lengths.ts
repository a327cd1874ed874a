import type { RequestName } from '../../src/proto/Proto';

// Limits for the texts and lists of a request. No honest client exceeds them.

/** Most entries of one list. */
const MAX_LIST_ENTRIES = 1000;
/** Most letters in all texts of a request together, including the texts in its lists. */
const MAX_LETTERS = 500;

const longTexts = new Map<RequestName, number>();

/** Allows more letters than usual in a request, counted over all its texts. */
export function allowLongTexts(name: RequestName, letters: number): void {
  longTexts.set(name, letters);
}

export const maxLetters = (name: RequestName): number => longTexts.get(name) ?? MAX_LETTERS;

/** The number of letters and raw bytes in a request, or infinity if one of its lists is too long. */
export function lettersIn(message: object): number {
  const parts = Object.values(message);
  if (parts.length > MAX_LIST_ENTRIES) return Infinity;
  let length = 0;
  for (const part of parts) {
    if (typeof part === 'string' || part instanceof Uint8Array) length += part.length;
    else if (typeof part === 'object' && part) length += lettersIn(part);
  }
  return length;
}
