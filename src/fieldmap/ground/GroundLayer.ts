import { Container, Rectangle, Sprite, Texture, TilingSprite } from 'pixi.js';
import { Callback } from '../../engine/Callback';
import { loader } from '../../engine/Loader';
import { textures } from '../../engine/Textures';
import type { Rect } from '../grid';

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
/** Ground images within this many map pixels of the view are loaded. */
const LOAD_MARGIN = KEEP_MARGIN / 3;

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

  /** Shows the ground in the visible part of the map, `view`. */
  show(view: Rect): void {
    this.moveGrass(view);
    for (const [url, piece] of this.pieces) if (!mayStayLoaded(piece, view)) this.unloadPiece(url, piece);
    this.loadPiecesNear(view);
  }

  /** Loads the ground images that are in view or at most `LOAD_MARGIN` pixels away from it. */
  private loadPiecesNear({ x, y, width, height }: Rect): void {
    const firstColumn = Math.max(0, Math.floor((x - LOAD_MARGIN) / PIECE_SIZE));
    const firstRow = Math.max(0, Math.floor((y - LOAD_MARGIN) / PIECE_SIZE));
    const right = Math.min(this.mapWidth, x + width + LOAD_MARGIN);
    const bottom = Math.min(this.mapHeight, y + height + LOAD_MARGIN);
    for (let row = firstRow; row * PIECE_SIZE < bottom; row++)
      for (let column = firstColumn; column * PIECE_SIZE < right; column++) this.loadPiece(column, row);
  }

  /**
   * Covers the view with grass. The grass moves only by whole widths and heights of its image, so that its pattern stays
   * in place on the map.
   */
  private moveGrass({ x, y, width, height }: Rect): void {
    const { width: imageWidth, height: imageHeight } = this.grass.texture;
    this.grass.position.set(Math.floor(x / imageWidth) * imageWidth, Math.floor(y / imageHeight) * imageHeight);
    this.grass.width = Math.ceil(width / imageWidth + 1) * imageWidth;
    this.grass.height = Math.ceil(height / imageHeight + 1) * imageHeight;
  }

  /** Loads and shows the ground image at a column and row, unless this has begun already. */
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
        const isStillNeeded = this.pieces.get(url) === piece;
        if (!texture || !isStillNeeded) return;
        // Cuts off the border of the image.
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

/** Whether a ground image is in view or at most `KEEP_MARGIN` pixels away from it. */
function mayStayLoaded(piece: Sprite, { x, y, width, height }: Rect): boolean {
  return (
    piece.x < x + width + KEEP_MARGIN &&
    piece.x + PIECE_SIZE > x - KEEP_MARGIN &&
    piece.y < y + height + KEEP_MARGIN &&
    piece.y + PIECE_SIZE > y - KEEP_MARGIN
  );
}
