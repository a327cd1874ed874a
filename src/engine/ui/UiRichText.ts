import { Container, Text } from 'pixi.js';
import { NodeInput } from '../NodeInput';
import { stage } from '../Stage';
import { facesFor } from './faces';
import { cannotStartLine, cutText, firstLetter, withBreaks } from './letters';
import { type Run, toRuns } from './markup';
import { MIN_TEXT_SCALE, LINE_HEIGHT, TEXT_SCALE_STEP, UiText, widthOf } from './UiText';

interface Piece {
  text: string;
  color: string;
  link?: string;
  x: number;
  line: number;
  width: number;
}

const ELLIPSIS = '…';
const LINK_COLOR = '#8fb8e8';

/**
 * Returns as much of a word as fits, at least one letter. The tested length doubles each time, so that an extremely
 * long word is never measured whole.
 */
function longestFit(word: string, fits: (part: string) => boolean): string {
  let fittingLength = 1;
  let tooLong = word.length + 1;
  while (tooLong - fittingLength > 1) {
    const next = Math.min(fittingLength * 2, (fittingLength + tooLong) >> 1);
    if (fits(word.slice(0, next))) fittingLength = next;
    else tooLong = next;
  }
  return cutText(word, fittingLength) || firstLetter(word);
}

/** A text with links that the player can press. Event: 'link' (target). */
export class UiRichText extends UiText {
  private pieces: Container | null = null;
  private lineWidths: number[] = [];
  private lineCount = 0;
  /** Scale of the text. Below 1 if the text would not fit into its box otherwise. */
  private shrink = 1;

  override get textWidth(): number {
    return Math.max(0, ...(this.lineWidths ?? []));
  }

  override get textHeight(): number {
    return (this.lineCount ?? 0) * this.lineHeight;
  }

  private get lineHeight(): number {
    return Math.round(this.fontSize * LINE_HEIGHT) + this.leading;
  }

  override dispose(): void {
    super.dispose();
    this.pieces = null;
  }

  protected override redrawText(): void {
    this.pieces?.destroy({ children: true });
    this.pieces = null;
    const pieces = this.layOutFitted();
    if (pieces.length) {
      this.pieces = new Container();
      this.node.addChild(this.pieces);
      for (const piece of pieces) this.pieces.addChild(this.draw(piece));
    }
    if (this.autoSize === 'both') this.setSize(this.textWidth, this.textHeight);
    else if (this.autoSize === 'height') this.setSize(this.width, this.textHeight);
    // A text that is too high for its box begins at the top.
    const free = Math.max(0, this.height - this.lineWidths.length * this.lineHeight * this.shrink);
    if (!this.pieces) return;
    this.pieces.scale.set(this.shrink);
    this.pieces.y = this.valign === 'top' ? 0 : this.valign === 'bottom' ? free : free / 2;
  }

  protected override onSizeChanged(): void {
    if (this.pieces && (this.autoSize === 'shrink' || this.autoSize === 'none')) this.redrawText();
  }

  /** Lays out the text so that it fits into its box: makes it smaller, then cuts off its end. */
  private layOutFitted(): Piece[] {
    this.shrink = 1;
    const pieces = this.layOut();
    this.lineCount = this.lineWidths.length;
    const { autoSize, width, height, singleLine } = this;
    if (autoSize === 'shrink' && width > 0 && this.textWidth > width) this.shrink = width / this.textWidth;
    if (autoSize !== 'none') return pieces;
    if (singleLine) return this.textWidth > width ? this.cutAfterLine(pieces, 0) : pieces;
    const room = height + this.fontSize * (LINE_HEIGHT - 1);
    const lines = () => Math.floor(room / this.shrink / this.lineHeight);
    let smaller = pieces;
    while (height && this.lineWidths.length > lines() && this.shrink > MIN_TEXT_SCALE) {
      this.shrink -= TEXT_SCALE_STEP;
      smaller = this.layOut();
    }
    return height && this.lineWidths.length > lines() ? this.cutAfterLine(smaller, Math.max(lines() - 1, 0)) : smaller;
  }

