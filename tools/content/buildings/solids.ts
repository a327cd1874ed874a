import { COLORS, tone } from '../draw/colors';
import { card, chance, joined, drawOnWall, outlined, type Part, type Parts, type Point, project, range } from './slant';
import { arch, WALL_PATTERNS, shape, stroke } from './walls';
import { type Face, solid } from './faces';

// Solid parts of buildings. `x`, `y` and `z` are the lowest corner at the back of a part, or the middle of the foot of a
// round one. `width` extends along x, to the lower right, `depth` along y, to the lower left, and `height` upwards. All
// of them are in units of which a plot is 100 wide.

export type Axis = 'x' | 'y';

interface WallOptions {
  /** Drawings on the lit left side, on the shaded right side, and on the top. */
  left?: string;
  right?: string;
  top?: string;
  /** Material of the walls, as a key of `WALL_PATTERNS`. */
  make?: string;
}

interface BoxOptions extends WallOptions {
  /** Whether the roof casts a shadow on the walls. */
  eave?: boolean;
  smooth?: boolean;
}

/** A block with vertical walls and a flat top, on which drawings can be placed. */
export function box(
  x: number,
  y: number,
  z: number,
  width: number,
  depth: number,
  height: number,
  color: string,
  { left = '', right = '', top, make, eave, smooth }: BoxOptions = {},
): Part {
  const endX = x + width;
  const endY = y + depth;
  const endZ = z + height;
  const patternOf = make ? WALL_PATTERNS[make] : () => '';
  const shadowOfRoof = (length: number) =>
    eave ? `<path d="M0 ${-height}h${length}v4.5H0Z" fill="#24132e" opacity=".32"/>` : '';
  const part = solid(
    [
      [
        [x, endY, z],
        [endX, endY, z],
        [endX, endY, endZ],
        [x, endY, endZ],
      ],
      [
        [endX, endY, z],
        [endX, y, z],
        [endX, y, endZ],
        [endX, endY, endZ],
      ],
      [
        [x, y, endZ],
        [endX, y, endZ],
        [endX, endY, endZ],
        [x, endY, endZ],
      ],
    ],
    color,
    { smooth },
  );
  part.svg +=
    drawOnWall('left', [x, endY, z], patternOf(width, height, color) + shadowOfRoof(width) + left) +
    drawOnWall('right', [endX, endY, z], patternOf(depth, height, tone(color, 0.7)) + shadowOfRoof(depth) + right) +
    drawOnWall('top', [x, y, endZ], top);
  return part;
}

interface RoofOptions {
  /** Direction of the ridge. With "y", the gable faces the front. */
  axis?: Axis;
  /** How far the roof reaches over the walls. */
  over?: number;
  /** Number of rows of tiles on each slope. */
  rows?: number;
  /** Colour of the wall below the gable. */
  wall?: string;
  /** Colour of the board along the gable. */
  trim?: string;
  /** A drawing on the gable. */
  gable?: string;
}

/** Number of rows of tiles on a roof of this height. */
const tileRowsFor = (height: number) => Math.max(3, Math.round(height / 6));

/** A roof with two slopes, for walls of the given width and depth. `height` is that of the ridge above the walls. */
export function gable(
  x: number,
  y: number,
  z: number,
  width: number,
  depth: number,
  height: number,
  color: string,
  {
    axis = 'x',
    over = 3.5,
    rows: tileRows = tileRowsFor(height),
    wall = color,
    trim = COLORS.beam,
    gable: sign = '',
  }: RoofOptions = {},
): Part {
  const turned = axis === 'y';
  const [length, span] = turned ? [depth, width] : [width, depth];
  /** Points are given along the ridge, across it, and upwards, so that both directions share them. */
  const place = (points: Point[]): Point[] =>
    points.map(([along, across, up]) => (turned ? [x + across, y + along, z + up] : [x + along, y + across, z + up]));
  const middle = span / 2;
  const slope = (foot: number): Face => ({
    points: place([
      [-over, foot, -2],
      [length + over, foot, -2],
      [length + over, middle, height],
      [-over, middle, height],
    ]),
    tileRows,
  });
  const faces: Face[] = [
    slope(-over),
    {
      points: place([
        [length, 0, 0],
        [length, span, 0],
        [length, middle, height],
      ]),
      color: wall,
    },
    slope(span + over),
  ];
  const part = solid(faces, color, { shapes: faces.map((face) => face.points) });
  const end = length + over;
  const board = place([
    [end, -over, -2],
    [end, middle, height],
    [end, span + over, -2],
    [end, span + over, -6],
    [end, middle, height - 4],
    [end, -over, -6],
  ]);
  part.svg +=
    drawOnWall(turned ? 'left' : 'right', turned ? [x, y + depth, z] : [x + width, y + depth, z], sign) +
    outlined(
      board.map((point) => project(...point)),
      tone(trim, turned ? 1.05 : 0.8),
    );
  return part;
}

