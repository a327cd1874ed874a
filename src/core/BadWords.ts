interface Node {
  next: Map<string, Node>;
  end: boolean;
}

const node = (): Node => ({ next: new Map(), end: false });

/** Finds the banned words of a text by their characters. */
export class BadWords {
  private readonly root = node();

  add(word: string): void {
    if (!word) return;
    let at = this.root;
    for (const character of word.toLowerCase()) {
      let next = at.next.get(character);
      if (!next) at.next.set(character, (next = node()));
      at = next;
    }
    at.end = true;
  }

  has(text: string): boolean {
    const characters = [...text.toLowerCase()];
    return characters.some((_character, start) => this.lengthAt(characters, start) > 0);
  }

  /** The longest word at each place turns into stars. */
  mask(text: string): string {
    const shown = [...text];
    const characters = shown.map((character) => character.toLowerCase());
    for (let start = 0; start < shown.length; start++) {
      const length = this.lengthAt(characters, start);
      if (!length) continue;
      shown.fill('*', start, start + length);
      start += length - 1;
    }
    return shown.join('');
  }

  private lengthAt(characters: string[], start: number): number {
    let at: Node | undefined = this.root;
    let found = 0;
    for (let i = start; i < characters.length && (at = at.next.get(characters[i])); i++)
      if (at.end) found = i - start + 1;
    return found;
  }
}
