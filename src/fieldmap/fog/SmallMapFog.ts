import { BufferImageSource, Sprite, Texture } from 'pixi.js';
import { isExplored, lastFogCell } from './fogCells';

/** Width and height of the texture. Each of its pixels covers many fog cells, so that the edges of the fog are soft. */
const SIZE = { width: 32, height: 36 };
/** Land, roads and rivers can be seen through the fog. */
const OPACITY = 0.5;

/** The remaining fog over a small picture of the map: a small black texture that is enlarged to the size of the picture. */
export class SmallMapFog extends Sprite {
  private readonly pixels = new Uint8Array(SIZE.width * SIZE.height * 4);
  private readonly source = new BufferImageSource({
    resource: this.pixels,
    ...SIZE,
    scaleMode: 'linear',
    alphaMode: 'premultiplied-alpha',
  });

  constructor() {
    super();
    this.texture = new Texture({ source: this.source });
  }

  /** Draws the fog over a picture of this size. The opacity of a pixel is the share of its cells that are in the fog. */
  draw(width: number, height: number): void {
    const last = lastFogCell();
    const [columns, rows] = [last.x + 1, last.y + 1];
    const foggyCells = new Uint32Array(SIZE.width * SIZE.height);
    for (let row = 0; row < rows; row++)
      for (let column = 0; column < columns; column++) {
        if (isExplored(column, row)) continue;
        const x = Math.floor((column * SIZE.width) / columns);
        const y = Math.floor((row * SIZE.height) / rows);
        foggyCells[x + y * SIZE.width]++;
      }
    const cellsPerPixel = (columns * rows) / foggyCells.length;
    foggyCells.forEach((count, i) => (this.pixels[4 * i + 3] = Math.min(1, count / cellsPerPixel) * OPACITY * 255));
    this.source.update();
    this.setSize(width, height);
  }

  override destroy(): void {
    super.destroy({ texture: true, textureSource: true });
  }
}
