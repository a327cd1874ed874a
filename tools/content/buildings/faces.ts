import { COLORS, tone } from '../draw/colors';
import { type Part, type Point, outlined, project } from './slant';
import { tiles } from './roofTiles';

// Draws a solid from its faces, with light and shade.

export interface Face {
  points: Point[];
  color?: string;
  tileRows?: number;
}

interface SolidOptions {
  /** Whether the faces have no lines between them, as on round things. */
  smooth?: boolean;
  /** Whether the lines have the colour of the solid, as on rocks. */
  rough?: boolean;
  shapes?: Point[][];
  flat?: boolean;
}

/** A vector that is perpendicular to a face, by Newell's method: its parts are the areas seen along the three axes. */
function normalOf(corners: Point[]): number[] {
  /** Twice the area of the face as it is seen along an axis. Negative if it is seen from behind. */
  const areaAlong = (axis: number) => {
    const [u, v] = [(axis + 1) % 3, (axis + 2) % 3];
    return corners.reduce((sum, corner, i) => {
      const next = corners[(i + 1) % corners.length];
      return sum + corner[u] * next[v] - corner[v] * next[u];
    }, 0);
  };
  return [0, 1, 2].map(areaAlong);
}

const dotProduct = (a: number[], b: number[]): number => a.reduce((sum, value, axis) => sum + value * b[axis], 0);

/** The direction in which a face of a solid looks, away from the `middle` of the solid. Its length is 1. */
function outwardNormal(corners: Point[], middle: number[]): number[] {
  const normal = normalOf(corners);
  const fromMiddleToFace = corners[0].map((value, axis) => value - middle[axis]);
  const pointsInward = dotProduct(normal, fromMiddleToFace) < 0;
  const length = Math.hypot(...normal);
  return normal.map((value) => (pointsInward ? -value : value) / length);
}

/** Brightness of a face that looks in this direction. Tops are the brightest, and the right walls are in the shade. */
const brightness = (x: number, y: number, z: number) => 0.87 - 0.2 * x + 0.13 * y + 0.2 * z;

/** Colour and width of the lines around a face. A smooth solid has no visible lines. */
function edgeOf(fill: string, { smooth, rough }: SolidOptions): [color: string, width: number] {
  if (smooth) return [fill, 0.6];
  return [rough ? tone(fill, 0.66) : COLORS.ink, 1.1];
}

/** Below this value, the viewer sees a face so far from the side that only its edge would be visible. */
const NARROWEST_FACE = 0.02;

/**
 * Draws a solid without hollows. Faces that look away are left out. The others are brighter the more they face the
 * light.
 */
export function solid(faces: (Point[] | Face)[], color: string, { smooth, rough, ...more }: SolidOptions = {}): Part {
  const allFaces = faces.map((face): Face => (Array.isArray(face) ? { points: face } : face));
  const points = allFaces.flatMap((face) => face.points);
  const middle = [0, 1, 2].map((axis) => points.reduce((sum, point) => sum + point[axis], 0) / points.length);
  let svg = '';
  for (const { points: corners, color: faceColor = color, tileRows } of allFaces) {
    const [x, y, z] = outwardNormal(corners, middle);
    // The viewer looks from the direction 1,1,1.
    const facesViewer = x + y + z > NARROWEST_FACE;
    if (!facesViewer) continue;
    const fill = tone(faceColor, brightness(x, y, z));
    const [edgeColor, edgeWidth] = edgeOf(fill, { smooth, rough });
    const outline = corners.map((corner) => project(...corner));
    svg += outlined(outline, fill, edgeWidth, edgeColor);
    if (tileRows) svg += tiles(corners, tileRows, fill);
  }
  return { points, svg, ...more };
}