/**
 * A roof with four slopes, which reaches over the walls by `over`. `ridge` is the length of the ridge, as a share of the
 * roof's longer side. With 0, the slopes meet in one point.
 */
export function hip(
  x: number,
  y: number,
  z: number,
  width: number,
  depth: number,
  height: number,
  color: string,
  ridge = 0,
  over = 4,
): Part {
  // The slopes end a little below the top of the walls.
  const eaves = z - 2;
  const leftCorner: Point = [x - over, y + depth + over, eaves];
  const frontCorner: Point = [x + width + over, y + depth + over, eaves];
  const rightCorner: Point = [x + width + over, y - over, eaves];
  const backCorner: Point = [x - over, y - over, eaves];
  // The ridge lies along the longer side.
  const isAlongX = width >= depth;
  const [halfRidgeX, halfRidgeY] = isAlongX ? [(width * ridge) / 2, 0] : [0, (depth * ridge) / 2];
  const [middleX, middleY, top] = [x + width / 2, y + depth / 2, z + height];
  const backEnd: Point = [middleX - halfRidgeX, middleY - halfRidgeY, top];
  const frontEnd: Point = [middleX + halfRidgeX, middleY + halfRidgeY, top];
  const [leftEnd, rightEnd] = isAlongX ? [backEnd, frontEnd] : [frontEnd, backEnd];
  const slopes = [
    [leftCorner, frontCorner, frontEnd, leftEnd],
    [frontCorner, rightCorner, rightEnd, frontEnd],
    [rightCorner, backCorner, backEnd, rightEnd],
    [backCorner, leftCorner, leftEnd, backEnd],
  ];
  return solid(
    slopes.map((points) => ({ points, tileRows: tileRowsFor(height) })),
    color,
  );
}

interface RoundOptions {
  sides?: number;
  /** How uneven the surface is, as a share of the radius. Only rocks have it. */
  rough?: number;
  top?: string;
}

/** A round body that may become narrower towards its top. If there are several colours, its sides have them in turn. */
export function round(
  x: number,
  y: number,
  z: number,
  lowerRadius: number,
  upperRadius: number,
  height: number,
  color: string | string[],
  { sides = 14, rough = 0, top }: RoundOptions = {},
): Part {
  const colors = [color].flat();
  const isRock = rough > 0;
  /** The corners of an edge, as distances from its middle. A corner is equally uneven at both edges. */
  const edge = (radius: number) =>
    range(sides).map((corner) => {
      const angle = ((corner + 0.5) / sides) * 2 * Math.PI;
      const seedOfCorner = corner + x * 7 + y;
      const reach = radius * (1 - rough * chance(seedOfCorner));
      return [Math.cos(angle) * reach, Math.sin(angle) * reach];
    });
  // The top of a rock slopes down towards the viewer.
  const slope = isRock ? 0.4 : 0;
  const topHeightAt = (dx: number, dy: number) => z + height - (dx + dy * 0.4) * slope;
  const lowerEdge = edge(lowerRadius).map(([dx, dy]): Point => [x + dx, y + dy, z]);
  const upperEdge = edge(upperRadius).map(([dx, dy]): Point => [x + dx, y + dy, topHeightAt(dx, dy)]);
  const faces = sidesBetween(lowerEdge, upperEdge, colors);
  const endsInPoint = !upperRadius;
  if (!endsInPoint) faces.push({ points: upperEdge, color: top ?? colors[0] });
  return solid(faces, colors[0], { smooth: !isRock, rough: isRock });
}

/** The side faces between two edges with the same number of corners. They have the colours in turn. */
const sidesBetween = (lowerEdge: Point[], upperEdge: Point[], colors: string[]): Face[] =>
  lowerEdge.map((corner, i) => {
    const next = (i + 1) % lowerEdge.length;
    return { points: [corner, lowerEdge[next], upperEdge[next], upperEdge[i]], color: colors[i % colors.length] };
  });

