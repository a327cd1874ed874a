import { CanvasTextMetrics, Container, Sprite, Text, TextStyle, type TextStyleOptions, Texture } from 'pixi.js';
import { stage } from '../Stage';
import { beforeChange } from './drawRow';
import { facesFor } from './faces';
import { withBreaks } from './letters';
import { firstLetters, plainText, toTagged } from './markup';
import type { InputChild, TextChild, TextStyleData } from './PackageFormat';
import { packageText, UiConfig } from './UiConfig';
import { UiObject } from './UiObject';

export const LINE_HEIGHT = 1.2;
/** Smallest scale at which a long text can still be read. If the text does not fit even then, its end is cut off. */
export const MIN_TEXT_SCALE = 0.7;
export const TEXT_SCALE_STEP = 0.05;
const STRIKE_HEIGHT = 2;

/** All text fields that show a text. Their resolution follows the scale of the stage, so that they stay sharp. */
const shownFields = new Set<UiText>();
let watching = false;

function resolution(): number {
  return Math.min(Math.max(Math.ceil(stage.scale * 4) / 4, 1), 4);
}

function watchStage(): void {
  if (watching) return;
  watching = true;
  stage.on('resize', null, () => {
    for (const field of shownFields) field.refreshResolution();
  });
}

/** A text field. `textWidth` and `textHeight` are correct as soon as the text is set. */
export class UiText extends UiObject {
  protected readonly style: TextStyleData = {};
  private label: Text | null = null;
  private strike: Sprite | null = null;
  private value = '';
  private _textWidth = 0;
  private _textHeight = 0;
  private measured = false;

  constructor() {
    super(new Container());
    watchStage();
  }

  override get text(): string {
    return this.value;
  }

  override set text(value: string) {
    beforeChange(this, 'text');
    const text = value === null || value === undefined ? '' : value;
    if (text === this.value && this.measured) return;
    this.value = text;
    this.redrawText();
  }

  override get color(): string {
    return this.style.color ?? UiConfig.textColor;
  }

  override set color(value: string) {
    beforeChange(this, 'color');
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
    this.value = packageText(data.text ?? '');
    this.redrawText();
  }

  override dispose(): void {
    shownFields.delete(this);
    super.dispose();
    this.label = null;
  }

  refreshResolution(): void {
    if (this.label) this.label.resolution = resolution();
  }

  protected override onSizeChanged(): void {
    if (this.measured && this.autoSize !== 'both') this.redrawText();
  }

  /** Draws and measures the text after a change. */
  protected redrawText(): void {
    this.measured = true;
    if (!this.value) {
      if (this.label) this.label.visible = false;
      this._textWidth = 0;
      this._textHeight = 0;
      this.fitBox(1);
      return;
    }
    const { text, tags } = toTagged(this.value);
    const options = this.styleOptions(tags);
    if (!this.label) {
      this.label = new Text({ text: '', style: options, resolution: resolution(), roundPixels: true });
      this.node.addChild(this.label);
      if (!this.isDisposed) shownFields.add(this);
    } else {
      this.label.visible = true;
      this.label.style = new TextStyle(options);
    }
    this.label.text = options.wordWrap ? withBreaks(text) : text;
    this.cutLine(this.label);
    const metrics = measure(this.label);
    this._textWidth = Math.ceil(metrics.maxLineWidth + this.stroke);
    this._textHeight = Math.ceil(metrics.lines.length * metrics.lineHeight + this.stroke);
    if (this.autoSize === 'shrink' && this._textWidth > this.width) {
      this.fitBox(this.width / this._textWidth);
      return;
    }
    const shrink = this.fitLines(this.label);
    const { maxLineWidth, lines, lineHeight } = shrink < 1 ? measure(this.label) : metrics;
    this.fitBox(shrink, maxLineWidth + this.stroke, lines.length * lineHeight + this.stroke);
  }

  /**
   * Cuts off the end of a single line that does not fit into its box. With 'shrink', only if even the smallest scale is
   * too large.
   */
  private cutLine(label: Text): void {
    const { autoSize, singleLine, width } = this;
    if (!(width > 0 && (autoSize === 'shrink' || (autoSize === 'none' && singleLine)))) return;
    const room = autoSize === 'shrink' ? width / MIN_TEXT_SCALE : width;
    const fits = () => measure(label).maxLineWidth <= room;
    if (!fits()) shorten(label, this.value, fits);
  }

