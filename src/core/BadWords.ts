interface Node {
  next: Map<string, Node>;
  end: boolean;
}

/**
 * Banned words with at least this many characters are found in upper and lower case. Shorter words must match exactly,
 * so that "AV" is not found in "have".
 */
const ANY_CASE_LENGTH = 4;

const node = (): Node => ({ next: new Map(), end: false });

/** Finds banned words in texts, with a tree of their characters. */
export class BadWords {
  private readonly root = node();

  /**
   * Adds a banned word. With `onlyCompletes`, the word only completes the words that were added before: it is skipped
   * if it begins with one of them, or one of them begins with it.
   */
  add(word: string, onlyCompletes = false): void {
    let at = this.root;
    let isNew = !onlyCompletes;
    for (const character of word.length < ANY_CASE_LENGTH ? word : word.toLowerCase()) {
      let next = at.next.get(character);
      if (!next) {
        at.next.set(character, (next = node()));
        isNew = true;
      } else if (next.end && onlyCompletes) {
        return;
      }
      at = next;
    }
    if (isNew && word) at.end = true;
  }

  has(text: string): boolean {
    return this.mask(text) !== text;
  }

  /**
   * Replaces banned words with stars. If several banned words begin at the same character, the longest one is replaced.
   */
  mask(text: string): string {
    const shown = [...text];
    const characters = [...text];
    const lowerCase = characters.map((character) => character.toLowerCase());
    for (let start = 0; start < shown.length; start++) {
      const length = this.lengthAt(characters, lowerCase, start);
      if (!length) continue;
      shown.fill('*', start, start + length);
      start += length - 1;
    }
    return shown.join('');
  }

  private lengthAt(characters: string[], small: string[], start: number): number {
    const inAnyCase = this.longest(small, start);
    return Math.max(this.longest(characters, start), inAnyCase < ANY_CASE_LENGTH ? 0 : inAnyCase);
  }

  private longest(characters: string[], start: number): number {
    let at: Node | undefined = this.root;
    let found = 0;
    for (let i = start; i < characters.length && (at = at.next.get(characters[i])); i++)
      if (at.end) found = i - start + 1;
    return found;
  }
}
