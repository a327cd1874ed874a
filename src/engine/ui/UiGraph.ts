import { Container, Graphics } from 'pixi.js';
import type { GraphChild } from './PackageFormat';
import { UiObject } from './UiObject';

/** A simple shape, or an empty object to which code adds its own nodes. */
export class UiGraph extends UiObject {
  private shape: GraphChild | null = null;
  private drawing: Graphics | null = null;

  constructor() {
    super(new Container());
  }

  override get color(): string {
    return this.shape?.fill ?? '#ffffff';
  }

  override set color(value: string) {
    if (!this.shape) return;
    this.shape = { ...this.shape, fill: value };
    this.draw();
  }

  override setup(data: GraphChild): void {
    super.setup(data);
    if (data.shape) this.drawShape(data);
  }

  /** Replaces the shape. Properties that `data` leaves out get their default value. */
  drawShape(data: Partial<GraphChild>): void {
    this.shape = { kind: 'graph', x: 0, y: 0, width: 0, height: 0, ...data };
    if (!this.drawing) {
      this.drawing = new Graphics();
      this.node.addChildAt(this.drawing, 0);
    }
    this.draw();
  }

  override dispose(): void {
    super.dispose();
    this.drawing = null;
  }

  protected override onSizeChanged(): void {
    this.draw();
  }

  /** Draws the shape in the size of this object. */
  private draw(): void {
    const { drawing, shape } = this;
    if (!drawing || !shape) return;
    const { width, height } = this;
    drawing.clear();
    if (!width || !height) return;
    if (shape.shape === 'ellipse') drawing.ellipse(width / 2, height / 2, width / 2, height / 2);
    else if (shape.shape === 'polygon') drawing.poly(shape.points ?? []);
    else if (shape.shape === 'dashes') this.traceDashes(drawing, shape);
    else if (shape.corner) drawing.roundRect(0, 0, width, height, shape.corner);
    else drawing.rect(0, 0, width, height);
    if (shape.fill) drawing.fill({ color: shape.fill, alpha: shape.fillAlpha ?? 1 });
    if (shape.line) drawing.stroke({ color: shape.lineColor ?? '#000000', width: shape.line, alignment: 1 });
  }

  /** Adds the dashes of a level line as long as this object. The last dash ends where the line ends. */
  private traceDashes(drawing: Graphics, { dash: [length, gap] = [1, 1], corner = 0 }: GraphChild): void {
    const count = Math.max(1, Math.round((this.width + gap) / (length + gap)));
    const step = (this.width + gap) / count;
    for (let i = 0; i < count; i++) drawing.roundRect(i * step, 0, step - gap, this.height, corner);
  }
}
