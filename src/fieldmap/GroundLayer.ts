import { Container, Rectangle, Sprite, Texture, TilingSprite } from 'pixi.js';
import { Callback } from '../engine/Callback';
import { loader } from '../engine/Loader';
import { textures } from '../engine/Textures';
import type { Rect } from './grid';

const MAP_GROUND_IMAGE = 'res/bg/resouMap/ground_back.jpg';
/** Map pixels on each side of a painted piece, and the pixels of its neighbours around its picture. */
const PIECE = 4096;
const BORDER = 2;
/** So far around the view pieces are kept. */
const MARGIN = 1500;

/** Grass without end, and over it the painted land, piece by piece as it comes near. */
export class GroundLayer extends Container {
  private readonly grass = new TilingSprite({ texture: textures.get(MAP_GROUND_IMAGE) ?? undefined });
  private readonly pieces = new Map<string, Sprite>();

  constructor(
    /** The folder of the map's land. */
    private readonly land: string,
    private readonly wide: number,
    private readonly high: number,
  ) {
    super();
    this.addChild(this.grass);
  }

  show({ x, y, width, height }: Rect): void {
    const { width: wide, height: high } = this.grass.texture;
    // In whole pictures, so that nothing moves but the view.
    this.grass.position.set(Math.floor(x / wide) * wide, Math.floor(y / high) * high);
    this.grass.width = Math.ceil(width / wide + 1) * wide;
    this.grass.height = Math.ceil(height / high + 1) * high;
    for (const [url, piece] of this.pieces) {
      const isNear =
        piece.x < x + width + MARGIN &&
        piece.x + PIECE > x - MARGIN &&
        piece.y < y + height + MARGIN &&
        piece.y + PIECE > y - MARGIN;
      if (!isNear) this.drop(url, piece);
    }
    const ahead = MARGIN / 3;
    const right = Math.min(this.wide, x + width + ahead);
    const bottom = Math.min(this.high, y + height + ahead);
    for (let row = Math.max(0, Math.floor((y - ahead) / PIECE)); row * PIECE < bottom; row++)
      for (let column = Math.max(0, Math.floor((x - ahead) / PIECE)); column * PIECE < right; column++)
        this.want(column, row);
  }

  private want(column: number, row: number): void {
    const url = `res/bg/resouMap/${this.land}/${column}_${row}.webp`;
    if (this.pieces.has(url)) return;
    const piece = new Sprite();
    piece.position.set(column * PIECE, row * PIECE);
    this.pieces.set(url, piece);
    loader.load(
      { url, type: 'image', priority: 2 },
      Callback.of(null, () => {
        const texture = textures.get(url);
        if (!texture || this.pieces.get(url) !== piece) return;
        const side = texture.width - 2 * BORDER;
        piece.texture = new Texture({ source: texture.source, frame: new Rectangle(BORDER, BORDER, side, side) });
        piece.width = piece.height = PIECE;
        this.addChild(piece);
      }),
    );
  }

  /** The land is large: what lies far away gives its memory back. */
  private drop(url: string, piece: Sprite): void {
    piece.destroy();
    this.pieces.delete(url);
    loader.remove(url);
  }

  override destroy(): void {
    for (const [url, piece] of this.pieces) this.drop(url, piece);
    super.destroy({ children: true });
  }
}
