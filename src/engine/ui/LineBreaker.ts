import { cannotStartLine, cutText, firstLetter } from './letters';

/** A part of a line that has one colour and one link. */
export interface Piece {
  text: string;
  color: string;
  link?: string;
  x: number;
  line: number;
  width: number;
}

/**
 * Breaks a text into lines of at most `limit` units. The caller adds one word after the other with `addWord`, and ends each
 * paragraph with `endLine`. Then `pieces` and `lineWidths` are complete.
 */
export class LineBreaker {
  readonly pieces: Piece[] = [];
  /** Widths of the lines that are complete. */
  readonly lineWidths: number[] = [];
  /** Width of the current line. */
  private x = 0;

  constructor(
    private readonly limit: number,
    private readonly widthOfText: (text: string) => number,
  ) {}

  endLine(): void {
    this.lineWidths.push(this.x);
    this.x = 0;
  }

  /** Adds a word to the line, or to the next one if it does not fit. Only words longer than a line are broken. */
  addWord(word: string, color: string, link: string | undefined): void {
    let remaining = word;
    while (remaining) {
      let part = remaining;
      if (!this.fitsInLine(part)) {
        if (this.x > 0) {
          this.endLine();
          continue;
        }
        // Even a whole line is too short for this word.
        part = longestFit(part, (text) => this.widthOfText(text) <= this.limit);
      }
      this.append(part, color, link);
      remaining = remaining.slice(part.length);
    }
  }

  private fitsInLine(word: string): boolean {
    // Each letter is at least one unit wide. So a word with more than `limit` letters never fits, and need not be
    // measured.
    if (word.length > this.limit) return false;
    const fits = this.x + this.widthOfText(word.trimEnd()) <= this.limit;
    // Punctuation that must not begin a line may extend beyond the end of the line.
    return fits || (this.x > 0 && cannotStartLine(word));
  }

  /** Adds a text to the current line. A text in the style of the last piece extends that piece. */
  private append(text: string, color: string, link: string | undefined): void {
    const line = this.lineWidths.length;
    const width = this.widthOfText(text);
    const last = this.pieces.at(-1);
    if (last && last.line === line && last.color === color && last.link === link) {
      last.text += text;
      last.width += width;
    } else {
      this.pieces.push({ text, color, link, x: this.x, line, width });
    }
    this.x += width;
  }
}

/**
 * Returns as much of a word as fits, at least one letter. The tested length doubles until it is too long; then a binary
 * search follows. So an extremely long word is never measured whole.
 */
export function longestFit(word: string, fits: (part: string) => boolean): string {
  let fittingLength = 1;
  let tooLong = word.length + 1;
  while (tooLong - fittingLength > 1) {
    const doubled = fittingLength * 2;
    const middle = (fittingLength + tooLong) >> 1;
    const tested = Math.min(doubled, middle);
    if (fits(word.slice(0, tested))) fittingLength = tested;
    else tooLong = tested;
  }
  return cutText(word, fittingLength) || firstLetter(word);
}
