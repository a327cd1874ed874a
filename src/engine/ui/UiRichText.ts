import { Container, Text } from 'pixi.js';
import { NodeInput } from '../NodeInput';
import { stage } from '../Stage';
import { facesFor } from './faces';
import { withBreaks } from './letters';
import { LineBreaker, longestFit, type Piece } from './LineBreaker';
import { toRuns } from './markup';
import { MIN_TEXT_SCALE, LINE_HEIGHT, TEXT_SCALE_STEP, UiText, widthOf } from './UiText';
import { spaceBefore } from './spaceBefore';

const FIRST_LINE = 0;
const ELLIPSIS = '…';
const LINK_COLOR = '#8fb8e8';

/** A text with links that the player can press. Event: 'link' (target). */
export class UiRichText extends UiText {
  private pieceContainer: Container | null = null;
  /** Widths of the lines that are shown. `layOut` measures them, `cutAfterLine` removes those that it cuts off. */
  private lineWidths: number[] = [];
  /** Number of lines of the whole text in its full size, for `textHeight`. */
  private lineCount = 0;
  /** Scale of the text. Below 1 if the text would not fit into its box otherwise. */
  private textScale = 1;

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
    this.pieceContainer = null;
  }

  /** Draws the text after a change: each piece is a text of its own, so that links can be pressed. */
  protected override redrawText(): void {
    this.pieceContainer?.destroy({ children: true });
    this.pieceContainer = null;
    const pieces = this.layOutFitted();
    if (pieces.length) {
      this.pieceContainer = new Container();
      this.node.addChild(this.pieceContainer);
      for (const piece of pieces) this.pieceContainer.addChild(this.draw(piece));
    }
    if (this.autoSize === 'both') this.setSize(this.textWidth, this.textHeight);
    else if (this.autoSize === 'height') this.setSize(this.width, this.textHeight);
    if (!this.pieceContainer) return;
    // A text that is too high for its box begins at the top.
    const freeHeight = Math.max(0, this.height - this.lineWidths.length * this.lineHeight * this.textScale);
    this.pieceContainer.scale.set(this.textScale);
    this.pieceContainer.y = spaceBefore(this.valign, freeHeight);
  }

  protected override onSizeChanged(): void {
    if (this.pieceContainer && (this.autoSize === 'shrink' || this.autoSize === 'none')) this.redrawText();
  }

  /** Lays out the text so that it fits into its box: makes it smaller, then cuts off its end. */
  private layOutFitted(): Piece[] {
    this.textScale = 1;
    const pieces = this.layOut();
    this.lineCount = this.lineWidths.length;
    const { autoSize, singleLine, width, height, textWidth } = this;
    const isTooWide = textWidth > width;
    switch (autoSize) {
      // The box follows the text.
      case 'both':
      case 'height':
        return pieces;
      case 'shrink':
        if (isTooWide && width > 0) this.textScale = width / textWidth;
        return pieces;
      default:
        if (!singleLine) return this.fitHeight(pieces, height);
        return isTooWide ? this.cutAfterLine(pieces, FIRST_LINE) : pieces;
    }
  }

  /** Makes a text with too many lines smaller, down to `MIN_TEXT_SCALE`. Then cuts off the lines that are too many. */
  private fitHeight(pieces: Piece[], height: number): Piece[] {
    const isTooHigh = () => height > 0 && this.lineWidths.length > this.linesThatFit(height);
    let fittedPieces = pieces;
    while (isTooHigh() && this.textScale > MIN_TEXT_SCALE) {
      this.textScale -= TEXT_SCALE_STEP;
      // Smaller letters leave room for longer lines, so this also changes `lineWidths`.
      fittedPieces = this.layOut();
    }
    if (!isTooHigh()) return fittedPieces;
    const lastLineThatFits = Math.max(this.linesThatFit(height) - 1, FIRST_LINE);
    return this.cutAfterLine(fittedPieces, lastLineThatFits);
  }

  /** Number of lines of the present `textScale` that fit into `height`. */
  private linesThatFit(height: number): number {
    // The empty space below the letters of the last line may lie outside of the box.
    const availableHeight = height + this.fontSize * (LINE_HEIGHT - 1);
    return Math.floor(availableHeight / this.textScale / this.lineHeight);
  }

  /** Breaks the text into lines, as pieces that have one colour and one link each, and stores `lineWidths`. */
  private layOut(): Piece[] {
    const canBreakLines = this.autoSize !== 'both' && !this.singleLine && !!this.width;
    const lineLength = canBreakLines ? this.width / this.textScale : Infinity;
    const faces = facesFor(this.font, this.text);
    const lines = new LineBreaker(lineLength, (text) => widthOf(text, this.fontSize, faces));
    for (const { text, color, link } of toRuns(this.text)) {
      const shownColor = color ?? (link ? LINK_COLOR : this.color);
      text.split('\n').forEach((paragraph, i) => {
        if (i) lines.endLine();
        // A word includes the spaces and soft hyphens after it, where the line may end.
        const words = withBreaks(paragraph).match(/[^\s\u00ad]+[\s\u00ad]*|\s+/g) ?? [];
        for (const word of words) lines.addWord(word, shownColor, link);
      });
    }
    if (this.text) lines.endLine();
    this.lineWidths = lines.lineWidths;
    return lines.pieces;
  }

  /** Cuts off the lines after `line`, and shortens this line so that it can end with "…". */
  private cutAfterLine(pieces: Piece[], line: number): Piece[] {
    const faces = facesFor(this.font, this.text);
    const width = (text: string) => widthOf(text, this.fontSize, faces);
    const availableWidth = this.width / this.textScale - width(ELLIPSIS);
    const beginsBeforeEllipsis = (piece: Piece) =>
      piece.line < line || (piece.line === line && piece.x < availableWidth);
    const shown = pieces.filter(beginsBeforeEllipsis);
    const lastPiece = shown.at(-1);
    if (lastPiece) {
      const fits = (text: string) => lastPiece.x + width(text) <= availableWidth;
      const isTooLong = lastPiece.x + lastPiece.width > availableWidth;
      if (isTooLong) lastPiece.text = longestFit(lastPiece.text, fits).trimEnd();
      lastPiece.text += ELLIPSIS;
    }
    this.lineWidths.length = line + 1;
    return shown;
  }

  /** Creates the renderer's text for a piece, at its place in the text. */
  private draw(piece: Piece): Text {
    const text = new Text({
      text: piece.text,
      // Pixels per unit, rounded up to quarters.
      resolution: Math.max(1, Math.ceil(stage.scale * 4) / 4),
      // On a small screen a space is hardly wider than a pixel. Rounding would remove it, so only the first piece of a
      // line is rounded.
      roundPixels: !piece.x,
      style: {
        fontFamily: facesFor(this.font, this.text),
        fontSize: this.fontSize,
        fill: piece.color,
        lineHeight: this.lineHeight,
        // Doubled, because the letters cover the inner half of the stroke.
        stroke: this.stroke ? { color: this.strokeColor, width: this.stroke * 2, join: 'round' } : undefined,
      },
    });
    const freeWidth = this.autoSize === 'both' ? 0 : this.width / this.textScale - (this.lineWidths[piece.line] ?? 0);
    text.position.set(piece.x + spaceBefore(this.align, freeWidth), piece.line * this.lineHeight);
    if (piece.link !== undefined) {
      NodeInput.of(text).on('click', this, this.onLink, [piece.link]);
    }
    return text;
  }

  private onLink(target: string): void {
    this.event('link', target);
  }
}
