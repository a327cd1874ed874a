import { Container, Text } from 'pixi.js';
import { NodeInput } from '../NodeInput';
import { stage } from '../Stage';
import { toRuns } from './markup';
import { LINE_HEIGHT, measureText, UiText } from './UiText';

interface Piece {
  text: string;
  color: string;
  link?: string;
  x: number;
  line: number;
  width: number;
}

const MORE = '…';

/** How many characters of a word fit, at least one. The steps double, so that a word without end is not measured whole. */
function fitting(word: string, fits: (part: string) => boolean): number {
  let known = 1;
  let over = word.length + 1;
  while (over - known > 1) {
    const next = Math.min(known * 2, (known + over) >> 1);
    if (fits(word.slice(0, next))) known = next;
    else over = next;
  }
  return known;
}

/** A text with links. Event: 'link' (target). */
export class UiRichText extends UiText {
  private pieces: Container | null = null;
  private lineWidths: number[] = [];

  override get textWidth(): number {
    return Math.max(0, ...(this.lineWidths ?? []));
  }

  override get textHeight(): number {
    return (this.lineWidths?.length ?? 0) * this.lineHeight;
  }

  private get lineHeight(): number {
    return Math.round(this.fontSize * LINE_HEIGHT) + this.leading;
  }

  /** A single line that is too long becomes smaller. */
  private get shrink(): number {
    return this.autoSize === 'shrink' && this.width > 0 && this.textWidth > this.width
      ? this.width / this.textWidth
      : 1;
  }

  override dispose(): void {
    super.dispose();
    this.pieces = null;
  }

  protected override changed(): void {
    this.pieces?.destroy({ children: true });
    this.pieces = null;
    this.lineWidths = [];
    const pieces = this.layOut();
    if (pieces.length) {
      this.pieces = new Container();
      this.node.addChild(this.pieces);
      for (const piece of pieces) this.pieces.addChild(this.draw(piece));
    }
    if (this.autoSize === 'both') this.setSize(this.textWidth, this.textHeight);
    else if (this.autoSize === 'height') this.setSize(this.width, this.textHeight);
    // Text that is too long begins at the top.
    const free = Math.max(0, this.height - this.textHeight * this.shrink);
    if (!this.pieces) return;
    this.pieces.scale.set(this.shrink);
    this.pieces.y = this.valign === 'top' ? 0 : this.valign === 'bottom' ? free : free / 2;
  }

  protected override onSizeChanged(): void {
    if (this.pieces && this.autoSize === 'shrink') this.changed();
  }

  private layOut(): Piece[] {
    const pieces: Piece[] = [];
    const limit = this.autoSize === 'both' || this.singleLine || !this.width ? Infinity : this.width;
    let x = 0;
    let line = 0;
    const width = (text: string) => measureText(text, this.fontSize, this.font);
    const newLine = () => {
      this.lineWidths[line] = x;
      line++;
      x = 0;
    };
    for (const run of toRuns(this.text)) {
      run.text.split('\n').forEach((paragraph, i) => {
        if (i) newLine();
        let from = 0;
        // Break at blanks, and between characters where a single word is longer than the line.
        for (const word of paragraph.match(/\S+\s*|\s+/g) ?? []) {
          let rest = word;
          while (rest) {
            let part = rest;
            // More letters than units never fit: a word without end need not be measured.
            if (part.length > limit || x + width(part.trimEnd()) > limit) {
              if (x > 0) {
                newLine();
                from = pieces.length;
                continue;
              }
              part = part.slice(
                0,
                fitting(part, (text) => width(text) <= limit),
              );
            }
            const last = pieces[pieces.length - 1];
            const color = run.color ?? (run.link ? '#8fb8e8' : this.color);
            const size = width(part);
            if (last && pieces.length > from && last.line === line && last.color === color && last.link === run.link) {
              last.text += part;
              last.width += size;
            } else {
              pieces.push({ text: part, color, link: run.link, x, line, width: size });
            }
            x += size;
            rest = rest.slice(part.length);
          }
        }
      });
    }
    if (this.text) newLine();
    return this.singleLine && this.autoSize === 'none' ? this.cut(pieces) : pieces;
  }

  /** Leaves out the end of a line that is too long. */
  private cut(pieces: Piece[]): Piece[] {
    if (this.textWidth <= this.width) return pieces;
    const room = this.width - measureText(MORE, this.fontSize, this.font);
    const shown = pieces.filter(({ x }) => x < room);
    const last = shown.at(-1);
    if (last && last.x + last.width > room) {
      const fits = (text: string) => last.x + measureText(text, this.fontSize, this.font) <= room;
      last.text = last.text.slice(0, fitting(last.text, fits)).trimEnd();
    }
    if (last) last.text += MORE;
    return shown;
  }

  private draw(piece: Piece): Text {
    const text = new Text({
      text: piece.text,
      resolution: Math.max(1, Math.ceil(stage.scale * 4) / 4),
      // On a small screen a blank is not much wider than a pixel.
      roundPixels: !piece.x,
      style: {
        fontFamily: this.font,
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
