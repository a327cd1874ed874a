interface Node {
  next: Map<string, Node>;
  end: boolean;
}

/** Words of so many letters are meant however they are written. Shorter ones would be found within others, as "AV" in "have". */
const LONG = 4;

const node = (): Node => ({ next: new Map(), end: false });

/** Finds the banned words of a text by their characters. */
export class BadWords {
  private readonly root = node();

  /** One that only completes the others is left out where it begins with one of them, or one of them with it. */
  add(word: string, onlyCompletes = false): void {
    let at = this.root;
    let isNew = !onlyCompletes;
    for (const character of word.length < LONG ? word : word.toLowerCase()) {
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

  /** The longest word at each place turns into stars. */
  mask(text: string): string {
    const shown = [...text];
    const characters = [...text];
    const small = characters.map((character) => character.toLowerCase());
    for (let start = 0; start < shown.length; start++) {
      const length = this.lengthAt(characters, small, start);
      if (!length) continue;
      shown.fill('*', start, start + length);
      start += length - 1;
    }
    return shown.join('');
  }

  private lengthAt(characters: string[], small: string[], start: number): number {
    const inAnyCase = this.longest(small, start);
    return Math.max(this.longest(characters, start), inAnyCase < LONG ? 0 : inAnyCase);
  }

  private longest(characters: string[], start: number): number {
    let at: Node | undefined = this.root;
    let found = 0;
    for (let i = start; i < characters.length && (at = at.next.get(characters[i])); i++)
      if (at.end) found = i - start + 1;
    return found;
  }
}