  /** Breaks the text into lines, as pieces that have one colour and one link each. */
  private layOut(): Piece[] {
    const pieces: Piece[] = [];
    this.lineWidths = [];
    const limit = this.autoSize === 'both' || this.singleLine || !this.width ? Infinity : this.width / this.shrink;
    const faces = facesFor(this.font, this.text);
    const width = (text: string) => widthOf(text, this.fontSize, faces);
    let x = 0;
    let line = 0;
    const newLine = () => {
      this.lineWidths[line] = x;
      line++;
      x = 0;
    };
    const append = (text: string, run: Run) => {
      const last = pieces.at(-1);
      const color = run.color ?? (run.link ? LINK_COLOR : this.color);
      const size = width(text);
      if (last && last.line === line && last.color === color && last.link === run.link) {
        last.text += text;
        last.width += size;
      } else {
        pieces.push({ text, color, link: run.link, x, line, width: size });
      }
      x += size;
    };
    const addWord = (word: string, run: Run) => {
      let remaining = word;
      while (remaining) {
        let part = remaining;
        // Each letter is at least one unit wide. So a part with more than `limit` letters never fits, and need not be
        // measured.
        if (part.length > limit || (x + width(part.trimEnd()) > limit && !(x > 0 && cannotStartLine(part)))) {
          if (x > 0) {
            newLine();
            continue;
          }
          part = longestFit(part, (text) => width(text) <= limit);
        }
        append(part, run);
        remaining = remaining.slice(part.length);
      }
    };
    for (const run of toRuns(this.text)) {
      run.text.split('\n').forEach((paragraph, i) => {
        if (i) newLine();
        // Break lines at spaces, or inside a word that is longer than a line.
        for (const word of withBreaks(paragraph).match(/[^\s\u00ad]+[\s\u00ad]*|\s+/g) ?? []) addWord(word, run);
      });
    }
    if (this.text) newLine();
    return pieces;
  }

  /** Cuts off the lines after `line`, and shortens this line so that it can end with "…". */
  private cutAfterLine(pieces: Piece[], line: number): Piece[] {
    const faces = facesFor(this.font, this.text);
    const width = (text: string) => widthOf(text, this.fontSize, faces);
    const room = this.width / this.shrink - width(ELLIPSIS);
    const shown = pieces.filter((piece) => piece.line < line || (piece.line === line && piece.x < room));
    const last = shown.at(-1);
    if (last && last.x + last.width > room)
      last.text = longestFit(last.text, (text) => last.x + width(text) <= room).trimEnd();
    if (last) last.text += ELLIPSIS;
    this.lineWidths.length = line + 1;
    return shown;
  }

  private draw(piece: Piece): Text {
    const text = new Text({
      text: piece.text,
      resolution: Math.max(1, Math.ceil(stage.scale * 4) / 4),
      // On a small screen a space is hardly wider than a pixel. Rounding would remove it, so only the first piece of a
      // line is rounded.
      roundPixels: !piece.x,
      style: {
        fontFamily: facesFor(this.font, this.text),
        fontSize: this.fontSize,
        fill: piece.color,
        lineHeight: this.lineHeight,
        stroke: this.stroke ? { color: this.strokeColor, width: this.stroke * 2, join: 'round' } : undefined,
      },
    });
    const free = this.autoSize === 'both' ? 0 : this.width / this.shrink - (this.lineWidths[piece.line] ?? 0);
    text.position.set(
      piece.x + (this.align === 'right' ? free : this.align === 'center' ? free / 2 : 0),
      piece.line * this.lineHeight,
    );
    if (piece.link !== undefined) {
      NodeInput.of(text).on('click', this, this.onLink, [piece.link]);
    }
    return text;
  }

  private onLink(target: string): void {
    this.event('link', target);
  }
}
