import { CanvasTextMetrics, Container, Sprite, Text, TextStyle, type TextStyleOptions, Texture } from 'pixi.js';
import { stage } from '../Stage';
import { recordFirstValue } from './drawRow';
import { facesFor } from './faces';
import { withBreaks } from './letters';
import { firstLetters, plainText, toTagged } from './markup';
import type { InputChild, TextChild, TextStyleData } from './PackageFormat';
import { packageText, UiConfig } from './UiConfig';
import { UiObject } from './UiObject';
import { spaceBefore } from './spaceBefore';

export const LINE_HEIGHT = 1.2;
/** Smallest scale at which a long text can still be read. If the text does not fit even then, its end is cut off. */
export const MIN_TEXT_SCALE = 0.7;
export const TEXT_SCALE_STEP = 0.05;
const STRIKE_HEIGHT = 2;

/** All text fields that show a text. Their resolution follows the scale of the stage, so that they stay sharp. */
const fieldsWithLabel = new Set<UiText>();
let watching = false;

/** Pixels per unit for texts at the current scale of the stage: from 1 to 4, rounded up to quarters. */
function resolution(): number {
  return Math.min(Math.max(Math.ceil(stage.scale * 4) / 4, 1), 4);
}

function watchStage(): void {
  if (watching) return;
  watching = true;
  stage.on('resize', null, () => {
    for (const field of fieldsWithLabel) field.refreshResolution();
  });
}

/**
 * A text field. `textWidth` and `textHeight` are correct as soon as the text is set.
 *
 * Each change of the text or its style calls `redrawText`. `autoSize` decides what happens if text and box have
 * different sizes:
 *
 * - 'both' and 'height': the box gets the size, or only the height, of the text.
 * - 'shrink': a text that is wider than the box becomes smaller.
 * - 'none': a text with too many lines becomes smaller. With `singleLine`, the end of the text is cut off instead.
 *
 * Texts become smaller only down to `MIN_TEXT_SCALE`. What still does not fit is cut off.
 */
export class UiText extends UiObject {
  protected readonly style: TextStyleData = {};
  private label: Text | null = null;
  private strikeLine: Sprite | null = null;
  private _text = '';
  private _textWidth = 0;
  private _textHeight = 0;
  private isMeasured = false;

  constructor() {
    super(new Container());
    watchStage();
  }

  override get text(): string {
    return this._text;
  }

  override set text(value: string) {
    recordFirstValue(this, 'text');
    const text = value === null || value === undefined ? '' : value;
    if (text === this._text && this.isMeasured) return;
    this._text = text;
    this.redrawText();
  }

  override get color(): string {
    return this.style.color ?? UiConfig.textColor;
  }

  override set color(value: string) {
    recordFirstValue(this, 'color');
    if (value === this.style.color) return;
    this.style.color = value;
    this.redrawText();
  }

  get fontSize(): number {
    return this.style.size ?? 20;
  }

  set fontSize(value: number) {
    this.style.size = value;
    this.redrawText();
  }

  get font(): string {
    return this.style.font ?? (this.style.bold ? UiConfig.boldFont : UiConfig.font);
  }

  set font(value: string) {
    this.style.font = value;
    this.redrawText();
  }

  get bold(): boolean {
    return !!this.style.bold;
  }

  set bold(value: boolean) {
    this.style.bold = value;
    this.redrawText();
  }

  get align(): NonNullable<TextStyleData['align']> {
    return this.style.align ?? 'left';
  }

  set align(value: NonNullable<TextStyleData['align']>) {
    this.style.align = value;
    this.redrawText();
  }

  get valign(): NonNullable<TextStyleData['valign']> {
    return this.style.valign ?? 'top';
  }

  set valign(value: NonNullable<TextStyleData['valign']>) {
    this.style.valign = value;
    this.redrawText();
  }

  get strokeColor(): string {
    return this.style.strokeColor ?? '#000000';
  }

  set strokeColor(value: string) {
    this.style.strokeColor = value;
    this.redrawText();
  }

  get stroke(): number {
    return this.style.stroke ?? 0;
  }

  set stroke(value: number) {
    this.style.stroke = value;
    this.redrawText();
  }

  get leading(): number {
    return this.style.leading ?? 0;
  }

  set leading(value: number) {
    this.style.leading = value;
    this.redrawText();
  }

  get autoSize(): NonNullable<TextStyleData['autoSize']> {
    return this.style.autoSize ?? 'both';
  }

  set autoSize(value: NonNullable<TextStyleData['autoSize']>) {
    this.style.autoSize = value;
    this.redrawText();
  }

  get singleLine(): boolean {
    return !!this.style.singleLine;
  }