export const cone = (x: number, y: number, z: number, radius: number, height: number, color: string): Part =>
  joined([
    round(x, y, z, radius + 4, radius * 0.55, height * 0.42, color),
    round(x, y, z + height * 0.42, radius * 0.55, 0, height * 0.58, color),
  ]);
export const dome = (x: number, y: number, z: number, radius: number, color: string): Part =>
  joined(
    [
      [1, 0.87, 0, 0.5],
      [0.87, 0.5, 0.5, 0.37],
      [0.5, 0, 0.87, 0.13],
    ].map(([from, to, up, height]) => round(x, y, z + radius * up, radius * from, radius * to, radius * height, color)),
  );
export const ball = (x: number, y: number, z: number, radius: number, color = COLORS.gold): Part =>
  card(
    x,
    y,
    z,
    radius * 2,
    `<circle cy="${-radius}" r="${radius}" fill="${color}" stroke="${COLORS.ink}" stroke-width="1.1"/><circle cx="${-radius * 0.3}" cy="${-radius * 1.3}" r="${radius * 0.3}" fill="#fff" opacity=".7"/>`,
  );
/** A rock. A large one has two steps. */
export const rock = (x: number, y: number, radius: number, height: number, color = COLORS.rock, z = 0): Part =>
  radius < 9
    ? round(x, y, z, radius, radius * 0.6, height * 0.7, color, { sides: 6, rough: 0.2 })
    : joined([
        round(x, y, z, radius, radius * 0.84, height * 0.5, color, { sides: 7, rough: 0.2 }),
        round(x, y, z + height * 0.46, radius * 0.84, radius * 0.46, height * 0.54, color, { sides: 7, rough: 0.2 }),
      ]);

/** A flag on a pole of the given height. `size` is the scale of its cloth. */
export const flag = (x: number, y: number, z: number, color: string, height = 24, size = 1): Part =>
  card(
    x,
    y,
    z,
    height,
    `${stroke(`M0 0V${-height}`, COLORS.ink, 2.4)}<g transform="translate(1 ${-height}) scale(${size})">${shape('M0 0q7 -4 17 0l-4 5l4 6q-10 -4 -17 0Z', color, 1.3)}</g><circle cy="${-height - 1}" r="1.8" fill="${COLORS.gold}" stroke="${COLORS.ink}" stroke-width=".8"/>`,
  );

const BATTLEMENT_SIZE = 5.5;
const BATTLEMENT_DISTANCE = 10;

/** Battlements along the edges of a wall or of a square tower, whose top is at `z`. */
function battlements(x: number, y: number, z: number, width: number, depth: number, color: string): Part[] {
  const columns = Math.max(1, Math.round(width / BATTLEMENT_DISTANCE));
  const rows = Math.max(1, Math.round(depth / BATTLEMENT_DISTANCE));
  const isAtEdge = (column: number, row: number) => !column || !row || column === columns - 1 || row === rows - 1;
  const boxWidth = Math.min(BATTLEMENT_SIZE, width);
  const boxDepth = Math.min(BATTLEMENT_SIZE, depth);
  return range(columns).flatMap((column) =>
    range(rows)
      .filter((row) => isAtEdge(column, row))
      .map((row) => {
        const left = x + (column * width) / columns;
        const back = y + (row * depth) / rows;
        return box(left, back, z, boxWidth, boxDepth, BATTLEMENT_SIZE, color);
      }),
  );
}

/** Adds a drawing to a round part. */
export const withDrawing = (part: Part, point: Point, drawing: string): Part => ({
  ...part,
  svg: part.svg + drawOnWall('viewer', point, drawing),
});

/** A round tower. Without a roof colour, it has battlements. */
export const tower = (
  x: number,
  y: number,
  z: number,
  radius: number,
  height: number,
  color: string,
  roof?: string | null | 0,
  banner?: string,
): Parts => [
  withDrawing(
    round(x, y, z, radius * 1.12, radius, height, color),
    [x + radius * 0.6, y + radius * 0.6, z + height * 0.3],
    range(height > 45 ? 2 : 1)
      .map((i) => arch(-3.6 + i * 3, height * 0.08 + i * height * 0.32, 4.2, 8, '#3a2d3c'))
      .join(''),
  ),
  round(x, y, z + height, radius + 1, radius + 3.2, 4, color),
  round(x, y, z + height + 4, radius + 3.2, radius + 3.2, 3.5, color),
  roof
    ? cone(x, y, z + height + 7.5, radius + 1, radius * 2.7, roof)
    : range(8).map((i) =>
        box(
          x + Math.cos(i * 0.785 + 0.4) * (radius + 1) - 2,
          y + Math.sin(i * 0.785 + 0.4) * (radius + 1) - 2,
          z + height + 7.5,
          4,
          4,
          5,
          color,
        ),
      ),
  banner && flag(x, y, z + height + (roof ? 5 + radius * 2.7 : 8), banner, 18),
];

