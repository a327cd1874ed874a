/*
 * Checks the route search of `NavMesh` on two kinds of generated map. The first is a small map of
 * squares, turned by `file` into the text format of the map data, with an obstacle given by the
 * test. The second is a random grid on which the search runs twice, with and without its landmark
 * distances, and must give equal results.
 */
import { expect, it } from 'vitest';
import { seeded } from '../../core/seeded';
import { Line } from './Line';
import { type NavFile, NavMesh } from './NavMesh';
import { distance, type Spot, wayLength } from './Vector2f';

/** Squares of walkable ground around a blocked square, and a separate square (9) that no route can reach. */
const SIDE = 1000;
/**
 * Places are columns and rows, multiplied by `SIDE` only when written as text. Place [1, 1] is
 * left out, so the ways from 4 to 6 lead through 1, 2 and 3.
 */
const squares: Record<number, [number, number]> = { 1: [0, 0], 2: [1, 0], 3: [2, 0], 4: [0, 1], 6: [2, 1], 9: [5, 5] };
const text = (points: [number, number][]) => points.map(([x, y]) => `${x * SIDE},${y * SIDE}`).join('|');
/**
 * Clockwise on the screen, as y runs down. The first test relies on this order and its reverse.
 */
const corners = ([x, y]: [number, number]): [number, number][] => [
  [x, y],
  [x + 1, y],
  [x + 1, y + 1],
  [x, y + 1],
];
/**
 * Each portal is listed from both of its squares, with the same ends.
 */
const shared: Record<number, [number, [number, number], [number, number]][]> = {
  1: [
    [2, [1, 0], [1, 1]],
    [4, [0, 1], [1, 1]],
  ],
  2: [
    [1, [1, 0], [1, 1]],
    [3, [2, 0], [2, 1]],
  ],
  3: [
    [2, [2, 0], [2, 1]],
    [6, [2, 1], [3, 1]],
  ],
  4: [[1, [0, 1], [1, 1]]],
  6: [[3, [2, 1], [3, 1]]],
  9: [],
};

/**
 * The four numbers of a portal are joined by commas, and only portals are separated by "|": square
 * 1 gets "1000,0,1000,1000|0,1000,1000,1000".
 */
const file = (obstacle: [number, number][]): NavFile => ({
  NoMoveNode: [],
  NoNavPolygonsPos: [text(obstacle)],
  NavPolygonsInfo: Object.entries(squares).map(([id, place]) => ({
    id: Number(id),
    posS: text(corners(place)),
    neighborsIdS: shared[Number(id)].map(([other]) => other).join(','),
    portalsPosS: shared[Number(id)].map(([, from, to]) => text([from, to]).replace('|', ',')).join('|'),
  })),
});

const LEFT: Spot = { x: 500, y: 1800 };
const RIGHT: Spot = { x: 2500, y: 1800 };

// The direction of the corners decides the sign of the area, and with it the side to which
// `Obstacle` moves its margin.
it.each([
  ['clockwise', corners([1, 1])],
  ['anticlockwise', corners([1, 1]).reverse()],
])('finds a route around an obstacle whose corners run %s, and keeps its distance', (_, obstacle) => {
  const mesh = new NavMesh(file(obstacle));
  const way = mesh.findPath(LEFT, RIGHT)!;
  expect([way[0], way.at(-1)]).toMatchObject([LEFT, RIGHT]);
  for (let i = 1; i < way.length; i++) expect(mesh.LineIsNoMovePoly1(Line.of(way[i - 1], way[i]))).toBe(false);
  const corner = (x: number) => ({ x, y: 980 });
  // The route turns 20 pixels outside the upper corners, at x 980 and 2020, which are 1040 apart.
  // A precision of -1 allows a difference below 5 pixels.
  expect(wayLength(way)).toBeCloseTo(2 * distance(LEFT, corner(980)) + 1040, -1);
  // Polygons keep the values of a search, such as `g` and `parent`, which must not affect the next
  // one.
  expect(mesh.findPath(LEFT, RIGHT), 'a second search finds the same route').toEqual(way);
});

it('goes straight where nothing is in the way, and finds no route from or to closed ground', () => {
  const mesh = new NavMesh(file(corners([1, 1])));
  expect(mesh.findPath({ x: 100, y: 900 }, { x: 2900, y: 100 })).toMatchObject([{ x: 100 }, { x: 2900 }]);
  expect(mesh.findPath(LEFT, { x: 700, y: 1100 })).toMatchObject([LEFT, { x: 700, y: 1100 }]);
  expect(mesh.findPath(LEFT, { x: 1500, y: 1500 }), 'into the obstacle').toBeNull();
  expect(mesh.findPath(LEFT, { x: 5500, y: 5500 }), 'to a separate square').toBeNull();
  expect(mesh.findPath({ x: -50, y: 20 }, RIGHT), 'from outside').toBeNull();
  const sea = new NavMesh({ NoMoveNode: [], NoNavPolygonsPos: [], NavPolygonsInfo: [] });
  expect(sea.findPath(LEFT, RIGHT), 'over a map without ground').toBeNull();
});

it('finds routes as short as those of a search without landmarks', () => {
  const random = seeded(5);
  const COLUMNS = 14;
  const isGround = Array.from({ length: COLUMNS ** 2 }, () => random() < 0.7);
  const NavPolygonsInfo = isGround.flatMap((open, id): NavFile['NavPolygonsInfo'] => {
    if (!open) return [];
    const [x, y] = [id % COLUMNS, Math.floor(id / COLUMNS)];
    // Neighbour, whether it is on the map, and the ends of the shared edge. Without the second
    // value, `id - 1` in column 0 would be the last cell of the row above.
    const sides = [
      [id - 1, x > 0, x, y, x, y + 1],
      [id + 1, x < COLUMNS - 1, x + 1, y, x + 1, y + 1],
      [id - COLUMNS, y > 0, x, y, x + 1, y],
      [id + COLUMNS, y < COLUMNS - 1, x, y + 1, x + 1, y + 1],
    ] as const;
    const next = sides.filter(([other, inside]) => inside && isGround[other]);
    return [
      {
        id,
        posS: text(corners([x, y])),
        neighborsIdS: next.map(([other]) => other).join(','),
        portalsPosS: next.map(([, , ...edge]) => edge.map((place) => place * SIDE).join(',')).join('|'),
      },
    ];
  });
  const { search, navPolygons } = new NavMesh({ NoMoveNode: [], NoNavPolygonsPos: [], NavPolygonsInfo });
  const pairs = Array.from({ length: 200 }, () =>
    [0, 1].map(() => navPolygons[Math.floor(random() * navPolygons.length)]),
  );
  const lengths = () => pairs.map(([from, to]) => search.search(from, to, from.centroid).length);
  const found = lengths();
  // `found` must be computed before this, because both runs use the same polygons.
  for (const poly of navPolygons) poly.landmarks.fill(0);
  expect(found).toEqual(lengths());
  // Equal results would prove little if nearly all pairs gave the same length.
  expect(new Set(found).size).toBeGreaterThan(10);
});
