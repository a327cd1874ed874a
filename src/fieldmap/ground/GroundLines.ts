import { Container, Mesh, MeshGeometry, Texture } from 'pixi.js';
import { textures } from '../../engine/Textures';
import type { Point, Rect } from '../grid';

/** A line of the map file, along which a picture is repeated: a road, a footpath, a brook, a river bank or a bridge. */
export interface GroundLine {
  /** Name of the picture file, without its folder and extension. */
  picture: string;
  /** Number of points along which the picture is shown once. */
  pointsPerPicture: number;
  /** x and y of each point in map pixels, as the distance from the point before it. */
  points: number[];
}

/** The part of a line that shows its picture once. */
interface Piece {
  mesh: Mesh;
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export const pictureOfLine = (name: string): string => `res/bg/resouMap/${name}.webp`;

/** Roads, brooks and the like. Their pictures are bent along the lines, so that their edges stay sharp. */
export class GroundLines extends Container {
  private readonly pieces: Piece[];

  constructor(lines: readonly GroundLine[]) {
    super();
    this.pieces = lines.flatMap(piecesOf);
    this.addChild(...this.pieces.map(({ mesh }) => mesh));
  }

  /** Shows the pieces in the visible part of the map, `view`. */
  show({ x, y, width, height }: Rect): void {
    for (const { mesh, left, top, right, bottom } of this.pieces)
      mesh.visible = left < x + width && right > x && top < y + height && bottom > y;
  }
}

/** Cuts a line into pieces that show its picture once each. */
function piecesOf({ picture, pointsPerPicture, points: steps }: GroundLine): Piece[] {
  const texture = textures.get(pictureOfLine(picture)) ?? Texture.EMPTY;
  // "x, y, x, y, …": each point is given by its distance from the point before it.
  const points: Point[] = [];
  for (let i = 0, x = 0, y = 0; i < steps.length; i += 2) points.push({ x: (x += steps[i]), y: (y += steps[i + 1]) });
  const edges = points.map((_, i) => edgesAt(points, i, texture.height / 2));
  const pieces: Piece[] = [];
  // The last point of a piece is also the first one of the next piece.
  for (let first = 0; first + 1 < points.length; first += pointsPerPicture)
    pieces.push(pieceOf(edges.slice(first, first + pointsPerPicture + 1), pointsPerPicture, texture));
  return pieces;
}

/** The points to the left and to the right of a line at one of its points, seen along the line. */
function edgesAt(points: readonly Point[], i: number, distance: number): [left: Point, right: Point] {
  const before = points[i - 1] ?? points[i];
  const after = points[i + 1] ?? points[i];
  const length = Math.hypot(after.x - before.x, after.y - before.y) || 1;
  const dx = ((after.x - before.x) * distance) / length;
  const dy = ((after.y - before.y) * distance) / length;
  const { x, y } = points[i];
  return [
    { x: x + dy, y: y - dx },
    { x: x - dy, y: y + dx },
  ];
}

/** Draws a picture between the two edges of a line. A shorter piece at the end of a line shows only a part of it. */
function pieceOf(edges: readonly [Point, Point][], pointsPerPicture: number, texture: Texture): Piece {
  const corners = edges.flat();
  // For each corner, the point of the picture that is shown there; from 0 to 1.
  const uvs = edges.flatMap((_, i) => [i / pointsPerPicture, 0, i / pointsPerPicture, 1]);
  // Two triangles between each two neighbouring points of the line.
  const indices = edges.slice(1).flatMap((_, i) => [0, 1, 2, 2, 1, 3].map((corner) => 2 * i + corner));
  const geometry = new MeshGeometry({
    positions: new Float32Array(corners.flatMap(({ x, y }) => [x, y])),
    uvs: new Float32Array(uvs),
    indices: new Uint32Array(indices),
  });
  const xs = corners.map(({ x }) => x);
  const ys = corners.map(({ y }) => y);
  return {
    mesh: new Mesh({ geometry, texture }),
    left: Math.min(...xs),
    top: Math.min(...ys),
    right: Math.max(...xs),
    bottom: Math.max(...ys),
  };
}
