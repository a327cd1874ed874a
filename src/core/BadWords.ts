/** A character of the banned words. The path to it from the root is the beginning of a word. */
interface Node {
  next: Map<string, Node>;
  /** Whether a banned word ends here. */
  end: boolean;
}

/**
 * Banned words with at least this many characters are found in upper and lower case. Shorter words must match exactly,
 * so that "AV" is not found in "have".
 */
const ANY_CASE_LENGTH = 4;

const newNode = (): Node => ({ next: new Map(), end: false });

/** Finds banned words in texts, with a tree of their characters. */
export class BadWords {
  private readonly root = newNode();

  /**
   * Adds a banned word. With `skipsSimilar`, the word is skipped if it continues or begins a word that was added before:
   * after "bad", neither "badly" nor "ba" is added.
   */
  add(word: string, skipsSimilar = false): void {
    const mustMatchCase = word.length < ANY_CASE_LENGTH;
    const characters = [...(mustMatchCase ? word : word.toLowerCase())];
    if (!word || (skipsSimilar && this.hasSimilar(characters))) return;
    let node = this.root;
    for (const character of characters) {
      let next = node.next.get(character);
      if (!next) node.next.set(character, (next = newNode()));
      node = next;
    }
    node.end = true;
  }

  /** Whether the word begins with a banned word ("badly" with "bad"), or a banned word begins with this one ("ba"). */
  private hasSimilar(characters: string[]): boolean {
    let node = this.root;
    for (const character of characters) {
      const next = node.next.get(character);
      if (!next) return false;
      if (next.end) return true;
      node = next;
    }
    // All characters are in the tree: a longer word begins with them.
    return true;
  }

  has(text: string): boolean {
    return this.mask(text) !== text;
  }

  /**
   * Replaces banned words with stars. If several banned words begin at the same character, the longest one is replaced.
   */
  mask(text: string): string {
    const masked = [...text];
    const characters = [...text];
    const lowerCase = characters.map((character) => character.toLowerCase());
    for (let start = 0; start < masked.length; start++) {
      const length = this.wordLengthAt(start, characters, lowerCase);
      if (!length) continue;
      masked.fill('*', start, start + length);
      // Continue behind the word.
      start += length - 1;
    }
    return masked.join('');
  }

  /** Length of the longest banned word that begins at `start`; 0 if there is none. */
  private wordLengthAt(start: number, characters: string[], lowerCase: string[]): number {
    const lengthInAnyCase = this.exactLengthAt(start, lowerCase);
    const exactLength = this.exactLengthAt(start, characters);
    return Math.max(exactLength, lengthInAnyCase < ANY_CASE_LENGTH ? 0 : lengthInAnyCase);
  }

  /** Like `wordLengthAt`, but upper and lower case count as different characters. */
  private exactLengthAt(start: number, characters: string[]): number {
    let node: Node | undefined = this.root;
    let length = 0;
    for (let i = start; i < characters.length && (node = node.next.get(characters[i])); i++)
      if (node.end) length = i - start + 1;
    return length;
  }
}