  set singleLine(value: boolean) {
    this.style.singleLine = value;
    this.redrawText();
  }

  get textWidth(): number {
    return this._textWidth;
  }

  get textHeight(): number {
    return this._textHeight;
  }

  override setup(data: TextChild | InputChild): void {
    Object.assign(this.style, pickStyle(data));
    super.setup(data);
    this._text = packageText(data.text ?? '');
    this.redrawText();
  }

  override dispose(): void {
    fieldsWithLabel.delete(this);
    super.dispose();
    this.label = null;
  }

  refreshResolution(): void {
    if (this.label) this.label.resolution = resolution();
  }

  protected override onSizeChanged(): void {
    if (this.isMeasured && this.autoSize !== 'both') this.redrawText();
  }

  /** Draws and measures the text after a change, and makes it fit into its box or the box fit to the text. */
  protected redrawText(): void {
    this.isMeasured = true;
    if (!this._text) {
      if (this.label) this.label.visible = false;
      this._textWidth = 0;
      this._textHeight = 0;
      this.fitBox(1);
      return;
    }
    const label = this.updateLabel();
    this.cutLine(label);
    const metrics = measure(label);
    this._textWidth = Math.ceil(metrics.maxLineWidth + this.stroke);
    this._textHeight = Math.ceil(metrics.lines.length * metrics.lineHeight + this.stroke);

    const mustShrinkLine = this.autoSize === 'shrink' && this._textWidth > this.width;
    if (mustShrinkLine) {
      this.fitBox(this.width / this._textWidth);
      return;
    }
    const scale = this.fitLines(label);
    const fitsAlready = scale === 1;
    if (fitsAlready) {
      this.fitBox(1);
      return;
    }
    // Lines of smaller letters end at other places: measure again.
    const { maxLineWidth, lines, lineHeight } = measure(label);
    this.fitBox(scale, maxLineWidth + this.stroke, lines.length * lineHeight + this.stroke);
  }

  /** Gives the renderer's text the current text and style. The renderer's text is created when it is needed first. */
  private updateLabel(): Text {
    const { text, tags } = toTagged(this._text);
    const options = this.styleOptions(tags);
    if (this.label) {
      this.label.visible = true;
      this.label.style = new TextStyle(options);
    } else {
      this.label = new Text({ text: '', style: options, resolution: resolution(), roundPixels: true });
      this.node.addChild(this.label);
      // The resolution of these fields follows the size of the stage until `dispose` removes them.
      if (!this.isDisposed) fieldsWithLabel.add(this);
    }
    this.label.text = options.wordWrap ? withBreaks(text) : text;
    return this.label;
  }

  /**
   * Cuts off the end of a single line that does not fit into its box. With 'shrink', only if even the smallest scale is
   * too large.
   */
  private cutLine(label: Text): void {
    const { autoSize, singleLine, width } = this;
    const mustFit = autoSize === 'shrink' || (autoSize === 'none' && singleLine);
    if (!(width > 0) || !mustFit) return;
    const availableWidth = autoSize === 'shrink' ? width / MIN_TEXT_SCALE : width;
    const fits = () => measure(label).maxLineWidth <= availableWidth;
    if (!fits()) shorten(label, this._text, fits);
  }

  /** Makes a text with too many lines smaller, then cuts off its end. Returns the scale of the text. */
  private fitLines(label: Text): number {
    const { autoSize, singleLine, width, height } = this;
    if (autoSize !== 'none' || singleLine || !width || !height) return 1;
    let scale = 1;
    // Add the empty space below the letters of the last line, because this space may lie outside of the box.
    const availableHeight = height + this.fontSize * (LINE_HEIGHT - 1);
    const fits = () => {
      const { lines, lineHeight } = measure(label);
      return lines.length * lineHeight * scale <= availableHeight;
    };
    while (!fits() && scale > MIN_TEXT_SCALE) {
      scale -= TEXT_SCALE_STEP;
      // Smaller letters leave room for longer lines.
      label.style.wordWrapWidth = width / scale;
    }
    if (!fits()) shorten(label, this._text, fits);
    return scale;
  }

