import { Sprite, Texture, type Container } from 'pixi.js';
import { cellCentre, neighbours, type Rect } from '../grid';
import { packagePicture } from '../pictures';

/** The land of a server: its start area and its plots. */
export interface Territory {
  colour: string;
  has(x: number, y: number): boolean;
}

/** The middle of the cell in the picture of its upper left edge, as a share of the picture's size. */
const MIDDLE_OF_CELL = 136 / 168;
/** How the picture of the upper left edge is mirrored for the edge to each cell that `neighbours` returns. */
const MIRRORED = [
  { x: 1, y: -1 },
  { x: -1, y: -1 },
  { x: 1, y: 1 },
  { x: -1, y: 1 },
];

/** Lines around the land of each server on the treasure map. */
export class PlotBorders {
  private picture = Texture.EMPTY;
  /** All edges that exist. Those that are not needed now are hidden. */
  private readonly edges: Sprite[] = [];

  constructor(private readonly layer: Container) {
    packagePicture('border', (texture) => {
      this.picture = texture;
      for (const edge of this.edges) edge.texture = texture;
    });
  }

  /** Draws the borders of all territories in a rectangle of cells. */
  show(territories: readonly Territory[], cells: Rect): void {
    let used = 0;
    for (const territory of territories)
      for (let x = cells.x; x < cells.x + cells.width; x++)
        for (let y = cells.y; y < cells.y + cells.height; y++) {
          if (!territory.has(x, y)) continue;
          // There is a border where the next cell does not belong to the territory.
          neighbours(x, y).forEach((next, side) => {
            if (!territory.has(next.x, next.y)) this.place(used++, x, y, side, territory.colour);
          });
        }
    for (const unused of this.edges.slice(used)) unused.visible = false;
  }

  /** Draws the border on one side of a cell. `index`: number of the picture in `edges`, which is reused if it exists. */
  private place(index: number, x: number, y: number, side: number, colour: string): void {
    const edge = (this.edges[index] ??= this.layer.addChild(
      new Sprite({ texture: this.picture, anchor: MIDDLE_OF_CELL }),
    ));
    const centre = cellCentre(x, y);
    edge.position.set(centre.x, centre.y);
    // There is one picture for all sides. It is mirrored to the right side.
    edge.scale.set(MIRRORED[side].x, MIRRORED[side].y);
    edge.tint = colour;
    edge.visible = true;
  }
}
