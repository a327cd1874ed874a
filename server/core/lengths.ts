import type { RequestName } from '../../src/proto/Proto';

// How much of a request's texts and lists the server takes: what is longer no honest client sends.

/** No list that a client sends has a reason to be longer. */
const LONGEST_LIST = 1000;
/** All texts of a request together, in letters, also those in its lists. */
const USUAL_TEXT = 500;

const longer = new Map<RequestName, number>();

/** For the few requests whose texts may have more letters, together, than those of the others. */
export function allowLongTexts(name: RequestName, letters: number): void {
  longer.set(name, letters);
}

export const mostText = (name: RequestName): number => longer.get(name) ?? USUAL_TEXT;

/** Letters and raw bytes in all of a request; endless when one of its lists is too long. */
export function lengthOf(message: object): number {
  const parts = Object.values(message);
  if (parts.length > LONGEST_LIST) return Infinity;
  let length = 0;
  for (const part of parts) {
    if (typeof part === 'string' || part instanceof Uint8Array) length += part.length;
    else if (typeof part === 'object' && part) length += lengthOf(part);
  }
  return length;
}