  /** The style in the form of the renderer. `tagStyles`: the styles of colour tags in the text. */
  private styleOptions(tagStyles: Record<string, TextStyleOptions> | undefined): TextStyleOptions {
    const { style } = this;
    const hasFixedWidth = (this.autoSize === 'height' || this.autoSize === 'none') && this.width > 0;
    const wrap = !style.singleLine && hasFixedWidth;
    return {
      fontFamily: facesFor(this.font, this._text),
      fontSize: this.fontSize,
      fontStyle: style.italic ? 'italic' : 'normal',
      fill: this.style.color ?? UiConfig.textColor,
      align: this.align,
      lineHeight: Math.round(this.fontSize * LINE_HEIGHT) + (style.leading ?? 0),
      letterSpacing: style.spacing ?? 0,
      wordWrap: wrap,
      wordWrapWidth: wrap ? this.width : undefined,
      breakWords: wrap,
      // Doubled, because the letters cover the inner half of the stroke.
      stroke: style.stroke ? { color: this.strokeColor, width: style.stroke * 2, join: 'round' } : undefined,
      dropShadow: style.shadow ? shadowOptions(style.shadow) : undefined,
      tagStyles,
    };
  }

  /**
   * Fits the box to the text or positions the text in the box, depending on `autoSize`. `drawnWidth` and `drawnHeight`
   * are the size of the text before it is scaled.
   */
  private fitBox(scale: number, drawnWidth = this._textWidth, drawnHeight = this._textHeight): void {
    const { autoSize } = this;
    if (autoSize === 'both' || autoSize === 'height') this.sizeToText(autoSize);
    if (!this.label) return;
    const shownWidth = Math.ceil(drawnWidth) * scale;
    const shownHeight = Math.ceil(drawnHeight) * scale;
    this.label.scale.set(scale);
    this.label.position.set(
      autoSize === 'both' ? 0 : spaceBefore(this.align, this.width - shownWidth),
      spaceBefore(this.valign, this.height - shownHeight),
    );
    if (this.style.struck) this.strikeOut(this.style.struck, shownWidth, shownHeight);
  }

  /** Makes the box as large or as high as the text. An empty text keeps the height of a line. */
  private sizeToText(sides: 'both' | 'height'): void {
    const height = this._textHeight || Math.round(this.fontSize * LINE_HEIGHT);
    if (sides === 'height') {
      this.setSize(this.width, height);
      return;
    }
    const growth = this._textWidth - this.width;
    this.setSize(this._textWidth, height);
    // A text that grows keeps its right edge or its middle in place, depending on its alignment.
    if (growth && !this.pivotAsAnchor) this.setXY(this.x - spaceBefore(this.align, growth), this.y);
  }

  /** Draws a line through the text, as long as the text itself. */
  private strikeOut(color: string, width: number, height: number): void {
    const { x, y } = this.label!;
    this.strikeLine ??= this.node.addChild(new Sprite(Texture.WHITE));
    this.strikeLine.tint = color;
    this.strikeLine.position.set(x, Math.round(y + (height - STRIKE_HEIGHT) / 2));
    this.strikeLine.setSize(width, STRIKE_HEIGHT);
  }
}

/** A shadow is given by its distance to the right, its distance downwards and its colour. */
function shadowOptions([x, y, color]: NonNullable<TextStyleData['shadow']>): TextStyleOptions['dropShadow'] {
  return { angle: Math.atan2(y, x), distance: Math.hypot(x, y), color, blur: 0, alpha: 1 };
}

/** Copies only the properties of the text style from the data of a child, which has many others. */
function pickStyle(data: TextStyleData): TextStyleData {
  const {
    font,
    size,
    color,
    align,
    valign,
    leading,
    spacing,
    bold,
    italic,
    stroke,
    strokeColor,
    shadow,
    autoSize,
    singleLine,
    struck,
  } = data;
  return {
    font,
    size,
    color,
    align,
    valign,
    leading,
    spacing,
    bold,
    italic,
    stroke,
    strokeColor,
    shadow,
    autoSize,
    singleLine,
    struck,
  };
}

const measure = (label: Text) => CanvasTextMetrics.measureText(label.text, label.style as TextStyle);

/** Shows as much of the text as fits, with "…" at the end. */
function shorten(label: Text, text: string, fits: () => boolean): void {
  const show = (length: number) => {
    const shownText = toTagged(`${firstLetters(text, length).trimEnd()}…`).text;
    label.text = label.style.wordWrap ? withBreaks(shownText) : shownText;
  };
  let fittingLength = 0;
  let tooLong = plainText(text).length;
  // Try the middle between a length that fits and one that does not, until they are neighbours.
  while (tooLong - fittingLength > 1) {
    const length = (fittingLength + tooLong) >> 1;
    show(length);
    if (fits()) fittingLength = length;
    else tooLong = length;
  }
  show(fittingLength);
}

/** Width of a text at font size `size`. */
export function measureText(text: string, size: number, font = UiConfig.font): number {
  return widthOf(plainText(text), size, facesFor(font, text));
}

export function widthOf(text: string, size: number, faces: string): number {
  return CanvasTextMetrics.measureText(text, new TextStyle({ fontFamily: faces, fontSize: size })).width;
}
