import { Container, Rectangle, Sprite, Texture, TilingSprite } from 'pixi.js';
import { Callback } from '../engine/Callback';
import { loader } from '../engine/Loader';
import { textures } from '../engine/Textures';
import type { Rect } from './grid';

const MAP_GROUND_IMAGE = 'res/bg/resouMap/ground_back.jpg';
/** Side in map pixels of a square part of the painted ground. Each part has its own image file. */
const PIECE_SIZE = 4096;
/**
 * Pixels at each edge of an image file that repeat the neighbouring image, so that no gap is visible between scaled
 * images. These pixels are cut off.
 */
const BORDER = 2;
/** Ground images within this many map pixels of the view stay in memory. */
const KEEP_MARGIN = 1500;

/** Grass that repeats everywhere, and above it the painted ground. Only the ground images near the view are loaded. */
export class GroundLayer extends Container {
  private readonly grass = new TilingSprite({ texture: textures.get(MAP_GROUND_IMAGE) ?? undefined });
  private readonly pieces = new Map<string, Sprite>();

  constructor(
    /** Folder with the pictures of the map's ground. */
    private readonly land: string,
    private readonly mapWidth: number,
    private readonly mapHeight: number,
  ) {
    super();
    this.addChild(this.grass);
  }

  show({ x, y, width, height }: Rect): void {
    const { width: wide, height: high } = this.grass.texture;
    // Moves the grass only by whole widths and heights of its image, so that its pattern stays in place on the map.
    this.grass.position.set(Math.floor(x / wide) * wide, Math.floor(y / high) * high);
    this.grass.width = Math.ceil(width / wide + 1) * wide;
    this.grass.height = Math.ceil(height / high + 1) * high;
    for (const [url, piece] of this.pieces) {
      const isNear =
        piece.x < x + width + KEEP_MARGIN &&
        piece.x + PIECE_SIZE > x - KEEP_MARGIN &&
        piece.y < y + height + KEEP_MARGIN &&
        piece.y + PIECE_SIZE > y - KEEP_MARGIN;
      if (!isNear) this.unloadPiece(url, piece);
    }
    const ahead = KEEP_MARGIN / 3;
    const right = Math.min(this.mapWidth, x + width + ahead);
    const bottom = Math.min(this.mapHeight, y + height + ahead);
    for (let row = Math.max(0, Math.floor((y - ahead) / PIECE_SIZE)); row * PIECE_SIZE < bottom; row++)
      for (let column = Math.max(0, Math.floor((x - ahead) / PIECE_SIZE)); column * PIECE_SIZE < right; column++)
        this.loadPiece(column, row);
  }

  private loadPiece(column: number, row: number): void {
    const url = `res/bg/resouMap/${this.land}/${column}_${row}.webp`;
    if (this.pieces.has(url)) return;
    const piece = new Sprite();
    piece.position.set(column * PIECE_SIZE, row * PIECE_SIZE);
    this.pieces.set(url, piece);
    loader.load(
      { url, type: 'image', priority: 2 },
      Callback.of(null, () => {
        const texture = textures.get(url);
        if (!texture || this.pieces.get(url) !== piece) return;
        const side = texture.width - 2 * BORDER;
        piece.texture = new Texture({ source: texture.source, frame: new Rectangle(BORDER, BORDER, side, side) });
        piece.width = piece.height = PIECE_SIZE;
        this.addChild(piece);
      }),
    );
  }

  /** Removes a ground image and frees its memory. */
  private unloadPiece(url: string, piece: Sprite): void {
    piece.destroy();
    this.pieces.delete(url);
    loader.remove(url);
  }

  override destroy(): void {
    for (const [url, piece] of this.pieces) this.unloadPiece(url, piece);
    super.destroy({ children: true });
  }
}
