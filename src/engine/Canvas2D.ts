/*
 * Draws shapes, lines and pictures as separate child objects, so the returned object is the handle
 * for moving or removing one drawing. The shape methods build a `Graphics` and pass it through
 * `paint`, which fills, strokes and adds it; a picture becomes a `Sprite` that is added directly.
 * Later drawings lie above earlier ones.
 */
import { Container, Graphics, type PointData, Sprite, type Texture } from 'pixi.js';

export interface Paint {
  fill?: string;
  line?: string;
  lineWidth?: number;
  alpha?: number;
}

/** A place to draw on. Every drawing can be taken away again by itself. */
export class Canvas2D extends Container {
  drawRect(x: number, y: number, width: number, height: number, paint: Paint): Graphics {
    return this.paint(new Graphics().rect(x, y, width, height), paint);
  }

  drawCircle(x: number, y: number, radius: number, paint: Paint): Graphics {
    return this.paint(new Graphics().circle(x, y, radius), paint);
  }

  /** Points as x, y, x, y …, relative to a place. */
  drawPoly(x: number, y: number, points: number[], paint: Paint): Graphics {
    const drawing = this.paint(new Graphics().poly(points), paint);
    drawing.position.set(x, y);
    return drawing;
  }

  drawLines(x: number, y: number, points: number[], line: string, lineWidth = 1, alpha = 1): Graphics {
    const drawing = this.paint(new Graphics().poly(points, false), { line, lineWidth, alpha });
    drawing.position.set(x, y);
    return drawing;
  }

  /** `degrees` turns the picture about a point inside of it. */
  drawTexture(
    texture: Texture,
    x: number,
    y: number,
    width = texture.width,
    height = texture.height,
    degrees = 0,
    about: PointData = { x: 0, y: 0 },
  ): Sprite {
    const drawing = new Sprite(texture);
    drawing.setSize(width, height);
    // The pivot counts in unscaled texture pixels, but `about` in drawn size: a 100 pixel texture
    // drawn 50 wide has scale 0.5, so 25 becomes 50. `|| 1` avoids dividing by zero for an empty
    // size.
    drawing.pivot.set(about.x / (drawing.scale.x || 1), about.y / (drawing.scale.y || 1));
    drawing.position.set(x + about.x, y + about.y);
    drawing.angle = degrees;
    return this.addChild(drawing);
  }

  removeDrawing(drawing: Container | null): void {
    // Destroying also detaches the drawing, so a second call finds no parent and does nothing.
    if (drawing?.parent === this) drawing.destroy();
  }

  clear(): void {
    for (const drawing of this.removeChildren()) drawing.destroy();
  }

  private paint(drawing: Graphics, { fill, line, lineWidth = 1, alpha = 1 }: Paint): Graphics {
    if (fill) drawing.fill(fill);
    if (line) drawing.stroke({ color: line, width: lineWidth });
    drawing.alpha = alpha;
    return this.addChild(drawing);
  }
}