  /** Makes a text with too many lines smaller, then cuts off its end. Returns the scale of the text. */
  private fitLines(label: Text): number {
    const { autoSize, singleLine, width, height } = this;
    if (autoSize !== 'none' || singleLine || !width || !height) return 1;
    let shrink = 1;
    // Add the empty space below the letters of the last line, because this space may lie outside of the box.
    const room = height + this.fontSize * (LINE_HEIGHT - 1);
    const fits = () => {
      const { lines, lineHeight } = measure(label);
      return lines.length * lineHeight * shrink <= room;
    };
    while (!fits() && shrink > MIN_TEXT_SCALE) {
      shrink -= TEXT_SCALE_STEP;
      label.style.wordWrapWidth = width / shrink;
    }
    if (!fits()) shorten(label, this.value, fits);
    return shrink;
  }

  private styleOptions(tagStyles: Record<string, TextStyleOptions> | undefined): TextStyleOptions {
    const { style } = this;
    const wrap = !style.singleLine && (this.autoSize === 'height' || this.autoSize === 'none') && this.width > 0;
    return {
      fontFamily: facesFor(this.font, this.value),
      fontSize: this.fontSize,
      fontStyle: style.italic ? 'italic' : 'normal',
      fill: this.style.color ?? UiConfig.textColor,
      align: this.align,
      lineHeight: Math.round(this.fontSize * LINE_HEIGHT) + (style.leading ?? 0),
      letterSpacing: style.spacing ?? 0,
      wordWrap: wrap,
      wordWrapWidth: wrap ? this.width : undefined,
      breakWords: wrap,
      stroke: style.stroke ? { color: this.strokeColor, width: style.stroke * 2, join: 'round' } : undefined,
      dropShadow: style.shadow
        ? {
            angle: Math.atan2(style.shadow[1], style.shadow[0]),
            distance: Math.hypot(style.shadow[0], style.shadow[1]),
            color: style.shadow[2],
            blur: 0,
            alpha: 1,
          }
        : undefined,
      tagStyles,
    };
  }

  /** Fits the box to the text or positions the text in the box, depending on `autoSize`. */
  private fitBox(shrink: number, drawnWidth = this._textWidth, drawnHeight = this._textHeight): void {
    const auto = this.autoSize;
    if (auto === 'both') {
      const grown = this._textWidth - this.width;
      this.setSize(this._textWidth, this._textHeight || Math.round(this.fontSize * LINE_HEIGHT));
      // A text that grows keeps its right edge or its middle in place, depending on its alignment.
      if (grown && this.align !== 'left' && !this.pivotAsAnchor) {
        this.setXY(this.x - (this.align === 'right' ? grown : grown / 2), this.y);
      }
    } else if (auto === 'height') {
      this.setSize(this.width, this._textHeight || Math.round(this.fontSize * LINE_HEIGHT));
    }
    if (!this.label) return;
    const shownWidth = Math.ceil(drawnWidth) * shrink;
    const shownHeight = Math.ceil(drawnHeight) * shrink;
    const freeX = this.width - shownWidth;
    const freeY = this.height - shownHeight;
    this.label.scale.set(shrink);
    this.label.position.set(
      this.align === 'left' || auto === 'both' ? 0 : this.align === 'right' ? freeX : freeX / 2,
      this.valign === 'top' ? 0 : this.valign === 'bottom' ? freeY : freeY / 2,
    );
    if (this.style.struck) this.strikeOut(this.style.struck, shownWidth, shownHeight);
  }

  /** Draws a line through the text, as long as the text itself. */
  private strikeOut(color: string, width: number, height: number): void {
    const { x, y } = this.label!;
    this.strike ??= this.node.addChild(new Sprite(Texture.WHITE));
    this.strike.tint = color;
    this.strike.position.set(x, Math.round(y + (height - STRIKE_HEIGHT) / 2));
    this.strike.setSize(width, STRIKE_HEIGHT);
  }
}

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
    const part = toTagged(`${firstLetters(text, length).trimEnd()}…`).text;
    label.text = label.style.wordWrap ? withBreaks(part) : part;
  };
  let room = 0;
  let tooLong = plainText(text).length;
  while (tooLong - room > 1) {
    const length = (room + tooLong) >> 1;
    show(length);
    if (fits()) room = length;
    else tooLong = length;
  }
  show(room);
}

/** Width of a text at font size `size`. */
export function measureText(text: string, size: number, font = UiConfig.font): number {
  return widthOf(plainText(text), size, facesFor(font, text));
}

export function widthOf(text: string, size: number, faces: string): number {
  return CanvasTextMetrics.measureText(text, new TextStyle({ fontFamily: faces, fontSize: size })).width;
}