interface HouseOptions extends WallOptions, RoofOptions {
  roof?: string;
  roofHeight?: number;
  z?: number;
  /** Length of the ridge of a roof with four slopes, as a share of the house's longer side. */
  ridgeShare?: number;
}

/**
 * A house with walls of the given height. Its roof has two slopes, or four if `ridgeShare` gives the length of the ridge.
 * Windows and doors are given as drawings for the left and the right wall.
 */
export function house(
  x: number,
  y: number,
  width: number,
  depth: number,
  height: number,
  options: HouseOptions = {},
): Parts {
  const { z: ground = 0, wall = COLORS.plaster, make: material, left, right } = options;
  const walls = box(x, y, ground, width, depth, height, wall, { make: material, left, right, eave: true });
  const { roof: roofColor = COLORS.red, roofHeight = Math.min(width, depth) * 0.62, ridgeShare } = options;
  const topOfWalls = ground + height;
  const hasFourSlopes = ridgeShare !== undefined;
  const roof = hasFourSlopes
    ? hip(x, y, topOfWalls, width, depth, roofHeight, roofColor, ridgeShare)
    : gable(x, y, topOfWalls, width, depth, roofHeight, roofColor, { ...options, wall });
  return [walls, roof];
}

/** A stone wall with battlements, which begins at `x` and `y` and extends along `axis`. */
export function cityWall(
  x: number,
  y: number,
  length: number,
  axis: Axis,
  height = 22,
  color = COLORS.stone,
  options: BoxOptions = {},
): Parts {
  const [width, depth] = axis === 'x' ? [length, 7] : [7, length];
  return [
    box(x, y, 0, width, depth, height, color, { make: 'brick', ...options }),
    battlements(x, y, height, width, depth, color),
  ];
}

/** Stairs that lead down to the lower left, from the given height to the ground. */
export const stairs = (
  x: number,
  y: number,
  width: number,
  depth: number,
  height: number,
  color = COLORS.stone,
  steps = 3,
): Parts =>
  range(steps).map((i) => box(x, y, (i * height) / steps, width, (depth * (steps - i)) / steps, height / steps, color));

/** The ground of a plot, with a drawing on it. */
export const pave = (color = COLORS.earth, edge = 2, drawing = ''): Part => {
  const far = 100 - edge;
  const path = `M${edge + 8} ${edge}Q50 ${edge + 4} ${far - 8} ${edge}Q${far} ${edge} ${far} ${edge + 9}Q${far - 3} 50 ${far} ${far - 8}Q${far} ${far} ${far - 9} ${far}Q50 ${far - 3} ${edge + 9} ${far}Q${edge} ${far} ${edge} ${far - 9}Q${edge + 4} 50 ${edge} ${edge + 8}Q${edge} ${edge} ${edge + 8} ${edge}Z`;
  const pebbles = range(16)
    .map(
      (i) =>
        `<ellipse cx="${8 + chance(i) * 84}" cy="${8 + chance(i + 40) * 84}" rx="${1.5 + chance(i + 9) * 2.5}" ry="1.4" fill="${tone(color, i % 2 ? 0.84 : 1.25)}"/>`,
    )
    .join('');
  return {
    flat: true,
    points: [],
    svg: drawOnWall(
      'top',
      [0, 0, 0],
      `<path d="${path}" fill="${color}" stroke="${tone(color, 0.62)}" stroke-width="1.6"/>${pebbles}${drawing}`,
    ),
  };
};

/** Poles and planks. Each one is a line through its points. */
export function beams(lines: Point[][], color = COLORS.wood, width = 2.4): Part {
  const inPicture = (point: Point): string =>
    project(...point)
      .map((value) => +value.toFixed(1))
      .join(' ');
  const path = lines.map((points) => `M${points.map(inPicture).join('L')}`).join('');
  return { thin: true, points: lines.flat(), svg: stroke(path, COLORS.ink, width + 2) + stroke(path, color, width) };
}
